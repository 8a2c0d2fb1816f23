#pragma once

#include "engine/blocks/maths/Interleaved.h"
#include "engine/blocks/reverb/AllpassDiffuser.h"
#include "engine/blocks/reverb/DelaySwing.h"
#include "engine/blocks/reverb/ReverbTail.h"

namespace Zel::H3M {

// A diffuser whose delays can all grow by an offset, which may be a fraction of a sample.
class ModulatedAllpassDiffuser : public AllpassDiffuser {
public:
    template <size_t lineCount>
    static std::array<float, lineCount> processLines(ModulatedAllpassDiffuser* lines,
                                                     const std::array<float, lineCount>& x,
                                                     const std::array<float, lineCount>& offsets) {
        if (advanceGlides<lineCount>(lines))
            return run(lines, x, [&](size_t k, int stage) {
                return lines[k].readBetween(stage, lines[k].delays[stage] + offsets[k]);
            });
        std::array<float, lineCount> out = x;
        for (size_t first = 0; first < lineCount; first += 4) {
            ModulatedAllpassDiffuser* const four = lines + first;
            int32_t whole[4];
            Float4 shares[4];
            for (size_t k = 0; k < 4; ++k) {
                whole[k] = int32_t(offsets[first + k]);
                shares[k] = cubicShares(offsets[first + k] - float(whole[k]));
            }
            transpose(shares);
            runFour(four, &out[first], [&](int stage) {
                Float4 around[4];
                for (size_t k = 0; k < 4; ++k)
                    around[k] = four[k].readAround(stage, four[k].reads[stage] + whole[k]);
                transpose(around);
                return (shares[0] * around[0] + shares[1] * around[1]) +
                       (shares[2] * around[2] + shares[3] * around[3]);
            });
        }
        return out;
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
    // Seconds by which the modulation lengthens the way through a line, on average. In small rooms it counts.
    float getDetour() const;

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
