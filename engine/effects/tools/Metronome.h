#pragma once

#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

class H3Instance;
class H3StreamManager;

// Clicks on each beat of the song, higher and louder at the start of a
// bar: in the patch or on another output.
class Metronome final : public H3Effect {
public:
    Metronome(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped
    void idle() override;                              // message thread

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    bool alwaysRenders() const override { return true; }

    enum Parameter : int32_t { On, Level, Decay, Pitch, Accent, AccentPitch, OutputBus, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    bool isOn() const { return getParameter(On) >= 0.5f; }
    bool isSounding() const;
    int32_t findClick(int32_t frames, bool& isAccented) const;
    void startClick(bool isAccented);
    void renderClick(float** buffers, int32_t frames, int32_t offset);

    H3StreamManager* streams = nullptr;  // of the patch; null without one
    H3Instance* instance = nullptr;      // is notified when the metronome is switched
    bool announced = false;              // as last notified; message thread

    float click = 0.0f;       // a square wave that dies away
    float halfPeriod = 0.0f;  // samples
    float countdown = 0.0f;   // to its next change of sign
};

}  // namespace Zel::H3M
