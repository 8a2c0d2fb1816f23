#pragma once

#include <span>
#include <string>

#include "engine/instruments/classic/h3synth/H3SynthParameters.h"
#include "engine/instruments/classic/h3synth/H3SynthVoice.h"
#include "engine/midi/FadedRange.h"
#include "engine/midi/KeyBitmap.h"
#include "engine/midi/NoteStack.h"
#include "engine/voices/H3VoiceUser.h"
#include "engine/voices/Instrument.h"

namespace Zel::H3M {

// The base of SuperAnalog and Sampler: zones, mono, legato and glide, pedals, a ladder filter, two envelopes,
// two LFOs and a modulation matrix. A subclass adds the sound source.
class H3Synth : public Instrument, public H3VoiceUser {
public:
    // Message thread.
    bool prepare(H3ProcessContext* context) override;  // audio stopped
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;

    // Any thread.
    bool hasDynamicParameterInfo(int32_t index) const final { return table.hasVariants(index); }
    const kxParameterInfo* getParameterInfo(int32_t index) const final;

    // Audio thread, as all below.
    void setParameter(int32_t index, float value) final;
    void notify(uint32_t flags, double value) final;
    void releaseVoices() final;
    void stealVoice(H3Voice* voice, Declick* target) final;

protected:
    // channels: of the sound source, 1 or 2. The table outlives the instrument.
    H3Synth(kxDSP_Parent* owner, H3ProcessContext* context, const GeneratedTable& table, int32_t channels);

    void render(const AudioSlice& slice) override;
    // Allocates a voice and starts its sound source. Null when there is nothing to play or no voice.
    virtual H3SynthVoice* startVoice(const H3Event& note) = 0;
    // Writes the source's next frames, at most a control period, from this SIMD lane on.
    virtual void renderSource(H3SynthVoice& voice, std::span<Float4> frames, int32_t lane) = 0;
    virtual bool hasSourceEnded(const H3SynthVoice& voice) const { return false; }

private:
    enum GlideMode : int32_t { GlideOff, GlideLegato, GlideOn };

    // Parameters
    int32_t stepOf(int32_t index) const { return infoTable[index].type->toStep(getParameter(index)); }
    void applyParameter(int32_t index);
    void applyVoicing(int32_t index);
    void followPatchSettings();
    void applyPatchSettings();
    void updatePitch();
    void updateFilter();
    void updateLevel();
    void updateTempo();
    std::string* findText(uint32_t code);

    // Events
    bool play(const H3Event& event) final;
    bool isPlaying(int32_t key) const;
    bool noteOn(H3Event note);
    void noteOff(const H3Event& event);
    void beginVoice(const H3Event& note, bool glide);
    void control(int32_t controller, float value);
    void setSustain(float value);
    void setSostenuto(bool down);

    // Rendering
    void renderGroup(std::span<H3SynthVoice* const> group, float* left, float* right, int32_t frames);

    const GeneratedTable& table;
    const int32_t channels;
    H3SynthState state;
    ModulatorParams lfo3;
    ModulatorParams lfo4;
    int32_t seenPatchChanges = 0;

    FadedRange keyZone;
    FadedRange velocityZone;
    bool mono = false;
    int32_t glideMode = GlideOff;

    NoteStack noteStack;
    KeyBitmap sostenutoKeys;
    bool sustainDown = false;
    bool sostenutoDown = false;
    float expression = 1.0f;
    float bendSemitones = 0.0f;
    float patchSemitones = 0.0f;  // the patch's detuning, which comes with the bend
    float lastNotePitch = 0.0f;   // where the next glide starts
    bool alternate = false;       // of the next note

    std::string texts[4];  // the names of LFOs and envelopes; message thread
};

}  // namespace Zel::H3M
