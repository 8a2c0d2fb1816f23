#include "engine/effects/modulation/ConvolutionLeslie.h"

#include <gtest/gtest.h>

#include "engine/content/content.h"
#include "engine/core/Log.h"
#include "engine/patch/H3Patch.h"
#include "engine/patch/H3StreamManager.h"
#include "engine/voices/H3VoiceManager.h"
#include "tests/support/FileBytes.h"
#include "tests/support/Signals.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

// A patch whose content has this recording, with a loop of so many frames.
struct LeslieTest : testing::Test {
    LeslieTest() {
        h3SetDebugSink([](const char*) {});
    }
    ~LeslieTest() override { h3SetDebugSink(nullptr); }

    void record(const std::vector<float>& frames, int32_t loopLength) const {
        FileBytes data = littleEndian(), loop = littleEndian();
        for (const float frame : frames) data.add(frame);
        loop.zeros(12).add(60).zeros(12).add(1).zeros(12).add(0).add(loopLength - 1).zeros(8);
        folder.write("tonewheels/leslie760.wav", wavFile(3, 1, 32, data, littleEndian().chunk("smpl", loop)));
    }

    // What it adds to the left output for one impulse.
    std::vector<float> play(size_t frames) {
        content manager(std::make_unique<FolderPathHandler>(folder.path("")));
        H3VoiceManager pool;
        H3StreamManager streams;
        H3Patch* patch = new H3Patch(nullptr, &context, &manager, &pool, &streams);
        std::vector<float> added;
        {
            ConvolutionLeslie leslie(patch, &context);
            leslie.setParameter(0, 0.0f);
            leslie.prepare(&context);
            Stereo input = impulse(frames, 1000.0f), output(frames, 1.0f);
            float* in[] = {input.left.data(), input.right.data()};
            float* out[] = {output.left.data(), output.right.data()};
            int32_t flags = 0;
            leslie.process(in, out, int32_t(frames), &flags, 0);
            for (const float sample : output.left) added.push_back(sample - 1.0f);
        }
        patch->release();
        return added;
    }

    TemporaryFolder folder;
    H3ProcessContext context;
};

}  // namespace

TEST_F(LeslieTest, ReproducesTheRecordedImpulseResponses) {
    record({1.0f, 0.0f, -0.5f, 0.25f, /* the next angle */ 9.0f, 9.0f, 9.0f, 9.0f}, 4);
    expectWindow(play(6), {200.0f, 0.0f, -100.0f, 50.0f, 0.0f, 0.0f}, 0.1f);
}

TEST_F(LeslieTest, StaysSilentWithoutAUsableRecording) {
    const std::vector<float> silence(6);
    EXPECT_EQ(play(6), silence);
    record({1.0f, 1.0f}, 0);
    EXPECT_EQ(play(6), silence);
    record(std::vector<float>(1025, 1.0f), 1025);
    EXPECT_EQ(play(6), silence);
}
