/*
 * Mixes synthetic record noise into a stereo signal. The depth sets levelTarget, which level
 * follows smoothly; followInput turns level into openLevel with a gate that the input opens, and
 * works out followedGain, which makes the finished noise follow the loudness or duck under it.
 * makeNoise then moves the shared RecordSurface and layers clicks, hiss, pops, rumble and hum,
 * which the two shelves tilt. Two ticks call varyTone and varyRate now and then to let the
 * settings wander. texture, the level of the raw noise in clicks and rumble, is raised by
 * followInput, pulled about by pops and capped in render.
 */
#include "engine/effects/character/VinylNoise.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/blocks/smoothing/EnvelopeSpeed.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

// The longest release never ends.
class kxParameterTypeRelease final : public kxParameterTypeExp {
public:
    kxParameterTypeRelease() : kxParameterTypeExp(0.01f, 10, "s") {}
    ShortText formatValue(float x) const override {
        return isEndless(x) ? "Inf" : kxParameterTypeExp::formatValue(x);
    }
    ShortText formatUnit(float x) const override {
        return isEndless(x) ? "" : kxParameterTypeExp::formatUnit(x);
    }
    float parseText(std::string_view text, float current) const override {
        return text.starts_with("Inf") ? 1.0f : kxParameterTypeExp::parseText(text, current);
    }
    // The display and setParameter share this test, so a value shown as "Inf" also gets a release
    // factor of exactly 1.
    static bool isEndless(float x) { return x > 0.99f; }
};
const kxParameterTypeRelease releaseType;

}  // namespace

const kxParameterInfo VinylNoise::parameters[] = {
    {NoiseDepth, "NoiseDepth", 0, 0.0f, "Vinyl Depth", &SharedTypes::percent},
    {NoiseVary, "NoiseVary", 0, 0.0f, "Vinyl Vary", &SharedTypes::percent},
    {NoiseCrackleVol, "NoiseCrackleVol", 0, 0.5f, "Vinyl Crackles", &SharedTypes::levelTable},
    {NoiseClickVol, "NoiseClickVol", 0, 0.5f, "Vinyl Clicks", &SharedTypes::levelTable},
    {NoiseCrackleRate, "NoiseCrackleRate", 0, 0.7f, "Vinyl Rates", &SharedTypes::percent},
    {NoisePopsVol, "NoisePopsVol", 0, 0.5f, "Vinyl Pops", &SharedTypes::levelTable},
    {NoiseRumbleVol, "NoiseRumbleVol", 0, 0.5f, "Vinyl Rumble", &SharedTypes::levelTable},
    {NoiseWhiteNoise, "NoiseWhiteNoise", 0, 0.5f, "Vinyl Noise", &SharedTypes::levelTable},
    {NoiseTone, "NoiseTone", 0, 0.5f, "Vinyl Tone", &SharedTypes::biPercent},
    {NoiseStereo, "NoiseStereo", 0, 1.0f, "Vinyl Stereo", &SharedTypes::percent},
    {NoiseHumVol, "NoiseHumVol", 0, 0.5f, "Vinyl Hum", &SharedTypes::levelTable},
    {NoiseEnvFollow, "NoiseEnvFollow", 0, 0.7f, "Vinyl Env", &SharedTypes::biPercent},
    {NoiseRelease, "NoiseRelease", 0, 0.8f, "Vinyl Release", &releaseType},
    {NoiseDepthOffset, "NoiseDepthOffset", 0, 1.0f, "Vinyl Depth Offset", &SharedTypes::percent},
};

VinylNoise::VinylNoise(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    // NoiseDepthOffset lies beyond publicCount, so it is registered without being counted among
    // the public parameters.
    registerParameters(parameters, publicCount, parameterCount);
}

bool VinylNoise::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property == code("redu")) {
        caution = 20.0f;
    } else if (property == code("red2")) {
        caution = 50.0f;
    } else {
        return H3Effect::setProperty(property, data, size);
    }
    return true;
}

