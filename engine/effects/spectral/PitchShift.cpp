#include "engine/effects/spectral/PitchShift.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr int32_t framesAtOnce = 4;  // so a frequency of one bin turns by half pi from frame to frame

float wrapPhase(float phase) {  // to -pi..pi
    return phase - 2.0f * pi * std::round(phase / (2.0f * pi));
}
}  // namespace

const kxParameterInfo PitchShift::parameters[] = {
    {Shift, "Shift", 0, 0.5f, "Shift", &SharedTypes::semitones},
};

PitchShift::PitchShift(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool PitchShift::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    setSize(frameSize, framesAtOnce);
    for (Bin& bin : bins) bin = {};
    isFirstFrame = true;
    reapplyParameters();
    rest(0);
    return true;
}

void PitchShift::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    if (index == Shift) targetRatio = std::exp2(2.0f * value - 1.0f);
}

void PitchShift::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    OverlapFFT::process(in, out, frames, offset);
}

void PitchShift::processSpectrum(float* spectrum, int32_t points) {
    analyse(spectrum);
    ratio += (targetRatio - ratio) * 0.1f;

    // Each bin now takes the magnitudes that move there, and the frequency of the last of them.
    std::fill_n(spectrum, 2 * points, 0.0f);
    for (int32_t i = 1; i < binCount; ++i) {
        const float frequency = bins[i].frequency * ratio;
        const float place = frequency + 0.5f;
        if (place >= float(binCount + 1)) break;
        if (!(place >= 1.0f && place < float(binCount))) continue;  // silent, or NaN
        const auto target = int32_t(place);
        spectrum[2 * target] += bins[i].magnitude;
        spectrum[2 * target + 1] = frequency;
    }
    for (int32_t i = 1; i < binCount; ++i) {
        float& phase = bins[i].shiftedPhase;
        const float magnitude = spectrum[2 * i];
        phase = wrapPhase(phase + 0.5f * pi * spectrum[2 * i + 1]);
        spectrum[2 * i] = magnitude * std::cos(phase);
        spectrum[2 * i + 1] = magnitude * std::sin(phase);
    }
}

// Finds the true frequency in each bin from how far its phase has turned since the last frame.
void PitchShift::analyse(const float* spectrum) {
    for (int32_t i = 0; i < binCount; ++i) {
        const float re = spectrum[2 * i], im = spectrum[2 * i + 1];
        const float phase = std::atan2(im, re);
        const float turn = wrapPhase(phase - bins[i].phase - 0.5f * pi * float(i % 4));
        const float frequency = float(i) + turn * (float(framesAtOnce) / (2.0f * pi));
        if (isFirstFrame || std::fabs(frequency - bins[i].frequency) > 0.2f) bins[i].shiftedPhase = phase;
        bins[i].magnitude = std::sqrt(re * re + im * im);
        bins[i].phase = phase;
        bins[i].frequency = frequency;
    }
    isFirstFrame = false;
}

}  // namespace Zel::H3M
