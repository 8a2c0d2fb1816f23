#include "engine/effects/spectral/Spectral.h"

#include <cmath>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeFloat levelType{-100, 0, "%.1f", "dB"};
const kxParameterTypeFloat gainType{-24, 24, "%.1f", "dB"};

constexpr int32_t latency = SpectralOverlapFFT::frameSize;

float levelToPower(float level) {
    return level < 0.01f ? 0.0f : std::exp(23.0f * (level - 1.0f));
}
}  // namespace

const kxParameterInfo Spectral::parameters[] = {
    {MinFreq, "MinFreq", 0, 0.0f, "Min Freq", &SharedTypes::frequency},
    {MaxFreq, "MaxFreq", 0, 1.0f, "Max Freq", &SharedTypes::frequency},
    {MinLev, "MinLev", 0, 0.0f, "Min Level", &levelType},
    {MaxLev, "MaxLev", 0, 1.0f, "Max Level", &levelType},
    {Attack, "Attack", 0, 0.0f, "Attack", &SharedTypes::longTime},
    {Release, "Release", 0, 0.0f, "Release", &SharedTypes::longTime},
    {Dissolve, "Dissolve", 0, 0.0f, "Dissolve", &SharedTypes::percent},
    {Sync, "Sync", 0, 0.0f, "Sync", &SharedTypes::onOff},
    {Rate, "Rate", 0, 0.0f, "Rate", &SharedTypes::longTime},
    {Stereo, "Stereo", 0, 0.0f, "Stereo Delink", &SharedTypes::percent},
    {StereoLP, "StereoLP", 0, 0.0f, "Stereo Delink LP", &SharedTypes::frequency},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
    {Gain, "Gain", 0, 0.5f, "Gain", &gainType},
    {Harm, "Harm", 0, 0.0f, "Harmonize", &SharedTypes::percent},
    {HarmOn, "HarmOn", 0, 0.0f, "HarmonizeOn", &SharedTypes::onOff},
};
const kxParameterInfo Spectral::syncedRate = variant(parameters[Rate], &pulseDivisions.type);

Spectral::Spectral(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

const void* Spectral::getProperty(uint32_t property, int32_t* size) {
    if (property != code("ltcy")) return H3Effect::getProperty(property, size);
    *size = sizeof latency;
    return &latency;
}

const kxParameterInfo* Spectral::getParameterInfo(int32_t index) const {
    return index == Rate && isSynced() ? &syncedRate : H3Effect::getParameterInfo(index);
}

bool Spectral::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    for (SpectralOverlapFFT& analyser : analysers) analyser.prepare();
    for (H3AudioBuffer& buffer : wet) buffer.setSize(context->blockSize, 0, true);
    for (DelayRing& ring : dry) ring.prepare(latency);
    reapplyParameters();
    settings.fundamental = toHalfBins(noteHz);
    rest(0);
    return true;
}

float Spectral::toHalfBins(float hz) const {
    return hz * float(2 * SpectralOverlapFFT::frameSize) / sampleRate;
}

void Spectral::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case MinFreq:
            settings.lowest = std::round(toHalfBins(SharedTypes::frequency.toPlain(value)));
            break;
        case MaxFreq:
            settings.highest = std::round(toHalfBins(SharedTypes::frequency.toPlain(value)));
            break;
        case MinLev:
            settings.leastPower = levelToPower(value);
            break;
        case MaxLev:
            settings.mostPower = levelToPower(value);
            break;
        case Attack:
            settings.attack = std::exp(-4.6f * value);
            break;
        case Release:
            settings.release = std::exp(-4.6f * value);
            break;
        case Dissolve:
            settings.dropProbability = value < 0.01f ? 0.0f : 1.0f - std::exp(-6.9f * value);
            break;
        case Sync:
            updateRate();
            notifyObserver(ObserverCode::infoChanged, Rate);
            break;
        case Rate:
            updateRate();
            break;
        case Stereo:
        case StereoLP:
            updateDelink();
            break;
        case Mix:
            mix.set(value * value);
            break;
        case Gain:
            gain.set(value < 0.5f ? 3.9375f * value * value + 0.0625f
                                  : 60.0f * (value - 0.5f) * (value - 0.5f) + 1.0f);
            break;
        case Harm: {
            const float rest = 1.0f - value, nearlyOff = std::max(0.1f - value, 0.0f) * 10.0f;
            settings.harmonicTolerance = 1e4f * rest * rest * rest + 1e6f * nearlyOff * nearlyOff;
            break;
        }
        case HarmOn:
            settings.isHarmonic = value > 0.5f;
            break;
        default:
            break;
    }
}

void Spectral::updateRate() {
    const float rate = getParameter(Rate);
    settings.drawsPerFrame =
        isSynced() ? pulseDivisions.at(rate) * float(context->beatsPerSample) * SpectralOverlapFFT::hop
                   : std::exp(-6.76f * rate);
}

void Spectral::updateDelink() {
    const auto firstBin = int32_t(0.5f * toHalfBins(SharedTypes::frequency.toPlain(getParameter(StereoLP))));
    for (SpectralOverlapFFT& analyser : analysers) analyser.setDelink(getParameter(Stereo), firstBin);
}

bool Spectral::handleEvent(const H3Event& event) {
    if (!event.startsNote()) return H3Effect::handleEvent(event);
    noteHz = 27.5f * std::exp2((float(event.key) - 9.0f) / 12.0f);
    settings.fundamental = toHalfBins(noteHz);
    return true;
}

void Spectral::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (isSynced()) {
        updateRate();  // the tempo may have changed
        analysers[0].followSong(songPhase(*context, pulseDivisions.at(getParameter(Rate))));
    }
    beginSmoothers(smoothingCoefficient, mix, gain);
    const float* wetSound[2];
    for (int channel = 0; channel < 2; ++channel) {
        float* source = in[channel] + offset;
        float* target[2] = {wet[channel].get(), wet[channel].get()};
        analysers[channel].process(&source, target, frames, 0);
        wetSound[channel] = wet[channel].get();
    }
    for (int32_t i = 0; i < frames; ++i) {
        const float wetMix = mix.next();
        const float wetGain = 0.5f * gain.next() * wetMix;
        for (int channel = 0; channel < 2; ++channel) {
            dry[channel].push(in[channel][offset + i]);
            const float drySound = *dry[channel].at(latency - 1);
            out[channel][offset + i] = (1.0f - wetMix) * drySound + wetGain * wetSound[channel][i];
        }
    }
}

}  // namespace Zel::H3M
