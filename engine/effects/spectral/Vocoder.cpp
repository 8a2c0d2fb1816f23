/*
 * Splits voice and carrier into lows and highs and treats them on separate paths. The lows of both
 * go at a reduced rate through either the filter bank or the linear prediction frames, and the
 * result is held until the next step. The highs of the carrier are scaled at the full rate by an
 * envelope of the voice's highs. Both outputs get the same sum of these and the direct sounds.
 * Parameters that shape the bank only mark the layout as changed; the next render or rest rebuilds
 * it.
 */
#include "engine/effects/spectral/Vocoder.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/blocks/smoothing/EnvelopeSpeed.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeString sideType{"Left|Right"};
const kxParameterTypeString modeType{"Digital|Analog"};
const kxParameterTypeInt countType{4, VocoderBands::maxCount};
const kxParameterTypeExp lowType{50, 800, "Hz", "%.0f"};
const kxParameterTypeExp highType{2, 8, "kHz", "%.1f"};
const kxParameterTypeFloat formantType{-12, 12, "%+.2f"};
}  // namespace

const kxParameterInfo Vocoder::parameters[] = {
    {Modulator, "Modulator", 0, 0.0f, "Modulator", &sideType},
    {Mode, "Mode", 0, 1.0f, "Mode", &modeType},
    {Bands, "Bands", 0, 0.5f, "Bands", &countType},
    {LowBand, "LowBand", 0, 0.25f, "Low Band", &lowType},
    {HighBand, "HighBand", 0, 0.793f, "High Band", &highType},
    {LogLin, "LogLin", 0, 0.0f, "Log / Lin", &SharedTypes::percent},
    {Resonance, "Resonance", 0, 0.5f, "Resonance", &SharedTypes::percent},
    {Attack, "Attack", 0, 0.2f, "Attack", &SharedTypes::percent},
    {Release, "Release", 0, 0.2f, "Release", &SharedTypes::percent},
    {Formant, "Formant", 0, 0.5f, "Formant Shift", &formantType},
    {ModMix, "ModMix", 0, 0.0f, "Modulator Mix", &SharedTypes::levelTo12dB},
    {ModHigh, "ModHigh", 0, 0.0f, "Modulator Hi", &SharedTypes::levelTo12dB},
    {VocMix, "VocMix", 0, 0.5f, "Vocoder Mix", &SharedTypes::levelTo12dB},
    {VocHigh, "VocHigh", 0, 0.5f, "Vocoder Hi", &SharedTypes::levelTo12dB},
    {CarMix, "CarMix", 0, 0.0f, "Carrier Mix", &SharedTypes::levelTo12dB},
};

Vocoder::Vocoder(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool Vocoder::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    // At 48 kHz this gives 2, so the lows run at 24 kHz. It has to be known before the parameters
    // are applied, because setParameter turns Hz into radians per reduced sample with it.
    decimation = countdown = std::max(int32_t(sampleRate / 22000.0f), 1);
    bands.clear();
    digital.clear();
    split.prepare(sampleRate);
    reapplyParameters();
    for (AllpassCrossover* crossover : {&carrierSplit, &outputSplit}) crossover->reset();
    voiceSplit.reset();
    voiceSplit.setFrequency(std::min(11500.0f / sampleRate, 0.999f));
    lows = rumble = highEnvelope = 0.0f;
    // The seam is applied once per vocoded sample, so it counts at the reduced rate.
    seam.prepare(sampleRate / float(decimation));
    rest(0);
    return true;
}

void Vocoder::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    const float radiansPerHz = 2.0f * std::numbers::pi_v<float> * float(decimation) / sampleRate;
    switch (index) {
        case Modulator:
            voiceSide.set(value >= 0.5f ? 1.0f : 0.0f);
            return;
        case Mode:
            setMode(value < 0.5f);
            return;
        case Bands:
            seam.change(layout.count, countType.toStep(value));
            break;
        case LowBand:
            layout.lowest = lowType.toPlain(value) * radiansPerHz;
            break;
        case HighBand:
            layout.highest = highType.toPlain(value) * 1000.0f * radiansPerHz;
            split.set((7000.0f * value + 11000.0f) / sampleRate);
            break;
        case LogLin:
            layout.linearity = value * value;
            break;
        case Resonance:
            // Runs from 0.45 without resonance over 0.15 in the middle to 0.05 at the top, so the
            // damping never reaches zero, by which arrange may divide.
            layout.damping = 0.4f * (1.0f - value) * (1.0f - value) + 0.05f;
            break;
        case Attack:
            layout.attack = envelopeSpeed(9.0f - 6.0f * value, sampleRate);
            break;
        case Release:  // at the top the sounds stay
            layout.release = value < 0.99f ? envelopeSpeed(6.0f - 6.0f * value, sampleRate) : 0.0f;
            break;
        case Formant:
            // An octave up gives 0.5: each carrier band then follows the voice an octave below it.
            // The digital mode uses the same number as the factor by which it stretches the voice.
            layout.voiceRatio = std::exp2(-formantType.toPlain(value) / 12.0f);
            break;
        case ModMix:
            // The middle position gives a gain of 1, the top one of 4, which is 12 dB.
            voiceMix.set(4.0f * value * value);
            return;
        case ModHigh:
            voiceHighs.set(40.0f * value * value);
            return;
        case VocMix:
            vocodedMix.set(1.2f * value * value);
            return;
        case VocHigh:
            vocodedHighs.set(500.0f * value * value);
            return;
        case CarMix:
            carrierMix.set(4.0f * value * value);
            return;
        default:
            return;
    }
    // Only the cases that break get here. Rebuilding later means that several changes between two
    // blocks cost one rebuild.
    layoutChanged = true;
}

