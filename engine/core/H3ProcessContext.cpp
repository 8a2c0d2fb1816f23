#include "engine/core/H3ProcessContext.h"

namespace Zel::H3M {

void H3ProcessContext::setSampleRate(float rate) {
    sampleRate = rate;
    inverseSampleRate = rate != 0.0f ? 1.0f / rate : 0.0f;
    updateBeatRates();
}

bool H3ProcessContext::setTempo(double beatsPerMinute) {
    if (beatsPerMinute == tempo) return false;
    tempo = beatsPerMinute;
    updateBeatRates();
    return true;
}

void H3ProcessContext::updateBeatRates() {
    beatsPerSample = sampleRate != 0.0f ? tempo / (double(sampleRate) * 60.0) : 0.0;
    samplesPerBeat = beatsPerSample != 0.0 ? 1.0 / beatsPerSample : 0.0;
}

}  // namespace Zel::H3M
