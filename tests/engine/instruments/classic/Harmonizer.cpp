#include "tests/engine/instruments/classic/PresetBench.h"

using namespace Zel::H3M;

namespace {

// From buffer to buffer; the input must come back as it was.
std::vector<float> harmonize(PresetBench& harmonizer, const std::vector<float>& source) {
    std::vector<float> input = source;
    Stereo output(input.size());
    for (size_t start = 0; start < input.size(); start += 441) {
        float* inputs[] = {&input[start], &input[start]};
        float* outputs[] = {&output.left[start], &output.right[start]};
        int32_t flags = 0;
        expectRealtime("process", [&] { harmonizer.dsp->process(inputs, outputs, 441, &flags, 0); });
    }
    EXPECT_EQ(input, source);
    return output.left;
}

// Half a second at 220 Hz.
std::vector<float> saw() {
    std::vector<float> sound(22050);
    for (size_t i = 0; i < sound.size(); ++i)
        sound[i] = 0.5f * float(std::fmod(double(i) * 220.0 / 44100.0, 1.0) - 0.5);
    return sound;
}

}  // namespace

TEST(Harmonizer, ShiftsItsInputByTheKeysDistanceFromMiddleC) {
    for (const auto& [key, hz] : {std::pair{48, 110.0}, std::pair{67, 329.6}, std::pair{72, 440.0}}) {
        PresetBench harmonizer("Harmonizer");
        harmonizer.noteOn(key);
        harmonize(harmonizer, saw());
        EXPECT_NEAR(pitchOf(harmonize(harmonizer, saw())), hz, 0.01 * hz);
        harmonizer.noteOff(key);
        harmonize(harmonizer, saw());
        EXPECT_EQ(harmonizer.voices(), 0);
    }
}

TEST(Harmonizer, StaysInRangeOnTheHighestKey) {
    PresetBench harmonizer("Harmonizer", {{"Test", 0.7f}});
    harmonizer.noteOn(127, 127);
    harmonizer.bend(12.0f);
    EXPECT_LT(peakOf(harmonize(harmonizer, saw())), 2.0f);
}

TEST(Harmonizer, FadesItsTestToneInAndOut) {
    PresetBench harmonizer("Harmonizer", {{"Thru", 1.0f}, {"Test", 0.5f}});
    std::vector<float> sound = harmonize(harmonizer, std::vector<float>(22050, 0.5f));
    EXPECT_NEAR(amplitudeAt(std::span(sound).last(4410), 1000.0), 0.25, 0.005);
    harmonizer.set("Test", 0.0f);
    for (const float sample : harmonize(harmonizer, std::vector<float>(882, 0.5f))) sound.push_back(sample);
    EXPECT_NEAR(sound.back(), 0.5f, 1e-3f);
    EXPECT_LT(steepestStepOf(sound), 0.04f);
}

TEST(Harmonizer, FadesAStolenVoiceAndTheRestWhenAllNotesEnd) {
    PresetBench harmonizer("Harmonizer");
    harmonizer.patch->getVoices().setMaxPolyphony(1);
    for (const int32_t key : {48, 67}) {
        harmonizer.noteOn(key);
        harmonize(harmonizer, saw());
    }
    EXPECT_EQ(harmonizer.voices(), 1);
    harmonizer.control(Controller::allNotesOff, 0);
    harmonize(harmonizer, saw());
    EXPECT_EQ(harmonizer.voices(), 0);
}
