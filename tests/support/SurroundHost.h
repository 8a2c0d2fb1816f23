/*
 * Runs test sounds through an engine instance in blocks, as a host would, and checks the real-time
 * rule on each block. The constructor sets the sample rate, prepares the instance and then adds
 * the patch; render translates between the two channel orders and lets RealtimeGuard watch the
 * processing.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "engine/instance/H3Instance.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/Signals.h"

// A running engine with 5.1 inputs and outputs and one patch. Its sounds are in the engine's channel order,
// not in the host's.
class SurroundHost {
public:
    static constexpr int32_t blockSize = 256;

    explicit SurroundHost(const std::string& parts, int32_t channels = 6)
        : context{.blockSize = blockSize, .inputChannels = channels, .outputChannels = channels},
          instance(&context) {
        context.setSampleRate(44100.0f);
        instance.prepare(&context);
        patch = instance.addPatch(instance.loadPatchFromMemory("<H3Patch>" + parts + "</H3Patch>"));
    }

    // Nothing in there may allocate or lock.
    Surround render(Surround input) {
        Surround output;
        output.fill(std::vector<float>(input[0].size()));
        for (size_t start = 0; start < input[0].size(); start += blockSize) {
            // Indexed by the test's channel, giving the host's slot: in surround, channel 1 goes
            // to slot 2 and channel 4 to slot 1.
            constexpr size_t stereo[] = {0, 1}, surround[] = {0, 2, 3, 4, 1, 5};
            const size_t* hostChannels = context.inputChannels == 2 ? stereo : surround;
            float *inputs[6], *outputs[6];
            for (int32_t channel = 0; channel < context.inputChannels; ++channel) {
                inputs[hostChannels[channel]] = input[size_t(channel)].data() + start;
                outputs[hostChannels[channel]] = output[size_t(channel)].data() + start;
            }
            int32_t flags = Zel::H3M::ProcessFlag::outputsInvalid;
            // The last block may be shorter: 600 samples are processed as 256, 256 and 88.
            const auto frames = int32_t(std::min(input[0].size() - start, size_t(blockSize)));
            RealtimeGuard guard;
            instance.process(inputs, outputs, frames, &flags, 0);
            EXPECT_EQ(guard.violations(), 0) << guard.firstViolation();
        }
        return output;
    }

    // Declared before the instance, whose constructor takes its address.
    Zel::H3M::H3ProcessContext context;
    Zel::H3M::H3Instance instance;
    Zel::H3M::H3Patch* patch;
};
