#pragma once

#include <memory>

#include "engine/effects/chains/BypassableEffect.h"
#include "engine/effects/chains/SynthMultiDelay.h"
#include "engine/effects/chains/SynthMultiOutput.h"
#include "engine/effects/chains/SynthMultiParameters.h"
#include "engine/effects/character/DoubleVibrato.h"
#include "engine/effects/character/ProfiledEQ.h"
#include "engine/effects/common/EchoLengthType.h"
#include "engine/effects/distortion/ProfiledDistortion.h"
#include "engine/effects/modulation/Chorus.h"
#include "engine/effects/modulation/Flanger.h"
#include "engine/effects/modulation/MultiChorus.h"
#include "engine/effects/modulation/Phaser.h"
#include "engine/effects/modulation/VintageTremolo.h"
#include "engine/effects/pitch/PitchShifter.h"
#include "engine/parameters/ParameterVariants.h"

namespace Zel::H3M {

// All that a synthesizer's sound may need, in one effect: distortion, two modulation effects, a copy at
// another pitch, delay and reverb, a compressor and an equaliser. Both versions of it are this, each with its
// own list of parameters and its own equaliser.
class SynthMultiCore : public H3Effect {
public:
    bool prepare(H3ProcessContext* context) override;    // message thread, audio stopped
    void notify(uint32_t flags, double value) override;  // audio
    // All Sound Off ends the echoes. Patches send it no events, but an owner may. Audio.
    bool handleEvent(const H3Event& event) override;
    void idle() override;                                    // message thread
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override;
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

protected:
    void rest(int32_t frames) override;
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio

    using Id = SynthMultiParameters::Id;

    // The equaliser's parameters start with those that the list names from EQLowGain on.
    SynthMultiCore(kxDSP_Parent* owner, H3ProcessContext* context, const SynthMultiParameters& list,
                   std::unique_ptr<kxDSP> equaliser);

    SynthMultiDelay delay;

private:
    enum Stage { DriveStage, VibratoStage, TremoloStage, ChorusStage, stageCount = ChorusStage + 4 };

    float get(Id id) const;
    bool isOn(Id id) const { return get(id) > 0.5f; }
    float getPlain(Id id) const { return SynthMultiParameters::toPlain(id, get(id)); }
    int32_t getStep(Id id) const { return SynthMultiParameters::toStep(id, get(id)); }
    bool isIdle(Id id) const;
    void showAgain(std::initializer_list<Id> ids);

    void apply(Id id, float value);
    void applyToDelay(Id id, float value);
    void applyToOutput(Id id, float value);
    void forward(Id id, float value);
    void updateFirstModulation();
    void updateSecondModulation();
    void updateEqualiser();
    void setBand(Id id);
    void applyFeedbackSetup();
    void updateTimes();
    float delayOf(Id id) const;  // samples
    double samplesPerBeat() const;

    void processRun(float* const* in, float* const* out, int32_t frames, int32_t start);
    void addPitch(SynthMultiRun& run);

    const SynthMultiParameters& list;
    ProfiledDistortion distortion;
    DoubleVibrato vibrato;
    VintageTremolo tremolo;
    Chorus chorus;
    MultiChorus multiChorus;
    Phaser phaser;
    Flanger flanger;
    ProfiledEQ profile;
    std::unique_ptr<kxDSP> equaliser;
    BypassableEffect front[stageCount];
    BypassableEffect profileStage, equaliserStage;

    PitchShifter shifter;
    BlockSmoother pitchAmount;
    SynthMultiOutput output;
    bool hasNewTimes = false;
    EchoLengthType noteValueType;  // of the times when synced
    const kxParameterInfo syncedTime = variant(SynthMultiParameters::syncedTime, &noteValueType);
    const kxParameterInfo syncedTime2 = variant(SynthMultiParameters::syncedTime2, &noteValueType);
};

}  // namespace Zel::H3M
