#include "engine/effects/eq/GraphicEQ.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/Float4.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeCutBoost bandType{12.0f};

// Corrections of the two highest bands, which come close to Nyquist.
struct Corrections {
    float width8, angle8, width9, angle9, scale9;
};
constexpr Corrections corrections[] = {
    {0.86f, 1.27f, 0.78f, 0.91f, 1.8f},  // up to 46 kHz
    {0.86f, 1.27f, 0.78f, 0.91f, 1.8f},  // up to 65 kHz
    {0.98f, 0.96f, 0.9f, 0.93f, 2.5f},   // up to 92 kHz
    {0.98f, 0.96f, 0.9f, 0.93f, 2.5f},   // up to 130 kHz
    {1.0f, 1.0f, 1.0f, 0.93f, 2.5f},     // up to 184 kHz
    {1.0f, 1.0f, 1.0f, 0.91f, 2.5f},
};

const Corrections& correctionsFor(float sampleRate) {
    size_t row = 0;
    for (; sampleRate > 65000.0f && row < 4; row += 2) sampleRate *= 0.5f;
    return corrections[sampleRate > 46000.0f ? row + 1 : row];
}

}  // namespace

const kxParameterInfo GraphicEQ::parameters[] = {
    {0, "Band31", 0, 0.5f, "31 Hz", &bandType},
    {1, "Band63", 0, 0.5f, "63 Hz", &bandType},
    {2, "Band125", 0, 0.5f, "125 Hz", &bandType},
    {3, "Band250", 0, 0.5f, "250 Hz", &bandType},
    {4, "Band500", 0, 0.5f, "500 Hz", &bandType},
    {5, "Band1k", 0, 0.5f, "1 kHz", &bandType},
    {6, "Band2k", 0, 0.5f, "2 kHz", &bandType},
    {7, "Band4k", 0, 0.5f, "4 kHz", &bandType},
    {8, "Band8k", 0, 0.5f, "8 kHz", &bandType},
    {9, "Band16k", 0, 0.5f, "16 kHz", &bandType},
    {Output, "Output", 0, 0.5f, "Output", &SharedTypes::outputGain},
};

GraphicEQ::GraphicEQ(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool GraphicEQ::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    designBank();
    left = right = {};
    reapplyParameters();
    nextWeight = Output;
    rest(0);
    return true;
}

void GraphicEQ::designBank() {
    const Corrections& correction = correctionsFor(sampleRate);
    const float lowest = 156.25f / sampleRate;
    lowCoefficient = 0.2f * lowest;
    weightSmoothing = 4.0f * lowest;
    float width = 0.5f * lowest, angle = lowest;  // of the poles; the angle in radians per sample
    for (size_t band = FirstBand; band <= LastBand; ++band, width *= 2.0f, angle *= 2.0f) {
        if (band == 8) {
            width *= correction.width8;
            angle *= correction.angle8;
        } else if (band == 9) {
            width *= correction.width9;
            angle *= correction.angle9;
        }
        const float b = -(1.0f - width) * (1.0f - width);
        feedback1[band] = 4.0f * b * std::cos(angle) / (b - 1.0f);
        feedback2[band] = b;
        scales[band] = (1.0f - 0.33f * angle) * angle * (band == 9 ? correction.scale9 : 1.0f);
        // Below 22 kHz the highest bands are so far above Nyquist that they would boost the mids, or be
        // unstable.
        if (angle > 4.2f) feedback1[band] = feedback2[band] = scales[band] = 0.0f;
    }
    scales[Output] = 0.318f;
}

void GraphicEQ::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    const int32_t first = std::clamp(index - 1, 0, 8);  // neighbours count
    for (int32_t i = first; i < first + 3; ++i) updateWeight(i);
}

void GraphicEQ::updateWeight(int32_t index) {
    const float value = getParameter(index);
    float exponent = (value - 0.5f) * 4.605f;
    if (index != Output) {
        // Neighbouring cuts would add up too deep.
        const float below = index > FirstBand ? getParameter(index - 1) : 0.5f;
        const float above = index < LastBand ? getParameter(index + 1) : 0.5f;
        const float neighbour = std::min({below, above, 0.5f}) - 0.5f;
        exponent = (value - 0.5f + neighbour * (value < 0.5f ? 1.4f * value : 1.0f - 0.6f * value)) * 3.7f;
    }
    const float gain = std::exp(exponent);
    targets[size_t(index)] = gain * scales[size_t(index)];
    if (index == FirstBand) lowGain = -4.0f * std::min(gain, 1.0f);
}

float GraphicEQ::processChannel(Side& side, float x) const {
    const float one = x + 1e-11f - side.previous, two = x + 1e-11f - side.beforeThat;
    side.beforeThat = side.previous;
    side.previous = x;

    const Float4 inputs[] = {broadcast(two), broadcast(two), Float4{two, one, 0.0f, 0.0f}};
    Float4 sum{};
    for (size_t i = 0; i < side.rings.size(); i += 4) {
        const Float4 last = loadFloat4(&side.rings[i]);
        const Float4 ring = loadFloat4(&feedback1[i]) * last +
                            loadFloat4(&feedback2[i]) * loadFloat4(&side.ringsBefore[i]) + inputs[i / 4];
        storeFloat4(&side.ringsBefore[i], last);
        storeFloat4(&side.rings[i], ring);
        sum += loadFloat4(&weights[i]) * ring;
    }
    side.low += (lowGain * x - side.low) * lowCoefficient;
    return (sum[0] + sum[1] + sum[2] + sum[3] + side.low) * weights[Output];
}

void GraphicEQ::rest(int32_t) {
    weights = targets;
}

void GraphicEQ::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    for (int32_t i = 0; i < frames; ++i) {
        outLeft[i] = processChannel(left, inLeft[i]);
        outRight[i] = processChannel(right, inRight[i]);
        const float weight = weights[nextWeight];
        const float moved = weight + (targets[nextWeight] - weight) * weightSmoothing;
        if (moved != weight) weights[nextWeight] = moved;  // a needless write stalls the SIMD loads
        nextWeight = nextWeight > 0 ? nextWeight - 1 : size_t(Output);
    }
    for (Side* side : {&left, &right})
        if (side->low * side->low < 1e-8f) side->low = 0.0f;
}

}  // namespace Zel::H3M