void Vocoder::setMode(bool newIsDigital) {
    // Comes before the early return, since the coefficient depends on the sample rate and must be
    // renewed even if the mode stays.
    rumbleCoefficient.set(onePoleCoefficient((newIsDigital ? 9000.0f : 300.0f) / sampleRate));
    if (newIsDigital == isDigital) return;
    isDigital = newIsDigital;
    seam.cut();
    rumbleCoefficient.snap();  // on its way it would let the lows through to the new mode
    // The vocoder that takes over has stood still since it was last in use, and what it holds is
    // old sound.
    if (isDigital) {
        digital.clear();
    } else {
        bands.clear();
        // Clearing leaves the bank with no bands at all, so it would stay silent until it is
        // arranged again.
        layoutChanged = true;
    }
}

void Vocoder::updateBands() {
    layoutChanged = false;
    bands.arrange(layout);
    const float width = 1.0f - getParameter(Resonance);
    // Evens out the loudness over the number of bands and their resonance. With both parameters at
    // 0.5 the bracket comes to 1, so 14 bands get a gain of 2.
    bandGain = ((getParameter(Bands) + 0.5f) * width * width + 0.75f) * 28.0f / float(layout.count);
}

float Vocoder::vocodeLows(float voice, float carrier, float level) {
    // The frames take the level into their filter gain, so a change is heard from the next frame
    // on. The bank is scaled at each step.
    return isDigital ? digital.process(voice, carrier, level, layout.voiceRatio)
                     : bands.process(voice, carrier) * level * bandGain;
}

void Vocoder::rest(int32_t) {
    if (layoutChanged) updateBands();
    split.snap();
    // In render the crossovers are retuned only when the split reports a move, so after a snap
    // they must be given the frequency here.
    for (AllpassCrossover* crossover : {&carrierSplit, &outputSplit}) crossover->setFrequency(split.get());
    snapSmoothers(rumbleCoefficient, voiceSide, voiceMix, voiceHighs, vocodedMix, vocodedHighs, carrierMix);
}

void Vocoder::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (layoutChanged) updateBands();
    beginSmoothers(smoothingCoefficient, rumbleCoefficient, voiceSide, voiceMix, voiceHighs, vocodedMix,
                   vocodedHighs, carrierMix);
    // The coefficients are meant for one step per vocoded sample, but the highs are followed at
    // each sample. Dividing keeps the times about equal: 0.005 twice is close to 0.01 once.
    const float attack = layout.attack / float(decimation), release = layout.release / float(decimation);
    for (int32_t i = offset; i < offset + frames; ++i) {
        const float swapped = voiceSide.next(), straight = 1.0f - swapped;
        const float voice = straight * in[0][i] + swapped * in[1][i];
        const float carrier = straight * in[1][i] + swapped * in[0][i];
        if (split.next())
            for (AllpassCrossover* crossover : {&carrierSplit, &outputSplit})
                crossover->setFrequency(split.get());
        rumble += (voice - rumble) * rumbleCoefficient.next();
        const auto voiceBands = voiceSplit.split(double(voice - rumble));
        const auto carrierBands = carrierSplit.split(double(carrier));
        // Taken at each sample, though used only when the lows are due, so that it glides as fast
        // as the other smoothers.
        const float level = vocodedMix.next();
        // The countdown lives on from block to block, so the length of a block doesn't disturb the
        // rhythm of the lows.
        if (--countdown == 0) {
            countdown = decimation;
            lows = seam.apply(vocodeLows(float(voiceBands.low), float(carrierBands.low), level));
        }

        const auto highs = float(voiceBands.high);
        const float loudness = std::fabs(highs);
        highEnvelope += (loudness - highEnvelope) * (loudness > highEnvelope ? attack : release);
        // The held lows form a staircase, whose edges the low band of the output split rounds off.
        // It shares its frequency with the carrier's split, so the lows end where the carrier's
        // highs begin. The direct voice still has its rumble.
        out[0][i] = out[1][i] =
            highs * voiceHighs.next() + voice * voiceMix.next() + float(outputSplit.lowBand(double(lows))) +
            float(carrierBands.high) * highEnvelope * vocodedHighs.next() + carrier * carrierMix.next();
    }
}

}  // namespace Zel::H3M
