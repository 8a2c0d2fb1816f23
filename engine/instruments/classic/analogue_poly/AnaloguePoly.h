#pragma once

#include <atomic>
#include <vector>

#include "engine/instruments/classic/analogue_poly/AnaloguePolyVoice.h"

namespace Zel::H3M {

// An analogue-style polysynth with up to four voices, or ten on request: two oscillators with continuous
// shapes, a filter of any slope, three envelopes, two LFOs, and a doubler that spreads each voice in stereo.
class AnaloguePoly final : public ClassicPolySynth {
public:
    AnaloguePoly(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

    // Any thread.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    bool hasDynamicParameterInfo(int32_t index) const override;
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

    // Audio thread.
    void notify(uint32_t flags, double value) override;
    void setParameter(int32_t index, float value) override;

private:
    using Voice = AnaloguePolyVoice;

    void render(const AudioSlice& slice) override;
    void updateSettings() override;
    bool isMonophonic() const override { return voiceLimit == 1; }
    void noteOn(const H3Event& note) override;
    void returnToNote(H3Voice& voice, const H3Event& note) override;
    void releaseVoice(H3Voice& voice) override { static_cast<Voice&>(voice).release(); }
    void fadeOutVoice(H3Voice& voice) override { static_cast<Voice&>(voice).fadeOut(shared); }
    void bend(const H3Event& event) override;
    void control(uint8_t controller, uint8_t value) override;

    void applyBendRange();
    void startNote(const H3Event& note);
    std::optional<float> glideSourceFor(const H3Event& note);
    std::span<float> findFreeRing();

    Voice::Shared shared;
    std::vector<float> rings;  // of the doublers, one after the other: they don't fit into the voice pool
    std::optional<float> lastEndedPitch = 0.0f;
    float patchDetune = 0.0f;                 // semitones; it comes with each bend
    std::atomic<bool> hasMoreVoices = false;  // any thread writes; it orders nothing
};

}  // namespace Zel::H3M
