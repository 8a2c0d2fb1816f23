#pragma once

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/reverb/TankTuning.h"

namespace Zel::H3M {

// A tank that is set in seconds, and whose settings are smoothed.
template <class Tank>
class TunedTank {
public:
    explicit constexpr TunedTank(const TankTuning& tuning) : tuning(tuning) {}

    void prepare(float sampleRate) {  // message thread; silence
        tank.prepare(sampleRate);
        tank.setDeferred(false);
        size = -1.0f;
    }
    void settle() {  // until the next run, a new room is there at once
        tank.setDeferred(false);
        snapSmoothers(decay, lowDecay, highDecay, ambience, highSplit);
        apply();
    }

    // Audio. Lows and highs last so many times as long as the rest.
    void setRoom(float seconds, float newSize, float lowRatio, float highRatio) {
        float detour = 0.0f;
        if constexpr (requires { tank.getDetour(); }) detour = tank.getDetour();
        const TankTuning::Room room = tuning.fit(seconds, newSize, detour);
        if (room.tankSize() != size) tank.setRoomSize(size = room.tankSize());
        decay.set(room.decay);
        lowDecay.set(TankTuning::bandDecay(room.decay, lowRatio));
        highDecay.set(TankTuning::bandDecay(room.decay, highRatio));
    }
    void setAmbience(float x) { ambience.set(x); }  // 0 early, 1 late
    // Fraction of Nyquist: half way, in decibels, between what the highs lose and the rest.
    void setHighSplit(float x) { highSplit.set(x); }
    // Plays a run with play(first frame, frames): in one go, or in steps so short that moving settings don't
    // crackle.
    template <class Play>
    void process(int32_t frames, float smoothingSpeed, const Play& play) {
        tank.setDeferred(true);
        if (!beginChanges(smoothingSpeed, decay, lowDecay, highDecay, ambience, highSplit))
            return play(0, frames);
        for (int32_t done = 0; done < frames; done += shortStep) {
            const int32_t count = std::min(frames - done, shortStep);
            for (BlockSmoother* smoother : {&decay, &lowDecay, &highDecay, &ambience, &highSplit})
                smoother->advance(count);
            apply();
            play(done, count);
        }
    }

    float getSize() const { return size; }
    float getLevel() const { return TankTuning::level(decay.getTarget()); }

    Tank tank;

private:
    static constexpr int32_t shortStep = 8;

    void apply() {
        tank.setDecay(decay.get());
        tank.setLowDecay(lowDecay.get());
        tank.setHighDecay(highDecay.get());
        tank.setAmbience(ambience.get());
        // A first-order filter has its corner on one side of the split, the further the more it changes.
        const float highGain = TankTuning::bandGain(decay.get(), highDecay.get());
        tank.setHighCrossover(highSplit.get() * std::sqrt(std::max(highGain, 0.15f)));
    }

    const TankTuning& tuning;
    float size = -1.0f;
    BlockSmoother decay, lowDecay, highDecay, ambience{0.5f};
    BlockSmoother highSplit{0.5f};
};

}  // namespace Zel::H3M
