/*
 * Declares a small polyphonic instrument with three parameters: volume, polyphony and the handling
 * of repeated notes. Its voices hold a reference to the synth, from which they read the sample
 * rate and the pitch bend while rendering, so the synth has to stay at one address for as long as
 * they exist.
 */
#pragma once

#include <vector>

#include "engine/voices/H3DrexSynth.h"

namespace Zel::H3M {

// A sine-like tone with linear fades: the least that an instrument has to add to its frame.
class H3DrexSynthDemo final : public H3DrexSynth {
public:
    H3DrexSynthDemo(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

private:
    enum Parameter : int32_t { OutputVolume, Polyphony, RepeatedNotesMode, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    class Voice final : public H3DrexSynthVoiceBase {
    public:
        explicit Voice(const H3DrexSynthDemo& synth) : synth(synth) {}

        bool render(float* left, float* right, int32_t frames) override;
        float getLevel() const override { return amplitude; }

    private:
        void noteOn(const H3NoteOn& newNote) override;
        void retrigger(const H3NoteOn& newNote) override;
        // Legato therefore brings the amplitude back to full, while the phase runs on.
        void legatoNoteOn(const H3NoteOn& newNote) override { retrigger(newNote); }
        void returnToNote(const H3NoteOn& heldNote) override;
        void noteOff() override;
        void fastRelease() override;

        const H3DrexSynthDemo& synth;
        float phase = 0.0f;  // 0 to 1
        float cyclesPerSample = 0.0f;
        float amplitude = 1.0f;
        // 0 while the note is held, negative once it is released.
        float amplitudeStep = 0.0f;  // per sample
    };

    void applyParameter(int32_t index, float value) override;
    bool postProcess(float* left, float* right, int32_t frames, bool hasSound) override;
    void onController(uint8_t, uint8_t) override {}
    void onPitchBend(const H3Event& event) override;

    // A frequency ratio, 1 without bend; prepare resets it.
    float bendFactor = 1.0f;
    std::vector<Voice> voices;
};

}  // namespace Zel::H3M
