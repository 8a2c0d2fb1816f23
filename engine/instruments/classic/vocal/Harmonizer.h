#pragma once

#include <vector>

#include "engine/instruments/classic/vocal/HarmonizerVoice.h"
#include "engine/instruments/classic/vocal/VocalPeriodTracker.h"
#include "engine/voices/H3VoiceUser.h"
#include "engine/voices/Instrument.h"

namespace Zel::H3M {

// An effect that is played from the keyboard: each key adds a copy of the input, shifted by the key's
// distance from middle C. A test tone can stand in for the input.
class Harmonizer final : public Instrument, public H3VoiceUser {
public:
    Harmonizer(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

    // Audio thread.
    void releaseVoices() override;
    void stealVoice(H3Voice* voice, Declick* target) override;

private:
    using Frame = HarmonizerVoice::Frame;

    struct TestTone {
        void setFrequency(float cyclesPerSample);  // 0 switches it off
        bool isAudible() const { return isOn || mix > 0.0f; }
        Frame replace(Frame input, float fadeStep);

        bool isOn = false;
        float increment = 0.0f;
        float phase = 0.0f;  // 0 to 1
        float mix = 0.0f;    // 0 is the input, 1 the tone
    };

    bool play(const H3Event& event) override;
    void render(const AudioSlice& slice) override;
    float thruTarget() const;
    float testCyclesPerSample() const;
    void takeInput(const AudioSlice& slice);

    std::vector<Frame> ring;  // the last second of input, written downwards
    int32_t newest = 0;
    VocalPeriodTracker tracker;
    TestTone testTone;
    float thruGain = 0.0f;
    float bendRatio = 1.0f;
};

}  // namespace Zel::H3M
