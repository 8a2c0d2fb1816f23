#pragma once

#include <gtest/gtest.h>

#include <initializer_list>
#include <utility>

#include "engine/core/Noise.h"
#include "tests/engine/instruments/classic/ClassicBench.h"
#include "tests/support/Folders.h"

// An instrument with its content and some settings, at 44.1 kHz by default, rendered in seconds.
class PresetBench : public ClassicBench {
public:
    using Settings = std::initializer_list<std::pair<const char*, float>>;

    explicit PresetBench(std::string_view type, Settings settings = {}, float sampleRate = 44100.0f)
        : ClassicBench(sampleRate, "<H3Patch>" + partWithContent(type) + "</H3Patch>", builtContent()) {
        Zel::H3M::setWhiteNoiseState(1);
        for (const auto& [key, value] : settings) set(key, value);
    }

    Stereo play(double seconds) { return render(size_t(seconds * host.context.sampleRate)); }
    std::vector<float> listen(double seconds) { return play(seconds).left; }
    double pitch(double seconds = 0.1) { return pitchOf(listen(seconds), host.context.sampleRate); }

    std::string textAt(const char* key, float value) const { return typeOf(key).formatValue(value).string(); }
    bool setText(const char* key, const std::string& text) {
        return ClassicBench::setText(uint32_t(indexOf(key)), text);
    }
    std::string getText(const char* key) {
        int32_t size = 0;
        const void* text = dsp->getProperty(uint32_t(indexOf(key)), &size);
        return text ? static_cast<const char*>(text) : "";
    }
};
