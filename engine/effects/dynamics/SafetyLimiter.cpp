#include "engine/effects/dynamics/SafetyLimiter.h"

#include <algorithm>
#include <cmath>

#include "engine/effects/dynamics/DynamicsLaws.h"
#include "engine/parameters/ContinuousTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeExp attackType{1e-5f, 1.0f, "s"};
const kxParameterTypeExp releaseType{0.001f, 10.0f, "s"};
constexpr float headroom = 0.01f;
}  // namespace

const kxParameterInfo SafetyLimiter::parameters[] = {
    {Attack, "Attack", 0, 0.5f, "Attack", &attackType},
    {Release, "Release", 0, 0.75f, "Release", &releaseType},
};

SafetyLimiter::SafetyLimiter(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool SafetyLimiter::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    peaks.resize(size_t(context->blockSize));
    reapplyParameters();
    rest(0);
    return true;
}

void SafetyLimiter::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    if (index == Attack)
        slope = value < 0.01f ? 0.0f : 1.0f - followerCoefficient(attackType.toPlain(value), sampleRate);
    if (index == Release) releaseCoefficient = followerCoefficient(releaseType.toPlain(value), sampleRate);
}

void SafetyLimiter::rest(int32_t) {
    envelope = 0.0f;
}

void SafetyLimiter::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    float peak = 0.0f;
    for (int32_t i = frames - 1; i >= 0; --i) {
        peak = std::max({std::fabs(inRight[i]), std::fabs(inLeft[i]) + headroom, peak * slope});
        peaks[size_t(i)] = peak;
    }
    for (int32_t i = 0; i < frames; ++i) {
        const float now = peaks[size_t(i)];
        envelope = now > envelope ? now : envelope + (1.0f - headroom - envelope) * releaseCoefficient;
        const float divisor = std::max(envelope, 1.0f);
        outLeft[i] = inLeft[i] / divisor;
        outRight[i] = inRight[i] / divisor;
    }
}

}  // namespace Zel::H3M
