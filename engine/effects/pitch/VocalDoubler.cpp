/*
 * Mixes a stereo lead with one to eight detuned, delayed copies of its mono sum. Each sample of
 * the sum goes to a period detector and into a ring that all voices share; they read the ring at
 * their own drifting speeds and use the detected period to choose where to jump. Parameters set
 * ranges and targets, which the voices pick up once a block and the gains approach from sample to
 * sample. The sample rate must be known before the parameters are applied, since the delay is held
 * in samples.
 */
#include "engine/effects/pitch/VocalDoubler.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
// Percent of a semitone, in both directions.
class kxParameterTypeDeviation final : public kxParameterTypeFloat {
public:
    constexpr kxParameterTypeDeviation() : kxParameterTypeFloat(0, 250, "+/- %.0f%%") {}
    // The shown text begins with a sign that is no part of the number, so it is cut off first:
    // "+/- 50%" is passed on as " 50%".
    float parseText(std::string_view text, float current) const override {
        return kxParameterTypeFloat::parseText(text.substr(text.starts_with("+/-") ? 3 : 0), current);
    }
};

const kxParameterTypeString countType{"1|2|4|6|8"};
const kxParameterTypeDeviation pitchType;
const kxParameterTypeSquared delayType{0, 800, "%.0f ms"};

constexpr struct {
    int32_t voices;
    float level;
} counts[] = {{1, 1.0f}, {2, 0.9f}, {4, 0.7f}, {6, 0.6f}, {8, 0.5f}};
}  // namespace

const kxParameterInfo VocalDoubler::parameters[] = {
    {VoiceNum, "VoiceNum", 0, 0.5f, "Voices", &countType},
    {Pitch, "Pitch", 0, 0.15f, "Pitch Vari", &pitchType},
    {PitchSpeed, "PitchSpeed", 0, 0.75f, "Pitch Vari Speed", &SharedTypes::percent},
    {Delay, "Delay", 0, 0.28f, "Timing Vari", &delayType},
    {Spread, "Spread", 0, 0.7f, "Stereo Spread", &SharedTypes::percent},
    {LeadVol, "LeadVol", 0, 0.7071f, "Lead Vol", &SharedTypes::levelTo6dB},
    {DoubVol, "DoubVol", 0, 0.7071f, "Doubler Vol", &SharedTypes::levelTo6dB},
};

VocalDoubler::VocalDoubler(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool VocalDoubler::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    tailLength = int32_t(0.04f * sampleRate);
    ring.prepare(int32_t(sampleRate) + 1);
    detector.reset(sampleRate, 665.0f);
    reapplyParameters();
    rest(0);
    const int32_t count = counts[countType.toStep(getParameter(VoiceNum))].voices;
    // Voices 0, 3, 4 and 7 are sharp and the others flat, so that each pair has one of both. This
    // comes after the parameters, since reset() takes over the gains that layoutVoices() has set.
    for (int32_t i = 0; i < int32_t(std::size(voices)); ++i)
        voices[i].reset(i % 4 == 0 || i % 4 == 3, sampleRate, i < count);
    return true;
}

void VocalDoubler::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case VoiceNum: {
            const int32_t count = counts[countType.toStep(value)].voices;
            for (int32_t i = 0; i < int32_t(std::size(voices)); ++i) voices[i].setWanted(i < count);
            layoutVoices();
            break;
        }
        case Pitch: {
            // 100 percent is a semitone, a twelfth of an octave: the ratio - 1 is then 0.0595
            // upwards and -0.0561 downwards.
            const float octaves = pitchType.toPlain(value) / 1200.0f;
            variation.sharpest = std::exp2(octaves) - 1.0f;
            variation.flattest = std::exp2(-octaves) - 1.0f;
            break;
        }
        case PitchSpeed:
            // The slower the wander, the wider its aim: at 0 the width is 2 and the share 0.1, at
            // 1 both are 1.
            variation.wanderWidth = 2.0f - value;
            variation.wanderSpeed = 0.1f + 0.9f * value;
            break;
        case Delay:
            variation.longestDelay = delayType.toPlain(value) * 0.001f * sampleRate;
            break;
        case Spread:
            layoutVoices();
            break;
        case LeadVol:
            leadLevel.set(2.0f * value * value);
            break;
        case DoubVol:
            doublerLevel.set(2.0f * value * value);
            break;
        default:
            break;
    }
}

// A single double is panned opposite the lead. More come in pairs, the first of which are the furthest apart.
void VocalDoubler::layoutVoices() {
    // Only voices below the count get new gains; the others keep theirs while they fade out.
    const auto [count, level] = counts[countType.toStep(getParameter(VoiceNum))];
    const float rest = 1.0f - getParameter(Spread);
    const float spread = 1.0f - rest * rest;
    const float gain = level * (0.25f * spread + 0.5f);
    leadRightTarget = count == 1 ? 1.0f - spread : 1.0f;
    if (count == 1) voices[0].setGains(gain * (1.0f - spread), gain);
    for (int32_t pair = 0; pair < count / 2; ++pair) {
        // Eight voices make four pairs at 0, 3/16, 6/16 and 9/16, by whole-number division. At a
        // spread of 0.4 the far side of the first pair is silent, as 1 - 16 * 0.064 is below 0,
        // while the last keeps 1 - 7 * 0.064 = 0.55 of its gain.
        const auto distance = float(pair * (15 / (count / 2))) / 16.0f;
        const float farGain =
            gain * std::max(0.0f, 1.0f - (1.0f - distance) * 16.0f * spread * spread * spread);
        voices[2 * pair].setGains(farGain, gain);
        voices[2 * pair + 1].setGains(gain, farGain);
    }
}

void VocalDoubler::rest(int32_t) {
    snapSmoothers(leadLevel, doublerLevel);
    leadRight = leadRightTarget;
}

void VocalDoubler::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginSmoothers(smoothingCoefficient, leadLevel, doublerLevel);
    VocalDoublerVoice* sounding[std::size(voices)];
    int32_t count = 0;
    for (VocalDoublerVoice& voice : voices) {
        if (!voice.isSounding()) continue;
        voice.update(frames, variation);
        sounding[count++] = &voice;
    }
    for (int32_t i = offset; i < offset + frames; ++i) {
        const float inputLeft = in[0][i], inputRight = in[1][i];
        const float mono = 0.5f * (inputLeft + inputRight);
        detector.process(mono);
        ring.push(mono);
        float left = 0.0f, right = 0.0f;
        for (int32_t voice = 0; voice < count; ++voice) sounding[voice]->render(ring, detector, left, right);

        leadRight += (leadRightTarget - leadRight) * 0.1f;
        const float lead = leadLevel.next(), doubles = doublerLevel.next();
        out[0][i] = lead * inputLeft + doubles * left;
        out[1][i] = lead * leadRight * inputRight + doubles * right;
    }
    keepTail(out, frames, *flags, offset);
}

}  // namespace Zel::H3M
