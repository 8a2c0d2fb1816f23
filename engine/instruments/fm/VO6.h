#pragma once

#include <array>

#include "engine/blocks/modulators/Lfo.h"
#include "engine/core/H3AudioBuffer.h"
#include "engine/instruments/fm/AttackSamples.h"
#include "engine/instruments/fm/EffectSlot.h"
#include "engine/instruments/fm/FmInstrument.h"
#include "engine/instruments/fm/VO6Parameters.h"
#include "engine/instruments/fm/VoiceFilter.h"
#include "engine/modulation/ModulatorState.h"
#include "engine/samples/SamplePlayer.h"

namespace Zel::H3M::VO6 {

// The FM instrument: four operators, a sampled attack, a filter, two LFOs and eight macros, which a list of
// modulations routes to their destinations. Each carrier plays into one of three buses with an effect of its
// own; two more effects follow on their sum.
class alignas(32) VO6 final : public FmInstrument {
public:
    VO6(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;
    void idle() override;
    bool setProperty(uint32_t code, const void* data, int32_t size) override;

    void setParameter(int32_t index, float value) override;
    void notify(uint32_t flags, double value) override;

    bool hasDynamicParameterInfo(int32_t index) const override;
    const kxParameterInfo* getParameterInfo(int32_t index) const override;  // message thread
    bool isParameterHidden(int32_t index) const override;                   // any

private:
    static constexpr int32_t carrierCount = OperatorBank::operatorCount;

    struct Voice : FmVoice {
        void advance(int32_t frames);
        bool playsSample() const { return sample.rate > 0.0f; }

        EnvelopeState filterEnvelope;
        float filterEnvelopeLevel = 0.0f;
        Lfo lfos[lfoCount];
        float lfoValues[lfoCount] = {};  // smoothed a little, so that a square does not click
        float lfoRates[lfoCount] = {};   // their modulation, -1..1
        ModulatorState patchLfos[2];
        float patchLfoValues[2] = {};
        float random = 0.0f;  // -1..1

        LinearRamp gains[carrierCount][2];  // of each carrier to the left and right of its bus
        VoiceFilter filter;
        VoiceFilter::Memory memories[carrierCount + 2];

        SamplePlayer sample;
        float samplePitch = 0.0f;  // semitones
        float sampleFade = 1.0f;   // falls when the note ends
        LinearRamp sampleGain;
    };

    struct Modulation {
        int32_t source = NoSource, via = NoSource, destination = NoDestination;
        float depth = 0.0f;  // -1..1
    };

    // Sums of the modulations of each destination of a voice.
    using Amounts = float[destinationCount];

    // Left and right of each bus, and room for an effect's input while it fades.
    using Buses = std::array<float*, 2 * busCount + 2>;

    Buses getBuses();
    void render(const AudioSlice& slice) override;
    void finish(const AudioSlice& block) override;

    void applyParameter(int32_t index, float value) override;
    void applySingle(int32_t index, float value);
    void applyModulation(int32_t parameter, float value);
    void setSlotParameter(int32_t index, float value);
    void chooseEffect(int32_t index, float value);

    FmVoice* createVoice() override { return startVoice<Voice>(voiceTag); }
    bool isPedalForVolume() const override;
    void tickModulation() override;
    void startModulation(FmVoice& voice, bool firstNote) override;
    void releaseModulation(FmVoice& voice) override;
    void advanceModulation(FmVoice& voice) override;
    void modulate(FmVoice& voice, int32_t frames) override;
    bool isSounding(const FmVoice& voice) const override;
    void addModulations(const Voice& voice, Amounts& amounts) const;
    void readSources(const Voice& voice, float* sources) const;
    void addPatchLfos(const Voice& voice, Amounts& amounts) const;
    void updateFilter(Voice& voice, const Amounts& amounts, int32_t frames);
    void updateGains(Voice& voice, const Amounts& amounts, int32_t frames);

    // The LFOs count in half beats: a synced "1/4" would last two beats at the song's own tempo.
    double lfoTempo() const { return 2.0 * context->tempo; }

    void startSample(Voice& voice);
    float sampleSemitones(const Voice& voice, const Sample& sample) const;
    void updateSample(Voice& voice, const Amounts& amounts, int32_t frames);

    uint32_t mix(std::span<FmVoice* const> group, OperatorBank::Sound* sounds, int32_t frames,
                 float* const* buses) override;
    void addToOutputs(const AudioSlice& block);

    // Settings. Audio.
    float macros[macroCount] = {};
    float operatorPans[carrierCount] = {};
    int32_t operatorBuses[carrierCount] = {};
    VoiceFilter::Mode filterMode = VoiceFilter::Off;
    float cutoff = 1.0f, resonance = 0.0f, filterKey = 0.0f, filterAmount = 0.0f;
    FmEnvelope filterEnvelope;
    LfoSettings lfoSettings[lfoCount];
    Lfo freeLfos[lfoCount];  // run on from note to note
    float sampleLevel = 0.0f, sampleVelocity = 0.0f;
    int32_t sampleTune = 0, sampleBus = 0;
    bool sampleKey = true;
    Modulation modulations[modulationCount];
    float levelTarget = 1.0f, level = 1.0f;   // of the whole instrument
    float lfoFollow = 1.0f;                   // of the smoothed LFOs, per tick
    float quickFade = 0.0f, loopFade = 0.0f;  // what a tick leaves of a sample that ends

    H3AudioBuffer buffers[std::tuple_size_v<Buses>];

    AttackSamples samples;
    mutable kxParameterInfo sampleInfo;  // of getParameterInfo
    EffectSlot slots[slotCount];
};

}  // namespace Zel::H3M::VO6
