#include "engine/effects/distortion/AmpSimulator.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeFloat driveType{0, 11, "%.1f"};
const kxParameterTypeExp midFrequencyType{250, 4000, "Hz"};
const kxParameterTypeString cabinetType{
    "D.I.|Brit|1x8\"|1x12\"|2x10\"|2x12\"|4x10\"|4x12\"|1x15\" Bass|4x10\" Bass|Radio"};
const kxParameterTypeString modeType{"Mono|Stereo"};

// Tuning of a two-pole filter that stays accurate up to high frequencies. f is in cycles per sample.
float svfCoefficient(float f, float damping) {
    const float c = 1.0f - std::cos(2.0f * std::numbers::pi_v<float> * std::min(f, 0.49f));
    const float b = 0.5f * damping * c;
    return std::sqrt(b * b + 2.0f * c) - b;
}

Float4 clampTo(Float4 x, float limit) {
    const Float4 high = broadcast(limit), low = -high;
    x = x < high ? x : high;
    return x > low ? x : low;
}
Float4 clipCubic(Float4 x) {
    x = clampTo(x, 2.0f);
    return x - 0.083333f * x * x * x;
}
}  // namespace

const kxParameterInfo AmpSimulator::parameters[] = {
    {Drive, "Drive", 0, 0.0f, "Drive", &driveType},
    {SoftClip, "SoftClip", 0, 0.0f, "Soft Clip", &SharedTypes::percent},
    {TopBoost, "TopBoost", 0, 0.0f, "Top Boost", &SharedTypes::percent},
    {Bias, "Bias", 0, 0.0f, "Bias", &SharedTypes::percent, "Adjust dc bias for asymmetric clipping"},
    {Bass, "Bass", 0, 0.5f, "Bass", &SharedTypes::toneGain},
    {Mid, "Mid", 0, 0.5f, "Mid", &SharedTypes::toneGain},
    {MidFreq, "MidFreq", 0, 0.5f, "Mid Freq", &midFrequencyType},
    {Treble, "Treble", 0, 0.5f, "Treble", &SharedTypes::toneGain},
    {Output, "Output", 0, 0.5f, "Output", &SharedTypes::toneGain},
    {CabModel, "CabModel", 0, 0.1f, "Cab Model", &cabinetType},
    {Stereo, "Stereo", 0, 1.0f, "Mode", &modeType},
    {LowF, "LowF", 0, 0.25f, "Low Freq", &SharedTypes::percent},
    {LowQ, "LowQ", 0, 0.5f, "Low Q", &SharedTypes::percent},
    {MidF, "MidF", 0, 0.5f, "Mid Freq", &SharedTypes::percent},
    {MidQ, "MidQ", 0, 0.5f, "Mid Q", &SharedTypes::percent},
    {MidG, "MidG", 0, 0.5f, "Mid Gain", &SharedTypes::toneGain},
    {MidShelf, "MidShelf", 0, 0.5f, "Mid Shelf", &SharedTypes::toneGain},
    {Comb1, "Comb1", 0, 1.0f, "Comb 1", &SharedTypes::percent},
    {Comb2, "Comb2", 0, 1.0f, "Comb 2", &SharedTypes::percent},
    {CombMix, "CombMix", 0, 0.5f, "Comb Mix", &SharedTypes::toneGain},
    {HighF, "HighF", 0, 0.5f, "High Freq", &SharedTypes::percent},
    {HighQ, "HighQ", 0, 0.5f, "High Q", &SharedTypes::percent},
    {Trim, "Trim", 0, 0.5f, "Trim", &SharedTypes::toneGain},
};

