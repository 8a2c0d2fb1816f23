#pragma once

#include <atomic>

#include "engine/blocks/filters/Biquad.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/ReadOut.h"
#include "engine/effects/pitch/AutoTuneVoice.h"
#include "engine/effects/pitch/VocalScales.h"

namespace Zel::H3M {

// Pulls a singer to the notes of a scale, from a gentle correction to a robot's steps. It tracks one voice in
// the sum of both channels.
class AutoTune final : public H3Effect, private AutoTuneVoiceUser {
public:
    AutoTune(kxDSP_Parent* owner, H3ProcessContext* context);

    // "note": the name of the note it pulls to, "-" for none. "tune": by how much,
    // from -1 to 1 semitones. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio

    enum Parameter : int32_t { RetuneTime, Detection, Range, Key, Scale, Reference, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    float correctPitch(int32_t voice, bool isVoiced, float hz, float milliseconds) override;
    float chooseCorrection(float pitch) const;

    PitchTrackingInput input;
    AutoTuneVoice voice;
    Biquad presence;

    float reference = 440.0f;
    int32_t key = 0, scale = 0;
    SlideTime slideTime;
    PitchSlide slide;
    float lastCorrection = 0.0f;  // semitones; 0 for none

    std::atomic<int32_t> note = -1;  // audio writes
    ReadOut shownShift;
};

}  // namespace Zel::H3M
