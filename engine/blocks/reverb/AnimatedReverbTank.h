#pragma once

#include "engine/blocks/reverb/AllpassDiffuser.h"
#include "engine/blocks/reverb/DelaySwing.h"
#include "engine/blocks/reverb/ReverbTail.h"

namespace Zel::H3M {

// A diffuser whose delays can all grow by an offset, which may be a fraction of a sample.
class ModulatedAllpassDiffuser : public AllpassDiffuser {
public:
    template <size_t lineCount>
    static std::array<float, lineCount> processLines(ModulatedAllpassDiffuser* lines,
                                                     const std::array<float, lineCount>& x, float gain,
                                                     const std::array<float, lineCount>& offsets) {
        std::array<int32_t, lineCount> whole;
        std::array<float, lineCount> fraction;
        for (size_t k = 0; k < lineCount; ++k) {
            whole[k] = int32_t(offsets[k]);
            fraction[k] = offsets[k] - float(whole[k]);
        }
        return AllpassDiffuser::processLines(lines, x, gain, [&](size_t k, int stage, int32_t delay) {
            return (1.0f - fraction[k]) * lines[k].read(stage, delay + whole[k]) +
                   fraction[k] * lines[k].read(stage, delay + whole[k] + 1);
        });
    }
};

// A modulated reverb tail: eight diffusing lines in a loop, some of which slowly grow and shrink.
class AnimatedReverbTank : public ReverbTail<ModulatedAllpassDiffuser, 8> {
public:
    AnimatedReverbTank();

    void prepare(float sampleRate);  // message thread; resets all settings except the mode
    void clear();                    // the settings stay
    void setDeferred(bool on) {      // off: what mode and room have changed acts at once
        ReverbTail::setDeferred(on);
        isChangingMode = isChangingMode && on;
    }

    // audio
    void setModulation(float hertz, float depth) { swing.setSpeedAndDepth(hertz, depth); }  // above 0 Hz
    void setMode(int32_t newMode);  // 0 to 7: one line moves, up to all; 8: half of them against the others
    void process(float* left, float* right, int32_t count);  // replaces the signal by its reverb

private:
    static const Room room;
    using Offsets = std::array<float, 8>;  // samples, of the lines

    Offsets currentOffsets() const;
    void approach(Offsets& wanted);

    DelaySwing swing;
    Ambience smoothed;  // follows what setAmbience has set
    float smoothing = 0.0f;
    int32_t mode = 0;
    bool isChangingMode = false;
    Offsets offsets{};  // while it does
};

}  // namespace Zel::H3M