// clang-format off
const float AmpSimulator::cabinets[][parameterCount - publicCount] = {  // LowF to Trim
    {0, 0.5f, 1, 0, 0.477f, 0.758f, 1, 1, 0.5f, 0.697f, 0.636f, 0.386f},  // D.I.
    {0.152f, 0.47f, 0.455f, 0.106f, 0.492f, 0.515f, 0.303f, 0.886f, 0.621f, 0.394f, 0.4f, 0.5f},  // Brit
    {0.235f, 0.886f, 0.318f, 0.409f, 0, 0.477f, 0.735f, 0.705f, 0.697f, 0.477f, 0.697f, 0.55f},  // 1x8"
    {0.212f, 0.818f, 0.477f, 0.348f, 0.076f, 0.53f, 0.614f, 0.258f, 0.333f, 0.402f, 0.652f, 0.5f},  // 1x12"
    {0.242f, 0.886f, 0.591f, 0.894f, 0.439f, 0.5f, 0.848f, 0.818f, 0.833f, 0.5f, 0.303f, 0.5f},  // 2x10"
    {0.205f, 0.689f, 0.455f, 0, 0.379f, 0.561f, 0.697f, 0.598f, 0.697f, 0.5f, 0.303f, 0.5f},  // 2x12"
    {0.167f, 0.886f, 0.227f, 0.545f, 0.515f, 0.47f, 0.629f, 0.826f, 0.379f, 0.5f, 0.879f, 0.5f},  // 4x10"
    {0.333f, 0.886f, 0.477f, 0.455f, 0.371f, 0.515f, 0.735f, 0.75f, 0.735f, 0.402f, 0.78f, 0.5f},  // 4x12"
    {0.212f, 0.6f, 0.045f, 0.523f, 0.53f, 0.386f, 0.659f, 0.326f, 0.53f, 0.417f, 0.182f, 1},  // 1x15" Bass
    {0.288f, 0.386f, 0.045f, 0.523f, 0.53f, 0.386f, 0.644f, 0.242f, 0.545f, 0, 0, 1},  // 4x10" Bass
    {0.947f, 0.545f, 0.318f, 0.409f, 0.485f, 0.477f, 0.682f, 0.652f, 0.402f, 0.5f, 0.553f, 0.5f},  // Radio
};
// clang-format on

AmpSimulator::AmpSimulator(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, publicCount, parameterCount);
}

bool AmpSimulator::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    dcCoefficient = onePoleCoefficient(60.0f / sampleRate);
    brightCoefficient = onePoleCoefficient(5500.0f / sampleRate);
    for (Cabinet& each : speakers)
        for (DelayRing& comb : each.combs) comb.prepare(int32_t(0.01f * sampleRate) + 2);
    reapplyParameters();
    speakers[speaker].start(wantedCabinet);
    rest(0);
    bias.startFrom(0.1f);
    state = State();
    return true;
}

void AmpSimulator::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    const float square = value * value;
    switch (index) {
        case Drive:
        case SoftClip:
            updateDrive();
            break;
        case TopBoost:
            topBoost.set(8.0f * square);
            break;
        case Bias:
            bias.set(0.9f * value + 0.1f);
            break;
        case Bass: {  // below the middle a low cut that rises, above it a boost
            const float below = 0.5f - value;
            bassGain.set(below < 0.0f ? 4.0f * square - 1.0f : -1.0f);
            bassCoefficient.set(
                onePoleCoefficient((below < 0.0f ? 150.0f : 1000.0f * below * below + 20.0f) / sampleRate));
            break;
        }
        case Mid:
            midGain.set(4.0f * square - 1.0f);
            break;
        case MidFreq:
            midCoefficient = svfCoefficient(cyclesPerSample(midFrequencyType.toPlain(value), 4000.0f), 1.0f);
            break;
        case Treble:
            trebleCoefficient = svfCoefficient(cyclesPerSample(5000.0f * square + 2000.0f, 7000.0f), 1.0f);
            break;
        case Output:
            outputGain.set(std::exp((value - 0.5f) * 2.7726f) * 0.087f);
            break;
        case CabModel: {
            const float* cabinet = cabinets[cabinetType.toStep(value)];
            for (int32_t detail = LowF; detail < parameterCount; ++detail)
                setParameter(detail, cabinet[detail - LowF]);
            break;
        }
        case Stereo:
            width.set(modeType.toStep(value) != 0 ? 1.0f : 0.0f);
            break;
        default:
            setCabinetDetail(index, value);
            return;
    }
    isSmoothing = true;
}

