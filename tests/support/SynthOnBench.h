#pragma once

#include <cmath>
#include <vector>

#include "engine/parameters/kxParameterType.h"
#include "tests/support/InstrumentOnBench.h"

// An instrument whose values come from a patch document, and are read and typed as a musician does.
class SynthOnBench : public InstrumentOnBench {
public:
    // values: elements such as "<Polyphony>Poly</Polyphony>".
    explicit SynthOnBench(const std::string& type, const std::string& values = "",
                          float sampleRate = 48000.0f, std::string_view contentRoot = {})
        : InstrumentOnBench(sampleRate,
                            "<H3Patch><H3Part Type=\"" + type + "\">" + values + "</H3Part></H3Patch>",
                            contentRoot) {}

    std::string text(const std::string& key) const {
        const int32_t index = dsp->findParameter(key.c_str(), 0);
        return index < 0 ? "no such key"
                         : dsp->getParameterInfo(index)->type->formatValue(dsp->getParameter(index)).string();
    }
    void type(const char* key, std::string_view typed) {
        set(key, dsp->getParameterInfo(dsp->findParameter(key, 0))->type->parseText(typed, 0.0f));
    }
    void press(const char* button) {
        set(button, 1.0f);
        idle();
        patch->notify(0, 0.0);  // any audio call applies the release that idle has posted
    }
    // Through the whole engine, which moves the song on.
    Stereo play(size_t frames, size_t blockSize = 512) {
        Stereo sound(frames);
        for (size_t start = 0; start < frames; start += blockSize)
            host.render(&sound.left[start], &sound.right[start],
                        int32_t(std::min(blockSize, frames - start)));
        return sound;
    }
};

// The notes of a monophonic line with pauses between them, at 48 kHz. Each lasts 2400 samples at least.
struct HeardNotes {
    explicit HeardNotes(std::span<const float> samples) {
        const float threshold = 0.03f * peakOf(samples);
        size_t quiet = 1000;
        for (size_t i = 1; i + 2400 < samples.size(); ++i) {
            if (std::abs(samples[i] - samples[i - 1]) < 0.1f * threshold) {
                ++quiet;
            } else if (std::exchange(quiet, 0) >= 1000) {
                starts.push_back(int32_t(i));
                keys.push_back(int32_t(std::lround(
                    69.0 + 12.0 * std::log2(pitchOf(samples.subspan(i, 2400), 48000.0) / 440.0))));
            }
        }
    }

    std::vector<int32_t> starts, keys;
};