bool VinylNoise::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    // The power keeps the glide equally long at any sample rate: the step is 0.0001 per sample at
    // 48 kHz and about 0.00005 at 96 kHz.
    levelCoefficient = 1.0f - std::pow(0.9999f, 48000.0f / sampleRate);
    envelopeCoefficient = envelopeSpeed(3.4f, sampleRate);
    cautionCoefficient = onePoleCoefficient(0.5f / sampleRate);
    hissCoefficient = onePoleCoefficient(8000.0f / sampleRate);
    clickDelay = int32_t(0.09f * sampleRate);
    // Gives 1 at 48 kHz and 3 at 96 kHz, as the fraction is dropped.
    popSamples = int32_t(1.98f * sampleRate / 48000.0f);
    clicks.prepare(clickDelay + 1);
    toneTick.prepare(sampleRate, 0.2f);
    rateTick.prepare(sampleRate, 0.35f);
    reapplyParameters();
    designFilters();
    surface.prepare(sampleRate);

    // Has to come after reapplyParameters, which sets levelTarget; otherwise the noise would glide
    // in from an old level.
    level = levelTarget;
    texture = 0.25f * level;
    envelope = slowEnvelope = gate = humPhase = 0.0f;
    isOpen = false;
    // Until this has decayed towards 1, the gate needs a louder sound to open: a slowEnvelope of
    // 0.08 at first instead of 0.008.
    caution = 10.0f;
    heldSamples = 0;
    for (float* pair : {hiss, popTones, heldPops}) pair[0] = pair[1] = 0.0f;
    return true;
}

void VinylNoise::designFilters() {
    rumbleFilter.setLowpass(70.0f, 0.7f, 1.0f, sampleRate, true);
    clickFilter.setLowpass(500.0f, 0.7f, 1.0f, sampleRate, true);
    popBody.setPeak(2500.0f, 2.0f, 2.0f, 1.0f, sampleRate, true);
    needleBody.setPeak(2500.0f, decibelsToGain(7.0f), 0.15f, 1.0f, sampleRate, true);
    highShelf.setHighShelf(1500.0f, 1.0f, 0.2f, 1.0f, sampleRate, true);
    lowShelf.setLowShelf(1500.0f, 1.0f, 0.2f, 1.0f, sampleRate, true);
    popToneCoefficient = onePoleCoefficient(2500.0f / sampleRate);
    inputDc.setFrequency(50.0f / sampleRate);
    rumbleDc.setFrequency(20.0f / sampleRate);
    humBuzz.setFrequency(400.0f / sampleRate);
    for (DcBlocker* filter : {&inputDc, &rumbleDc, &humBuzz}) filter->clear();
}

void VinylNoise::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    const float square = value * value;
    switch (index) {
        case NoiseDepth:
        case NoiseDepthOffset: {
            const float depth = getParameter(NoiseDepth) * getParameter(NoiseDepthOffset);
            levelTarget = depth * depth;
            hasChanged = true;
            return;
        }
        case NoiseCrackleVol:
            crackleVolume = 0.05f * square;
            return;
        case NoiseClickVol:
            clickVolume = 2.5f * square;
            return;
        case NoisePopsVol:
            popsVolume = 0.3f * square;
            return;
        case NoiseRumbleVol:
            rumbleVolume = 8.0f * square;
            return;
        case NoiseWhiteNoise:
            hissVolume = 0.015f * square;
            return;
        case NoiseHumVol:
            humVolume = 1.2f * square;
            return;
        case NoiseRelease:
            release = kxParameterTypeRelease::isEndless(value) ? 1.0f : noiseRelease(value, sampleRate);
            return;
        default:
            return;
    }
}

// The new target is the square of the varied depth, but levelTarget goes only half of the way at
// each call, which softens the jumps. With NoiseVary at 0 it settles on the plain square, such as
// 0.25 for a depth of 0.5.
void VinylNoise::varyTone() {
    const float vary = getParameter(NoiseVary);
    const float depth = getParameter(NoiseDepth) * getParameter(NoiseDepthOffset);
    const float varied = std::min((whiteNoise() * 0.3f * vary + 1.0f) * depth, 1.0f);
    levelTarget += (varied * varied - levelTarget) * 0.5f;

    // A NoiseTone of 0.5 gives no tilt. At 1, without variation, the tilt is 0.5: the high shelf
    // is set to 12 dB, the low shelf to 0 dB, and both are handed a gain of -6 dB against the
    // added loudness.
    const float tilt = std::min((whiteNoise() * 0.05f * vary + 1.0f) * getParameter(NoiseTone), 1.0f) - 0.5f;
    const float gain = decibelsToGain(-12.0f * std::fabs(tilt));
    highShelf.setHighShelf(1500.0f, decibelsToGain(24.0f * std::max(tilt, 0.0f)), 0.2f, gain, sampleRate,
                           false);
    lowShelf.setLowShelf(1500.0f, decibelsToGain(24.0f * std::max(-tilt, 0.0f)), 0.2f, gain, sampleRate,
                         false);
}

