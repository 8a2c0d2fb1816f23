#include "engine/effects/tools/TuningReference.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeInt referenceType{400, 480, "%d", "Hz"};

// A cubic that is close to a sine. Its overtones would alias in high tones, so a true sine takes over there.
float toneAt(float phase, float sineShare) {
    const float cubic = phase - phase * phase * phase;
    if (sineShare == 0.0f) return cubic;
    const float sine = 0.385f * std::sin(std::numbers::pi_v<float> * phase);
    return cubic + sineShare * (sine - cubic);
}

}  // namespace

const kxParameterInfo TuningReference::parameters[] = {
    {Reference, "Reference", 0, 0.5f, "Reference", &referenceType},
    {Note, "Note", 0, 0.5433f, "Note", &SharedTypes::note},
    {Level, "Level", 0, 0.5f, "Level", &SharedTypes::level},
    {On, "On", 0, 0.0f, "Tone", &SharedTypes::onOff},
};

TuningReference::TuningReference(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool TuningReference::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != Property::patchDisabled) return H3Effect::setProperty(property, data, size);
    setParameter(On, 0.0f);
    return true;
}

bool TuningReference::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    phase = amplitude = 0.0f;
    return true;
}

// Of the phase in each sample.
float TuningReference::getIncrement() const {
    const int32_t semitones = SharedTypes::note.toStep(getParameter(Note)) - 69;
    return 2.0f * referenceType.toPlain(getParameter(Reference)) * std::exp2(float(semitones) / 12.0f) *
           inverseSampleRate;
}

void TuningReference::render(float**, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const float level = getParameter(Level);
    const float target = getParameter(On) >= 0.5f ? 1.3f * level * level : 0.0f;
    if (target + amplitude < 1e-8f) {
        if (!(*flags & ProcessFlag::inputSilent)) *flags &= ~ProcessFlag::outputSilent;
        return;
    }
    *flags &= ~ProcessFlag::outputSilent;
    const float increment = getIncrement();
    // From 1 to 6 % of the sample rate.
    const float height = std::clamp((increment - 0.02f) * 10.0f, 0.0f, 1.0f);
    const float sineShare = height * (2.0f - height);
    for (int32_t i = offset; i < offset + frames; ++i) {
        phase += increment;
        while (phase > 1.0f) phase -= 2.0f;
        const float tone = amplitude * toneAt(phase, sineShare);
        amplitude += (target - amplitude) * smoothingCoefficient;
        out[0][i] += tone;
        out[1][i] += tone;
    }
}

}  // namespace Zel::H3M
