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
                                                     const std::array<float, lineCount>& x,
                                                     const std::array<float, lineCount>& offsets) {
        if (advanceGlides<lineCount>(lines))
            return run(lines, x, [&](size_t k, int stage) {
                return lines[k].readBetween(stage, lines[k].delays[stage] + offsets[k]);
            });
        std::array<int32_t, lineCount> whole;
        std::array<float, lineCount> shares[4];
        for (size_t k = 0; k < lineCount; ++k) {
            whole[k] = int32_t(offsets[k]);
            const auto ofLine = cubicShares(offsets[k] - float(whole[k]));
            for (size_t i = 0; i < 4; ++i) shares[i][k] = ofLine[i];
        }
        // Nothing that is read was written in this frame, so the lines can be interpolated side by side.
        std::array<float, lineCount> delayed[stageCount];
        for (int stage = 0; stage < stageCount; ++stage) {
            std::array<float, lineCount> around[4];
            for (size_t k = 0; k < lineCount; ++k)
                for (int32_t i = 0; i < 4; ++i)
                    around[i][k] = lines[k].read(stage, lines[k].reads[stage] + whole[k] + i - 1);
            for (size_t k = 0; k < lineCount; ++k)
                delayed[stage][k] = shares[0][k] * around[0][k] + shares[1][k] * around[1][k] +
                                    shares[2][k] * around[2][k] + shares[3][k] * around[3][k];
        }
        return run(lines, x, [&](size_t k, int stage) { return delayed[stage][k]; });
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