// The only place where NoiseCrackleRate takes effect, so a change waits for the next tick. A rate
// of 0.7 gives a longest pause of about 0.2 s, a click probability of 0.071, a popGain of 0.58 and
// turnSeconds of 0.45: a higher rate brings more pops, but softer ones.
void VinylNoise::varyRate() {
    const float rate = std::min(
        (whiteNoise() * 0.6f * getParameter(NoiseVary) + 1.0f) * getParameter(NoiseCrackleRate), 1.0f);
    hasCrackles = rate > 0.005f;
    longestPause = RecordSurface::longestPause(rate);
    popDepth = rate < 0.01f ? 0.0f : 0.22f;
    popGain = 1.0f - 0.6f * rate;
    clickProbability = 0.097f * rate + 0.003f;
    turnSeconds = 0.8f - 0.5f * rate;
}

// Opens the noise for a sound, and lets it fade once that is gone.
void VinylNoise::followInput(float left, float right) {
    const float x = inputDc.process(3.0f * std::fabs(left) + std::fabs(right));
    // Rises at once with x and falls slowly; slowEnvelope then smooths the result, so a single
    // peak hardly opens the gate.
    envelope = std::max(x, envelope + (x - envelope) * envelopeCoefficient);
    slowEnvelope += (envelope - slowEnvelope) * envelopeCoefficient;
    caution += (1.0f - caution) * cautionCoefficient;

    const float loudness = std::min(slowEnvelope, 1.0f);
    const float a = 2.0f * getParameter(NoiseEnvFollow) - 1.0f;
    // At a = 1 the gain equals the loudness, at a = -1 it is 1 - loudness, and at 0 it stays 1.
    // The default of 0.7 makes a = 0.4, which leaves a gain of 0.36 in silence and 1 at full
    // loudness.
    followedGain = a > 0.0f ? 1.0f + a * (2.0f - a) * (loudness - 1.0f) : 1.0f + a * (2.0f + a) * loudness;

    // An open gate closes only at half the level that opened it, so a sound near the threshold
    // does not make it flutter.
    isOpen = slowEnvelope > caution * (isOpen ? 0.004f : 0.008f);
    if (isOpen) {
        gate = 1.0f;
        if (texture < 0.2f * level) texture = 0.4f * level;
    } else {
        gate *= release;
    }
    openLevel = level * gate;
}

inline void VinylNoise::addClicks(float random, float noise[2]) {
    const float click = clickFilter.process((0.25f * surface.deepDrift() + whiteNoise()) * texture);
    // Pushed for each sample, even when no click sounds, so that the delayed copy is there when
    // one does.
    clicks.push(click);
    if (!hasCrackles || random >= clickProbability) return;
    // random is below clickProbability here, so their quotient stays under 1 and the strength
    // under 40 * crackleVolume, however frequent the clicks are.
    const float strength = crackleVolume * random * 40.0f / clickProbability;
    const float earlier = *clicks.at(clickDelay);
    noise[0] = (earlier + click) * strength;
    noise[1] = (earlier - click) * strength;
}

