/*
 * Adds two things to the dry stereo signal: a filtered, rectified and bent copy of each channel,
 * and record noise that depends on whether sound comes in. setParameter turns settings into
 * coefficients and smoother targets. For each sample, render lets followInput update openness, has
 * makeNoise build the noise from it, and steps the smoothers before thicken reads them. openness
 * ties the parts together: it scales crackle and pops, caps the rumble at each block and decides
 * whether the effect stays awake.
 */
#include "engine/effects/character/Vinyl.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeExp frequencyType{50, 5000, "Hz"};
const kxParameterTypeExp toneType{3500, 14000, "Hz"};
}  // namespace

const kxParameterInfo Vinyl::parameters[] = {
    {Drive, "Drive", 0, 0.0f, "Drive", &SharedTypes::percent},
    {Freq, "Freq", 0, 0.5f, "Freq", &frequencyType},
    {Reso, "Reso", 0, 0.5f, "Reso", &SharedTypes::percent},
    {Saturation, "Saturation", 0, 0.5f, "Saturation", &SharedTypes::percent},
    {Wide, "Wide", 0, 1.0f, "Wide", &SharedTypes::onOff},
    {Noise, "Noise", 0, 0.5f, "Noise Level", &SharedTypes::percent},
    {Density, "Density", 0, 0.5f, "Density", &SharedTypes::percent},
    {Tone, "Tone", 0, 1.0f, "Tone", &toneType},
    {Pops, "Pops", 0, 0.33f, "Pops", &SharedTypes::percent},
    {Hold, "Hold", 0, 0.334f, "Hold", &SharedTypes::longTime},
    {Release, "Release", 0, 0.667f, "Release", &SharedTypes::longTime},
};

Vinyl::Vinyl(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

// The noise of a patch that is switched off ends soon.
bool Vinyl::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != Property::patchDisabled) return H3Effect::setProperty(property, data, size);
    holdSamples = std::min(holdSamples, int32_t(sampleRate));
    // Above 0.5 the release is replaced by about the one that 0.5 gives: exp(5.44 - 3.45) is near
    // 7.3, so the noise drops to less than a thousandth within a second. Shorter releases stay as
    // they are.
    if (getParameter(Release) > 0.5f) release = std::exp(-7.3f / sampleRate);
    return true;
}

bool Vinyl::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    rumbleCoefficient = 500.0f / sampleRate;
    reapplyParameters();
    rest(0);
    surface.prepare(sampleRate);
    openness = 0.0f;
    // The hold counts as used up, so nothing is held before the first sound. This needs the
    // holdSamples that reapplyParameters has just set.
    silentSamples = holdSamples;
    rumbleLevel = 0.25f * noiseLevel;
    rumble.clear();
    for (int i = 0; i < 2; ++i) {
        filters[i].clear();
        tones[i].clear();
    }
    return true;
}

void Vinyl::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Drive:
        case Reso: {
            const float x = getParameter(Drive), resonance = getParameter(Reso);
            damping.set(1.0f - 0.7f * resonance);
            drive.set((1.0f - 0.3f * resonance) * 16.0f * x * x);
            return;
        }
        case Freq:
            coefficient.set(std::min(frequencyType.toPlain(value) * 6.2831855f / sampleRate, 1.0f));
            return;
        case Saturation:
            shape.set(1.0f - value * value);
            return;
        case Wide:
            rightSign.set(value < 0.5f ? 1.0f : -1.0f);
            return;
        case Noise: {
            const float upper = value - 0.5f;
            // Both curves meet at 0.25 for a value of 0.5; the upper one then climbs to 2.75 at 1.
            noiseLevel = upper < 0.0f ? value * value : 10.0f * upper * upper + 0.25f;
            hasChanged = true;
            return;
        }
        case Density:
            longestPause = RecordSurface::longestPause(value);
            clickProbability = 0.07f * value + 0.01f;
            return;
        case Tone: {
            const float f = cyclesPerSample(toneType.toPlain(value), 14000.0f);
            toneCoefficient = (6.7f - 8.0f * f) * f;
            toneDamping = 0.35f * value + 0.35f;
            toneDepth = 0.5f * value + 0.16f;
            // popCoefficient takes up a new tone only when a pop comes, so a change makes one due
            // in the next block.
            hasChanged = true;
            return;
        }
        case Hold:
            holdSamples = int32_t(SharedTypes::longTime.toPlain(value) * sampleRate);
            return;
        case Release:
            release = noiseRelease(value, sampleRate);
            return;
        default:
            return;
    }
}

