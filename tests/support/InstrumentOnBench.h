#pragma once

#include <string>

#include "engine/patch/H3Patch.h"
#include "tests/support/ExpectRealtime.h"
#include "tests/support/Folders.h"
#include "tests/support/Signals.h"
#include "tests/support/TypeContent.h"
#include "tools/host/EngineHost.h"

// An instrument in a patch of its own, played and rendered directly. Nothing that it calls for the audio
// thread may allocate or lock.
class InstrumentOnBench {
public:
    explicit InstrumentOnBench(const std::string& type, float sampleRate = 48000.0f)
        : InstrumentOnBench(sampleRate, "<H3Patch><H3Part Type=\"" + type + "\"/></H3Patch>") {}
    // state: of the whole patch.
    InstrumentOnBench(float sampleRate, const std::string& state, std::string_view contentRoot = {})
        : host(sampleRate, 2, contentRoot), patch(host.addPatch(state)), dsp(patch->getPartDsp(0)) {}
    // With the content root of the build, and the type's entry in contentOfType.
    static InstrumentOnBench withContent(std::string_view type, float sampleRate = 48000.0f) {
        return {sampleRate, "<H3Patch>" + partWithContent(type) + "</H3Patch>", builtContent()};
    }

    void set(const char* key, float value) {
        const int32_t index = dsp->findParameter(key, 0);
        ASSERT_GE(index, 0) << key;
        setParameter(index, value);
    }
    void setParameter(int32_t index, float value) {
        expectRealtime("setParameter", [&] { dsp->setParameter(index, value); });
    }
    void notify(uint32_t transport, double value = 0.0) {
        expectRealtime("notify", [&] { dsp->notify(transport, value); });
    }
    void idle() { host.instance.idle(); }
    void noteOn(int32_t key, int32_t velocity = 100, int32_t offset = 0) {
        send(Zel::H3M::H3Event::noteOn(key, velocity, offset));
    }
    void noteOff(int32_t key, int32_t offset = 0) { send(Zel::H3M::H3Event::noteOff(key, offset)); }
    void control(int32_t controller, int32_t value) {
        send(Zel::H3M::H3Event::controller(controller, value));
    }
    void bend(float semitones) { send(Zel::H3M::H3Event::pitchBend(semitones / 12.0f, 12, 12)); }
    void send(const Zel::H3M::H3Event& event) {
        expectRealtime("handleEvent", [&] { dsp->handleEvent(event); });
    }

    Stereo render(size_t frames, int32_t blockSize = 64) {
        Stereo sound(frames);
        for (size_t start = 0; start < frames; start += size_t(blockSize)) {
            float* buffers[8] = {sound.left.data() + start, sound.right.data() + start};
            flags = Zel::H3M::ProcessFlag::inputSilent | Zel::H3M::ProcessFlag::outputSilent;
            const auto count = int32_t(std::min(frames - start, size_t(blockSize)));
            expectRealtime("process", [&] { dsp->process(buffers, buffers, count, &flags, 0); });
        }
        return sound;
    }
    float peak(size_t frames) { return peakOf(render(frames).left); }
    int32_t voices() { return patch->getVoices().getVoiceCount(); }
    // As the observer was notified of them; some instruments keep voices that the patch doesn't count.
    int32_t reportedVoices() const { return EngineHost::getReportedVoices(*dsp); }

    EngineHost host;
    Zel::H3M::H3Patch* patch;
    Zel::H3M::kxDSP* dsp;
    int32_t flags = 0;  // of the last block
};
