#pragma once

#include "engine/blocks/maths/Float4.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/surround/SpeakerRing.h"
#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

// The base of effects that pan sounds among the speakers of a 5.1 field. The field can be rotated, by hand or
// steadily, in its own time or in that of the song.
class SurroundPanner : public H3Effect {
public:
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override { return index == firstShared + Rate; }
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

protected:
    void rest(int32_t frames) override;
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio

    // Each panner's table ends with these.
    enum SharedParameter : int32_t {
        Center,
        Divergence,
        RearOrder,
        LFELevel,
        Rotate,
        Auto,
        Sync,
        Rate,
        sharedParameterCount
    };
    static const kxParameterTypeString rearOrderType;
    static const kxParameterTypeString directionType;

    // The first sourceCount channels are panned, the others pass. All that lack divergence play at evenLevel
    // on every speaker.
    SurroundPanner(kxDSP_Parent* owner, H3ProcessContext* context, const kxParameterInfo* table,
                   int32_t count, int32_t sourceCount, float evenLevel);

    // Where each source stands in a field that is rotated clockwise by so much. The gains come as zeros.
    virtual void place(float turn, SpeakerGains* sources) const = 0;

private:
    // From each channel to each: the first four, then the others.
    static constexpr int32_t channels = Channel::lfe + 1;
    using Gains = std::array<std::array<Float4, 2>, channels>;

    float getShared(int32_t parameter) const { return getParameter(firstShared + parameter); }
    bool isSynced() const { return getShared(Sync) >= 0.5f; }
    int32_t getDirection() const;  // of the steady rotation: 1 clockwise, -1 the other way, 0 none
    float getTurnsPerSample() const;
    Gains computeGains() const;
    void aimGains();

    const int32_t firstShared;
    const int32_t sourceCount;
    const float evenLevel;
    const kxParameterInfo syncedRate;

    ControlTick tick;     // each one starts a ramp of the gains that ends at the next
    double turned = 0.0;  // by the steady rotation, 0 to below 1
    bool isResting = false;
    Gains gains = {};
    Gains steps = {};  // per sample
};

}  // namespace Zel::H3M
