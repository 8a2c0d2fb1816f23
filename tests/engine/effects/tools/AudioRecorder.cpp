#include "engine/effects/tools/AudioRecorder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <filesystem>

#include "engine/samples/SampleFile.h"
#include "tests/support/EffectHarness.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

constexpr size_t bar = 88200;  // frames, at 120 beats per minute
constexpr float oneBar = 0.0f, fourBars = 1.0f, playing = 1.0f;

std::vector<ScrollingOverview::Column> readOverview(EffectOnBench& recorder) {
    int32_t size = 0;
    const void* result = recorder->getProperty(AudioRecorder::Overview, &size);
    std::vector<ScrollingOverview::Column> columns(size_t(size) / sizeof(ScrollingOverview::Column));
    std::memcpy(columns.data(), result, size_t(size));
    return columns;
}

bool save(EffectOnBench& recorder, const std::string& path) {
    return recorder->setProperty(AudioRecorder::Save, path.c_str(), int32_t(path.size() + 1));
}

// How many of the columns from first to before end show something.
int64_t countDrawn(const std::vector<ScrollingOverview::Column>& columns, int32_t first, int32_t end) {
    return std::count_if(columns.begin() + first, columns.begin() + end,
                         [](const auto& column) { return column.highest > 0; });
}

}  // namespace

TEST(AudioRecorder, LoopsTheLastBar) {
    auto recorder = makeEffect("AudioRecorder", {{"Bars", oneBar}});
    const Stereo song = noiseSignal(2 * bar);
    Stereo first = song, second = song;
    first.left.resize(bar + bar / 2);
    first.right.resize(bar + bar / 2);
    EXPECT_EQ(recorder.render(first).left, first.left);

    recorder.set("Mode", playing);
    second.left.erase(second.left.begin(), second.left.begin() + bar + bar / 2);
    second.right.erase(second.right.begin(), second.right.begin() + bar + bar / 2);
    EXPECT_EQ(recorder.render(second).left, second.left) << "it records up to the bar line";
    for (int round = 0; round < 2; ++round) {
        const Stereo loop = recorder.render(Stereo(bar, 0.1f));
        EXPECT_TRUE(std::equal(loop.left.begin(), loop.left.end(), song.left.begin() + bar));
        EXPECT_TRUE(std::equal(loop.right.begin(), loop.right.end(), song.right.begin() + bar));
    }
    recorder.render(Stereo(bar / 4));
    EXPECT_NEAR(recorder.meter(AudioRecorder::Progress), 0.25f, 0.01f);
    EXPECT_FALSE(recorder.tailIsOver()) << "the loop sounds without any input";

    recorder.set("Mode", 0.0f);
    recorder.render(Stereo(512, 0.1f));
    EXPECT_EQ(recorder.meter(AudioRecorder::Progress), -1.0f);
    EXPECT_EQ(countDrawn(readOverview(recorder), 0, 160), 0) << "a new recording begins";
}

TEST(AudioRecorder, SavesWholeBars) {
    const struct {
        const char* what;
        double tempo, recordedBars;
        float bars;
        double savedBars, endOfSaved;
    } cases[] = {
        {"one bar", 120.0, 2.3, oneBar, 1, 2},
        {"four bars", 120.0, 5.3, fourBars, 4, 5},
        {"four bars that last 16 seconds", 60.0, 4.9, fourBars, 4, 4},
        {"bars that are too long", 40.0, 4.5, fourBars, 2, 4},
    };
    const TemporaryFolder folder;
    for (const auto& [what, tempo, recordedBars, bars, savedBars, endOfSaved] : cases) {
        auto recorder = makeEffect("AudioRecorder", {{"Bars", bars}});
        recorder.context.setTempo(tempo);
        const double length = bar * 120.0 / tempo;
        Stereo song(size_t(length * recordedBars));
        for (size_t i = 0; i < song.size(); ++i) song.left[i] = float(i) * 5e-7f;  // encodes its position
        recorder.render(song);
        const std::string path = folder.path("loop.wav");
        ASSERT_TRUE(save(recorder, path)) << what;

        Sample saved(path);
        ASSERT_TRUE(SampleFile().load(saved, *h3OpenFile(path, false), 64)) << what;
        const auto frames = size_t(length * savedBars), end = size_t(length * endOfSaved);
        EXPECT_EQ(saved.frames, int32_t(frames)) << what;
        EXPECT_EQ(saved.tempo, float(tempo)) << what;
        for (const size_t frame : {size_t(0), frames / 2, frames - 1})
            EXPECT_NEAR(saved.getFloats()[2 * frame], song.left[end - frames + frame], 1e-6f)
                << what << ", " << frame;
    }
}

TEST(AudioRecorder, SavesNothingBeforeTheFirstBarIsFull) {
    const TemporaryFolder folder;
    const std::string path = folder.write("loop.wav", "an older one");
    auto recorder = makeEffect("AudioRecorder");
    EXPECT_FALSE(save(recorder, path));
    recorder.render(Stereo(bar / 2, 0.5f));
    EXPECT_FALSE(save(recorder, path));
    recorder.render(Stereo(bar, 0.5f));
    EXPECT_FALSE(save(recorder, folder.path("missing/loop.wav")));
    EXPECT_EQ(std::filesystem::file_size(path), 12u);
}

TEST(AudioRecorder, DrawsBarsInTheirPlaces) {
    auto recorder = makeEffect("AudioRecorder", {{"Bars", oneBar}});
    for (const int32_t width : {0, 321, 100})
        EXPECT_EQ(recorder->setProperty(AudioRecorder::OverviewWidth, &width, sizeof width), width == 100);
    recorder.render(Stereo(bar / 4, 0.5f));
    std::vector<ScrollingOverview::Column> columns = readOverview(recorder);
    ASSERT_EQ(columns.size(), 100u);
    EXPECT_NEAR(double(countDrawn(columns, 0, 26)), 25, 1);
    EXPECT_EQ(countDrawn(columns, 26, 100), 0);
    EXPECT_NEAR(columns[10].highest, 32767 * 0.99609f, 2);  // 0.5, lifted

    recorder.set("OverviewScrollMode", 1.0f);
    columns = readOverview(recorder);
    EXPECT_EQ(countDrawn(columns, 0, 74), 0);
    EXPECT_NEAR(double(countDrawn(columns, 74, 100)), 25, 1);

    recorder.set("Bars", fourBars);
    EXPECT_NEAR(double(countDrawn(readOverview(recorder), 0, 100)), 6, 1) << "a quarter of the size";
}
