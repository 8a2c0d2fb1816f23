#pragma once

#include "engine/effects/reverb/PreDelayLine.h"
#include "engine/effects/reverb/ReverbEffect.h"
#include "engine/effects/reverb/TunedTank.h"

namespace Zel::H3M {

// What reverbs that are a pre-delay and a tank have in common.
template <class Tank>
class TankReverb : public ReverbEffect {
protected:
    TankReverb(kxDSP_Parent* owner, H3ProcessContext* context, const kxParameterInfo* table, int32_t count,
               const TankTuning& tuning, float loudness)
        : ReverbEffect(owner, context, table, count, count), room(tuning), loudness(loudness) {}

    void build() override {
        preDelay.prepare(sampleRate);
        room.prepare(sampleRate);
        room.setHighSplit(10000.0f / sampleRate);
        setLongestPause(0.5f);
    }
    void settle() override {
        preDelay.settle();
        room.settle();
    }
    void updatePreDelay() override { preDelay.set(plain(PreDelay)); }
    void updateRoom() override {
        room.setRoom(plain(RTimeMain), getParameter(RoomSize), 1.0f, plain(RTimeHigh) * 0.01f);
        setLevel(loudness * room.getLevel());
    }
    PreDelayLine preDelay;
    TunedTank<Tank> room;

private:
    const float loudness;  // of the tank, so that all reverbs are equally loud
};

}  // namespace Zel::H3M