void AmpSimulator::setCabinetDetail(int32_t index, float value) {
    const float square = value * value;
    switch (index) {
        case LowF:
            wantedCabinet.lowCoefficient = onePoleCoefficient((1000.0f * square + 20.0f) / sampleRate);
            break;
        case LowQ:
            wantedCabinet.lowDamping = 2.0f - 1.8f * value;
            break;
        case MidF:
            wantedCabinet.midCoefficient =
                onePoleCoefficient(cyclesPerSample(6000.0f * square + 100.0f, 6100.0f));
            break;
        case MidQ:
            wantedCabinet.midDamping = 2.0f - 1.8f * value;
            break;
        case MidG:
            wantedCabinet.bandGain = 8.0f * square - 2.0f;
            break;
        case MidShelf:
            wantedCabinet.shelfGain = 8.0f * square - 2.0f;
            break;
        case Comb1:
        case Comb2:
            updateCombTaps();
            break;
        case CombMix:
            wantedCabinet.combGain = value - 0.5f;
            break;
        case HighF:
        case HighQ: {
            const float high = getParameter(HighF);
            wantedCabinet.highDamping = 1.0f - 0.8f * getParameter(HighQ);
            wantedCabinet.highCoefficient =
                svfCoefficient((18000.0f * high * high + 2000.0f) / sampleRate, wantedCabinet.highDamping);
            break;
        }
        case Trim:
            wantedCabinet.trim = value;
            break;
    }
}

// Soft clipping moves the drive from the power stage, which clips late and hard, into the preamp.
void AmpSimulator::updateDrive() {
    const float amount = getParameter(Drive), soft = getParameter(SoftClip);
    const float early = (2.0f * soft - soft * soft) * amount;
    const float late = (1.0f - 0.5f * soft) * amount;
    drive.set(16.0f * early * early + 0.25f);
    stageCutoff.set(onePoleCoefficient(((1.0f - early) * (1.0f - early) * 18000.0f + 4000.0f) / sampleRate));
    powerGain.set(8.0f * late * late + 0.5f);
    powerCube.set(0.083333f * late);
    openLimit = late > 0.01f ? 2.0f : 10000.0f;
}

void AmpSimulator::updateCombTaps() {
    const auto samples = [](float x) { return x > 1.5f ? int32_t(x + 0.5f) : 1; };
    const float nearer = 1.0f - getParameter(Comb1);
    const float x = sampleRate * 0.01f * nearer * nearer;
    wantedCabinet.combTaps[0] = samples(x);
    wantedCabinet.combTaps[1] = samples(x - x * getParameter(Comb2));
}

void AmpSimulator::updatePowerStage() {
    const float gain = drive.get();
    powerDrive = powerGain.get() * (gain > 4.0f ? 1.0f : 16.0f / (gain * gain));
    // Past the top of its curve the stage would blow up.
    powerLimit = std::max(2.0f, std::min(openLimit, 1.0f / std::sqrt(3.0f * powerCube.get())));
}

inline Float4 AmpSimulator::preamp(State& s, Float4 x) {
    const float driveNow = drive.get(), cutoff = stageCutoff.get();
    const float biasNow = bias.approach(0.1f * smoothingCoefficient);
    const Float4 first =
        clipCubic(2.0f * driveNow * x + s.firstDc - biasNow * (2.0f + s.firstDc)) - s.firstDc;
    s.firstDc += dcCoefficient * first;
    s.firstLow += cutoff * (first - s.firstLow);

    s.bright.process(s.firstLow, brightCoefficient, 1.0f);
    const Float4 boosted = s.firstLow + topBoost.get() * s.bright.band;
    const Float4 second = clipCubic(driveNow * boosted - 0.5f) - s.secondDc;
    s.secondDc += dcCoefficient * second;
    return s.secondLow += cutoff * (second - s.secondLow);
}

