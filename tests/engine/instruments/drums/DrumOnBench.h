#pragma once

#include <gtest/gtest.h>

#include "engine/instruments/drums/DrumSynth.h"
#include "tests/support/Folders.h"
#include "tests/support/InstrumentOnBench.h"

// A drum synthesizer that has adopted its kit.
class DrumOnBench : public InstrumentOnBench {
public:
    DrumOnBench(const std::string& instrument, const std::string& model, float sampleRate = 48000.0f,
                const std::string& root = builtContent())
        : InstrumentOnBench(sampleRate, R"(<H3Patch><H3Part Type="DrumSynth"/></H3Patch>)", root) {
        choose(instrument, model);
    }

    void type(const char* key, std::string_view text) {
        set(key, dsp->getParameterInfo(dsp->findParameter(key, 0))->type->parseText(text, 0.0f));
    }
    void choose(std::string_view instrument, std::string_view model) {
        type("Instrument", instrument);
        type("Model", model);
        settle();
    }
    void settle() {
        idle();
        render(1);
    }
    float get(const char* key) const { return dsp->getParameter(dsp->findParameter(key, 0)); }
    std::string text(uint32_t property) const {
        int32_t size = 0;
        const void* const data = dsp->getProperty(property, &size);
        return data ? static_cast<const char*>(data) : "";
    }
    Stereo hit(size_t frames, int32_t key = 36, int32_t velocity = 100) {
        noteOn(key, velocity);
        noteOff(key);
        return render(frames);
    }
};

inline float largestDifference(std::span<const float> a, std::span<const float> b) {
    float largest = 0.0f;
    for (size_t i = 0; i < std::min(a.size(), b.size()); ++i)
        largest = std::max(largest, std::abs(a[i] - b[i]));
    return largest;
}
