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
        setDeferred(false);
        size = -1.0f;
    }
    void settle() {  // until the next run, a new size is there at once
        setDeferred(false);
        snapSmoothers(decay, lowDecay, highDecay, ambience);
        apply();
    }

    // Audio. Lows and highs last so many times as long as the rest.
    void setRoom(float seconds, float newSize, float lowRatio, float highRatio) {
        const TankTuning::Room room = tuning.fit(seconds, newSize);
        if (room.tankSize() != size) tank.setRoomSize(size = room.tankSize());
        decay.set(room.decay);
        lowDecay.set(TankTuning::bandDecay(room.decay, lowRatio));
        highDecay.set(TankTuning::bandDecay(room.decay, highRatio));
    }
    void setAmbience(float x) { ambience.set(x); }  // 0 early, 1 late
    void beginRun(int32_t frames, float smoothingSpeed) {
        setDeferred(true);
        if (!beginSmoothers(smoothingSpeed, decay, lowDecay, highDecay, ambience)) return;
        for (BlockSmoother* smoother : {&decay, &lowDecay, &highDecay, &ambience}) smoother->advance(frames);
        apply();
    }

    float getSize() const { return size; }
    float getLevel() const { return TankTuning::level(decay.getTarget()); }

    Tank tank;

private:
    void setDeferred(bool on) {
        if constexpr (requires { tank.setDeferred(on); }) tank.setDeferred(on);
    }
    void apply() {
        tank.setDecay(decay.get());
        tank.setLowDecay(lowDecay.get());
        tank.setHighDecay(highDecay.get());
        tank.setAmbience(ambience.get());
    }

    const TankTuning& tuning;
    float size = -1.0f;
    BlockSmoother decay, lowDecay, highDecay, ambience{0.5f};
};

}  // namespace Zel::H3M