inline Float4 AmpSimulator::powerAmp(State& s, Float4 x) const {
    const Float4 u = clampTo(powerDrive * x, powerLimit);
    const Float4 y = u - powerCube.get() * u * u * u;
    s.powerDc += dcCoefficient * (y - s.powerDc);
    return y - s.powerDc + 1e-8f;
}

inline Float4 AmpSimulator::toneStack(State& s, Float4 x) const {
    s.bass += bassCoefficient.get() * (x - s.bass);
    s.mid.process(x, midCoefficient, 1.0f);
    s.treble.process(x + bassGain.get() * s.bass + midGain.get() * s.mid.band, trebleCoefficient, 1.0f);
    return s.treble.low;
}

void AmpSimulator::Cabinet::start(const CabinetSettings& newSettings) {
    settings = newSettings;
    mid = high = low = {};
    lastCone = Float4{};
    for (DelayRing& comb : combs) comb.clear();
}

inline Float4 AmpSimulator::Cabinet::process(Float4 x) {
    const Float4 highs = mid.process(x, settings.midCoefficient, settings.midDamping);
    Float4 echoes{};
    for (int channel = 0; channel < 2; ++channel) {
        combs[channel].push(highs[channel]);
        echoes[channel] = *combs[channel].at(settings.combTaps[0]) + *combs[channel].at(settings.combTaps[1]);
    }
    const Float4 cone =
        x + settings.bandGain * mid.band + settings.shelfGain * highs + settings.combGain * echoes;
    high.process(cone + lastCone, settings.highCoefficient, settings.highDamping);
    lastCone = cone;
    return settings.trim * low.process(high.low, settings.lowCoefficient, settings.lowDamping);
}

inline Float4 AmpSimulator::cabinet(Float4 x) {
    const Float4 y = speakers[speaker].process(x);
    if (oldShare == 0.0f) return y;
    oldShare = std::max(oldShare - 100.0f * inverseSampleRate, 0.0f);  // 10 ms
    return y + oldShare * (speakers[1 - speaker].process(x) - y);
}

void AmpSimulator::rest(int32_t) {
    snapSmoothers(width, drive, topBoost, stageCutoff, powerGain, powerCube, outputGain, bassGain,
                  bassCoefficient, midGain);
    updatePowerStage();
    if (bias.get() != bias.getTarget()) {
        bias.snap();
        const auto settling = int32_t(0.03f * sampleRate);  // samples until the DC blockers have followed
        for (int32_t i = 0; i < settling; ++i) preamp(state, Float4{});
    }
    isSmoothing = false;
    if (speakers[speaker].settings != wantedCabinet) speakers[speaker].start(wantedCabinet);
    oldShare = 0.0f;
}

void AmpSimulator::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (speakers[speaker].settings != wantedCabinet && oldShare == 0.0f) {
        speaker = 1 - speaker;
        speakers[speaker].start(wantedCabinet);
        oldShare = 1.0f;
    }
    if (isSmoothing) {
        isSmoothing = beginChanges(smoothingCoefficient, width, drive, topBoost, stageCutoff, powerGain,
                                   powerCube, outputGain, bassGain, bassCoefficient, midGain);
        updatePowerStage();
    }
    State s = state;
    for (int32_t i = offset; i < offset + frames; ++i) {
        if (isSmoothing) {
            for (BlockSmoother* smoother : {&width, &drive, &topBoost, &stageCutoff, &powerGain, &powerCube,
                                            &outputGain, &bassGain, &bassCoefficient, &midGain})
                smoother->next();
            updatePowerStage();
        }
        const float left = in[0][i], stereo = width.get();
        const Float4 x = {left, stereo * in[1][i] + (1.0f - stereo) * left};
        const Float4 y = outputGain.get() * cabinet(toneStack(s, powerAmp(s, preamp(s, x))));
        out[0][i] = y[0];
        out[1][i] = y[1];
    }
    state = s;
}

}  // namespace Zel::H3M
