#include "engine/effects/modulation/ConvolutionLeslie.h"

#include <algorithm>

#include "engine/blocks/maths/Float4.h"
#include "engine/blocks/modulators/SongTime.h"
#include "engine/content/content.h"
#include "engine/core/Noise.h"
#include "engine/parameters/ContinuousTypes.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/patch/H3Patch.h"
#include "engine/samples/Sample.h"

namespace Zel::H3M {

namespace {

float dotProduct(const float* a, const float* b, int32_t count) {
    Float4 sums[4] = {};
    int32_t i = 0;
    for (; i + 16 <= count; i += 16)
        for (int lane = 0; lane < 4; ++lane)
            sums[lane] += loadFloat4(a + i + 4 * lane) * loadFloat4(b + i + 4 * lane);
    const Float4 total = (sums[0] + sums[1]) + (sums[2] + sums[3]);
    float sum = (total[0] + total[1]) + (total[2] + total[3]);
    for (; i < count; ++i) sum += a[i] * b[i];
    return sum;
}

}  // namespace

const kxParameterInfo ConvolutionLeslie::parameters[] = {
    {Speed, "Speed", 0, 0.5f, "Speed", &SharedTypes::percent},
};

ConvolutionLeslie::ConvolutionLeslie(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3Effect(owner, context) {
    openRecording();
    registerParameters(parameters, parameterCount, parameterCount);
}

void ConvolutionLeslie::openRecording() {
    const H3Patch* patch = H3Patch::fromOwner(owner);
    if (!patch || !patch->getContentManager()) return;
    recording = patch->getContentManager()->loadSample("tonewheels/leslie760.wav", true);
    Sample* sample = recording ? recording->asSample() : nullptr;
    if (!sample || sample->channels != 1 || sample->loopLength < 1 || sample->loopLength > longestResponse ||
        sample->frames < sample->loopLength)
        return;
    sample->convertToFloat();
    impulseResponses = sample->getFloats();
    responseLength = sample->loopLength;
    responseCount = sample->frames / responseLength;
}

bool ConvolutionLeslie::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    std::fill(std::begin(history), std::end(history), 0.0f);
    newest = 0;
    angle = 0.0f;
    return true;
}

void ConvolutionLeslie::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    if (index == Speed) speed = float(responseCount + 1) * 10.0f * value * value / sampleRate;
}

float ConvolutionLeslie::convolve(float x) {
    if (--newest < 0) newest = responseLength - 1;
    history[newest] = history[newest + responseLength] = x;
    return dotProduct(impulseResponses + int32_t(angle) * responseLength, history + newest, responseLength);
}

void ConvolutionLeslie::rest(int32_t frames) {
    angle = float(wrap(angle + double(frames) * speed, responseCount));
}

void ConvolutionLeslie::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (!impulseResponses) return;
    kxDSP::process(in, out, frames, flags, offset);  // clears outputs that hold nothing yet
    for (int32_t i = offset; i < offset + frames; ++i) {
        const float hiss = 0.032768f * whiteNoiseUnipolar();
        angle += speed;
        if (angle >= float(responseCount)) angle = std::max(angle - float(responseCount), 0.0f);
        const float wet = convolve(0.1f * (in[0][i] + in[1][i]) + hiss);
        out[0][i] += wet;
        out[1][i] += wet;
    }
}

}  // namespace Zel::H3M