inline void VinylNoise::addPops(float random, float noise[2]) {
    float pops[2] = {};
    // One random number sets the pause, tone, body and strength of a pop. At 1 the body peaks at
    // 3500 Hz and the tone reaches 2500 Hz; near 0 they are at 500 Hz and, with popDepth at 0.22,
    // 1950 Hz.
    if (hasCrackles && surface.popIsDue(random, longestPause)) {
        popToneCoefficient = onePoleCoefficient(((random - 1.0f) * popDepth + 1.0f) * 2500.0f / sampleRate);
        popBody.setPeak(3000.0f * random + 500.0f, 2.0f, 2.0f, 1.0f, sampleRate, true);
        texture += (0.4f * openLevel * random - texture) * 0.33f;
        const float strength = random * random * openLevel * (clickVolume * popGain);
        for (float& pop : heldPops) {
            const float x = whiteNoiseUnipolar();
            pop = x * x * strength;
        }
        // With popSamples at 1, only a strength of 1 or more holds the pop for further samples.
        heldSamples = int32_t(strength * strength * float(popSamples));
        std::copy_n(heldPops, 2, pops);
    } else if (heldSamples > 0) {
        --heldSamples;
        std::copy_n(heldPops, 2, pops);
    }
    // Runs without a pop as well, so that the resonance of the last one can ring out. A fresh
    // random factor per sample then roughens it.
    popBody.processStereo(pops[0], pops[1], pops[0], pops[1]);
    const float roughness = whiteNoiseUnipolar();
    for (int i = 0; i < 2; ++i) noise[i] += pops[i] * roughness + surface.brightDrift();
    needleBody.processStereo(noise[0], noise[1], noise[0], noise[1]);
    for (int i = 0; i < 2; ++i) noise[i] = popTones[i] += (noise[i] - popTones[i]) * popToneCoefficient;
}

inline float VinylNoise::makeRumble() {
    const float x = (0.25f * surface.deepDrift() + whiteNoise()) * texture;
    return rumbleDc.process(rumbleFilter.process(x) * rumbleVolume);
}

inline float VinylNoise::makeHum() {
    // Runs from -1 at phase 0 to 1 at phase 0.5 and back.
    const float triangle = 1.0f - 4.0f * std::fabs(humPhase - 0.5f);
    humPhase += 60.0f / sampleRate;
    if (humPhase > 1.0f) humPhase -= 1.0f;
    return (0.6f * texture + 0.4f) * openLevel * humVolume * humBuzz.process(triangle);
}

// The surface moves first, because the rumble, clicks and pops all read its drift for this sample.
// A hit also uses up the random number, so clicks and pops get a new one.
void VinylNoise::makeNoise(float noise[2]) {
    float random = whiteNoiseUnipolar();
    if (hasCrackles) random = surface.crackle(random, popsVolume * openLevel, turnSeconds);
    surface.driftBack();

    const float rumble = makeRumble();
    float clicked[2] = {};
    addClicks(random, clicked);
    for (int i = 0; i < 2; ++i) {
        const float x = clicked[i] + whiteNoise() * openLevel * texture * hissVolume;
        noise[i] = hiss[i] += (x - hiss[i]) * hissCoefficient;
    }
    addPops(random, noise);
    // Rumble and hum join after the hiss and needle filters, so only the shelves shape them. They
    // are equal on both sides and thus stay in the middle at any stereo width.
    const float below = rumble + makeHum();
    lowShelf.processStereoSmoothed(noise[0] + below, noise[1] + below, noise[0], noise[1]);
    highShelf.processStereoSmoothed(noise[0], noise[1], noise[0], noise[1]);
}

void VinylNoise::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    surface.hurryPops(hasCrackles && hasChanged, longestPause);
    // The change is kept until there are crackles, since varyRate may switch them on only later;
    // the pop then comes at the start of the following block.
    if (hasCrackles) hasChanged = false;
    texture = std::min(texture, 0.4f * level);

    const float width = getParameter(NoiseStereo);
    for (int32_t i = offset; i < offset + frames; ++i) {
        if (toneTick.next()) varyTone();
        if (rateTick.next()) varyRate();
        level += (levelTarget - level) * levelCoefficient;
        const float left = in[0][i], right = in[1][i];
        followInput(left, right);
        float noise[2];
        makeNoise(noise);
        // At a width of 1 each output gets twice its own noise channel, at 0 both get the sum of
        // the two.
        const float middle = noise[0] + noise[1], side = (noise[0] - noise[1]) * width;
        out[0][i] = left + (middle + side) * followedGain;
        out[1][i] = right + (middle - side) * followedGain;
    }
}

}  // namespace Zel::H3M