// The level is that of both channels summed, so a sound with opposite sides counts as silence.
// openness jumps up at once, stays put during the hold and only then shrinks by release with each
// sample.
void Vinyl::followInput(float level) {
    if (level > 0.003f) {
        openness = noiseLevel;
        silentSamples = 0;
        if (rumbleLevel < 0.2f * noiseLevel) rumbleLevel = 0.4f * noiseLevel;
    } else if (silentSamples < holdSamples) {
        ++silentSamples;
    } else {
        openness *= release;
    }
}

void Vinyl::makeNoise(float noise[2]) {
    const float pops = getParameter(Pops);
    const float random = surface.crackle(whiteNoiseUnipolar(), pops * pops * openness);
    surface.driftBack();
    rumble.process((surface.deepDrift() + random - 0.5f) * rumbleLevel, rumbleCoefficient, 1.0f);

    float left = 0.0f, right = 0.0f;
    if (random < clickProbability) {
        const float strength = (random - clickProbability) * 40.0f;
        left = strength * (rumble.low + rumble.band);
        right = strength * (rumble.low - rumble.band);
    }
    if (surface.popIsDue(random, longestPause)) {
        // Louder pops are brighter and are followed by longer pauses: a random of 0.5 gives a
        // quarter of the full strength and a sixteenth of the longest pause. The coefficient stays
        // until the next pop, so it colours the clicks in between too.
        popCoefficient = (1.0f - (1.0f - random) * toneDepth) * toneCoefficient;
        rumbleLevel += (0.4f * openness * random - rumbleLevel) * 0.33f;
        const float strength = random * random * openness;
        const float a = whiteNoiseUnipolar(), b = whiteNoiseUnipolar();
        left = a * a * strength;
        right = b * b * strength;
    }
    tones[0].process(surface.brightDrift() + left, popCoefficient, toneDamping);
    tones[1].process(surface.brightDrift() + right, popCoefficient, toneDamping);
    for (int i = 0; i < 2; ++i) noise[i] = rumble.low + tones[i].low;
}

inline float Vinyl::thicken(TwoPole<>& filter, float x) const {
    const float a = std::fabs(filter.process(x, coefficient.get(), damping.get()));
    // With shape at 1 this is 4 * a * a, with shape at 0 it is a itself; both agree at a = 0.25.
    // For a = 0.1 they give 0.04 and 0.1, so a higher Saturation brings up quiet parts.
    return (a + (4.0f * a * a - a) * shape.get()) * drive.get();
}

void Vinyl::rest(int32_t) {
    snapSmoothers(drive, shape, rightSign, coefficient, damping);
}

void Vinyl::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    surface.hurryPops(hasChanged, longestPause);
    hasChanged = false;
    // rumbleLevel is not multiplied by openness, so this cap is what makes the rumble fade along
    // with the rest.
    rumbleLevel = std::min(rumbleLevel, 0.4f * openness);

    beginSmoothers(smoothingCoefficient, drive, shape, rightSign, coefficient, damping);
    for (int32_t i = offset; i < offset + frames; ++i) {
        const float left = in[0][i], right = in[1][i];
        followInput(std::fabs(left + right));
        float noise[2];
        makeNoise(noise);
        // Once per sample, before both calls of thicken, which only reads the current values.
        // rightSign is stepped where it is used.
        for (BlockSmoother* smoother : {&drive, &shape, &coefficient, &damping}) smoother->next();
        out[0][i] = left + thicken(filters[0], left) + noise[0];
        out[1][i] = right + rightSign.next() * thicken(filters[1], right) + noise[1];
    }
    if (openness >= 1e-4f) stayAwake();
}

}  // namespace Zel::H3M
