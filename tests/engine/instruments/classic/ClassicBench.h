#pragma once

#include <cmath>

#include "engine/parameters/kxParameterType.h"
#include "tests/support/FileBytes.h"
#include "tests/support/InstrumentOnBench.h"

// An instrument at 48 kHz, unless a test names another rate, whose parameters are edited through its patch.
struct ClassicBench : InstrumentOnBench {
    using InstrumentOnBench::InstrumentOnBench;

    int32_t indexOf(const std::string& key) const {
        const int32_t index = dsp->findParameter(key.c_str(), 0);
        EXPECT_GE(index, 0) << key;
        return std::max(index, 0);
    }
    const Zel::H3M::kxParameterType& typeOf(const std::string& key) const {
        return *dsp->getParameterInfo(indexOf(key))->type;
    }
    float get(const std::string& key) const { return dsp->getParameter(indexOf(key)); }
    std::string shown(const std::string& key) const {
        std::string text = typeOf(key).formatText(get(key)).string();
        return text.erase(text.find_last_not_of(' ') + 1);
    }

    void edit(const std::string& key, float value) {
        const int32_t index = indexOf(key);
        expectRealtime("setParameter", [&] { patch->setPartParameterByIndex(0, index, value); });
    }
    void choose(const std::string& key, std::string_view choice) {
        const auto choices = typeOf(key).getStrings();
        const auto found = std::ranges::find(choices, choice);
        ASSERT_NE(found, choices.end()) << key << " has no " << choice;
        edit(key, typeOf(key).fromStep(int32_t(found - choices.begin())));
    }

    bool setText(uint32_t property, const std::string& text) {
        return dsp->setProperty(property, text.c_str(), int32_t(text.size() + 1));
    }
    bool load(const std::string& path) { return setText(uint32_t(indexOf("Content")), path); }

    // After the controllers have settled.
    std::vector<float> listen(size_t frames = 9600) {
        render(4800);
        return render(frames).left;
    }
    double pitch() { return pitchOf(listen(), host.context.sampleRate); }
};

// A mono WAV file at 44.1 kHz.
inline std::string sineFile(double hz, size_t frames) {
    FileBytes data = littleEndian();
    for (const float sample : sineWave(hz, frames, 0.5f).left) data.add(int16_t(sample * 32767.0f));
    return wavFile(1, 1, 16, data);
}
