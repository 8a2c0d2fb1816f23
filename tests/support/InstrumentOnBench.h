#pragma once

#include <string>

#include "engine/patch/H3Patch.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/Signals.h"
#include "tools/host/EngineHost.h"

// An instrument in a patch of its own, played and heard directly.
class InstrumentOnBench {
public:
    explicit InstrumentOnBench(const std::string& type, float sampleRate = 48000.0f)
        : InstrumentOnBench(sampleRate, "<H3Patch><H3Part Type=\"" + type + "\"/></H3Patch>") {}
    // state: of the whole patch.
    InstrumentOnBench(float sampleRate, const std::string& state)
        : host(sampleRate), patch(host.addPatch(state)), dsp(patch->getPartDsp(0)) {}

    void set(const char* key, float value) {
        const int32_t index = dsp->findParameter(key, 0);
        ASSERT_GE(index, 0) << key;
        dsp->setParameter(index, value);
    }
    void noteOn(int32_t key, int32_t velocity = 100, int32_t offset = 0) {
        send(Zel::H3M::H3Event::noteOn(key, velocity, offset));
    }
    void noteOff(int32_t key, int32_t offset = 0) { send(Zel::H3M::H3Event::noteOff(key, offset)); }
    void control(int32_t controller, int32_t value) {
        send(Zel::H3M::H3Event::controller(controller, value));
    }
    void bend(float semitones) { send(Zel::H3M::H3Event::pitchBend(semitones / 12.0f, 12, 12)); }
    void send(const Zel::H3M::H3Event& event) { dsp->handleEvent(event); }

    // Nothing in there may allocate or lock.
    Stereo render(size_t frames, int32_t blockSize = 64) {
        Stereo sound(frames);
        for (size_t start = 0; start < frames; start += size_t(blockSize)) {
            float* buffers[8] = {sound.left.data() + start, sound.right.data() + start};
            flags = Zel::H3M::ProcessFlag::inputSilent | Zel::H3M::ProcessFlag::outputSilent;
            const auto count = int32_t(std::min(frames - start, size_t(blockSize)));
            RealtimeGuard guard;
            dsp->process(buffers, buffers, count, &flags, 0);
            EXPECT_EQ(guard.violations(), 0) << guard.firstViolation();
        }
        return sound;
    }
    float peak(size_t frames) { return peakOf(render(frames).left); }
    int32_t voices() { return patch->getVoices().getVoiceCount(); }

    EngineHost host;
    Zel::H3M::H3Patch* patch;
    Zel::H3M::kxDSP* dsp;
    int32_t flags = 0;  // of the last block
};
