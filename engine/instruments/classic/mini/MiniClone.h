#pragma once

#include "engine/instruments/classic/mini/MiniCloneLfo.h"
#include "engine/instruments/classic/mini/MiniCloneVoice.h"

namespace Zel::H3M {

// A three-oscillator lead and bass synthesizer with a ladder filter and one modulation bus on the mod wheel.
// It is monophonic at heart, but has up to four voices, or three in unison. It ignores the patch's
// transposition and the volume controllers.
class MiniClone final : public ClassicPolySynth {
public:
    MiniClone(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

    // Any thread.
    bool hasDynamicParameterInfo(int32_t index) const override;
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

    // Audio thread.
    void notify(uint32_t flags, double value) override;
    void setParameter(int32_t index, float value) override;
    void stealVoice(H3Voice* voice, Declick* target) override;
    using ClassicPolySynth::stealVoice;

private:
    using Voice = MiniCloneVoice;

    // The voices that count against the limit: stolen ones fade on beside them.
    struct Census {
        int32_t count = 0;
        Voice* quietest = nullptr;
        Voice* oldest = nullptr;
    };

    void render(const AudioSlice& slice) override;
    void updateSettings() override;
    bool isMonophonic() const override { return voiceLimit == 1 || shared.settings.isUnison; }
    void noteOn(const H3Event& note) override;
    void returnToNote(H3Voice& voice, const H3Event& note) override;
    void releaseVoice(H3Voice& voice) override { static_cast<Voice&>(voice).release(); }
    void fadeOutVoice(H3Voice& voice) override;
    void bend(const H3Event& event) override { shared.bendSemitones = event.bendSemitones(); }
    void control(uint8_t controller, uint8_t value) override;

    void applyBendRanges();
    Census takeCensus();
    bool wantsGlide() const;
    Voice* voiceToRetune();
    bool retuneUnison(const H3Event& note);
    void changeNote(Voice& voice, const H3Event& note);
    void startNote(const H3Event& note);

    Voice::Shared shared;
    MiniCloneLfo lfo;
    GlideSource lastNote;
};

}  // namespace Zel::H3M
