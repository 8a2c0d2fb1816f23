#include "engine/effects/dynamics/Transient.h"

#include <algorithm>
#include <cmath>

#include "engine/effects/dynamics/DynamicsLaws.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeFloat cutoffType{0.0f, 2000.0f, "%.0f", "Hz"};

// 6 us to 1 s.
float coefficient(float x, float sampleRate) {
    return x < 0.001f ? 1.0f : followerCoefficient(std::exp(12.0f * x - 12.0f), sampleRate);
}

}  // namespace

const kxParameterInfo Transient::parameters[] = {
    {Attack, "Attack", 0, 0.5f, "Attack", &SharedTypes::biPercent},
    {AttackLength, "AttackLength", 0, 0.5f, "Attack Shape", &SharedTypes::percent},
    {Sustain, "Sustain", 0, 0.5f, "Sustain", &SharedTypes::biPercent},
    {Output, "Output", 0, 0.5f, "Output", &SharedTypes::outputGain},
    {Limit, "Limit", 0, 1.0f, "Limit", &SharedTypes::onOff},
    {FastEnv, "FastEnv", 0, 0.5f, "Fast Env", &SharedTypes::shortTime},
    {SlowEnv, "SlowEnv", 0, 0.8f, "Slow Env", &SharedTypes::shortTime},
    {Smooth, "Smooth", 0, 0.8f, "Smooth", &SharedTypes::shortTime},
    {HPFilterCutoff, "HPFilterCutoff", 0, 0.5f, "HP Filter", &cutoffType},
    {Curve, "Curve", 0, 0.35f, "Curve", &SharedTypes::percent},
    {SustainHPFilterCutoff, "SustainHPFilterCutoff", 0, 0.05f, "HP Filter", &cutoffType},
};

Transient::Transient(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, FastEnv, parameterCount);
}

bool Transient::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    tailLength = int32_t(sampleRate);
    for (StateVariableFilter* filter : {&attackFilter, &sustainFilter}) {
        filter->reset();
        filter->setMode(StateVariableFilter::Highpass);  // their tuning depends on it
    }
    reapplyParameters();
    attackEnvelopes.rest();
    rest(0);
    return true;
}

void Transient::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Attack:
            softensAttack = value < 0.5f;
            attackAmount = std::fabs((value - 0.5f) * 5.0f);
            break;
        case AttackLength:
            attackEnvelopes.fastCoefficient = coefficient(0.14f * value + 0.43f, sampleRate);
            attackEnvelopes.slowCoefficient = coefficient(0.16f * value + 0.54f, sampleRate);
            break;
        case Sustain:
            sustain.set(value);
            break;
        case Output:
            outputGain = trimGain(value);
            break;
        case Limit:
            limits = value > 0.5f;
            break;
        case FastEnv:
            sustainEnvelopes.fastCoefficient = coefficient(value, sampleRate);
            break;
        case SlowEnv:
            sustainEnvelopes.slowCoefficient = coefficient(value, sampleRate);
            break;
        case Smooth:
            smoothCoefficient = coefficient(value, sampleRate);
            break;
        case HPFilterCutoff:
            attackCutoff = cutoffType.toPlain(value) / sampleRate;
            attackFilter.setFrequencyAndResonance(attackCutoff, 0.0f);
            break;
        case Curve:
            curve = 0.9f * value + 0.1f;
            break;
        case SustainHPFilterCutoff:
            // Tuned as the other filter is at this time; its own knob is a touch of resonance.
            sustainFilter.setFrequencyAndResonance(attackCutoff, cutoffType.toPlain(value) / sampleRate);
            break;
    }
}

void Transient::Envelopes::follow(float level, float smooth) {
    key = level > key ? level : key + (level - key) * smooth;
    fast += (key - fast) * fastCoefficient;
    slow += (key - slow) * slowCoefficient;
}

float Transient::attackGain() const {
    const float fast = attackEnvelopes.fast, slow = attackEnvelopes.slow;
    if (fast <= slow) return 1.0f;
    float ratio = fast / slow;
    if (ratio > 2.0f && !softensAttack) ratio = (ratio - 2.0f) * curve + 2.0f;
    const float gain = (ratio - 1.0f) * attackAmount + 1.0f;
    return softensAttack ? 1.0f / gain : gain;
}

float Transient::sustainGain(float amount) const {
    const float fast = sustainEnvelopes.fast, slow = sustainEnvelopes.slow;
    if (slow <= fast) return 1.0f;
    float ratio = slow / fast;
    if (ratio > 2.0f) ratio = (ratio - 2.0f) * curve + 2.0f;
    const float gain = std::fabs((amount - 0.5f) * 10.0f) * (ratio - 1.0f) + 1.0f;
    return amount < 0.5f ? 1.0f / gain : gain;
}

float Transient::nextGain(float left, float right) {
    const float attackLeft = attackFilter.tick(1, attackFilter.tick(0, left));
    const float attackRight = attackFilter.tick(3, attackFilter.tick(2, right));
    attackEnvelopes.follow(std::max(std::fabs(attackRight), std::fabs(attackLeft) + 1e-8f),
                           smoothCoefficient);

    const float sustainLeft = 2.0f * sustainFilter.tick(0, left);
    const float sustainRight = 2.0f * sustainFilter.tick(1, right);
    sustainEnvelopes.follow(std::max(std::fabs(sustainRight), std::fabs(sustainLeft) + 1e-8f),
                            smoothCoefficient);
    return attackGain() * sustainGain(sustain.next());
}

void Transient::rest(int32_t) {
    sustain.snap();
    smoothedOutputGain = outputGain;
    attackEnvelopes.key = 1.0f;
    sustainEnvelopes.rest();
    levels.clear();
    change.clear();
    limiting.clear();
}

void Transient::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    levels.addInput(inLeft, inRight, frames);
    sustain.begin(smoothingCoefficient);
    float loudest = 1.0f, strongest = 1.0f;
    for (int32_t i = 0; i < frames; ++i) {
        float l = inLeft[i], r = inRight[i];
        const float gain = nextGain(l, r);
        if (std::fabs(gain - 1.0f) > std::fabs(strongest - 1.0f)) strongest = gain;
        smoothedOutputGain += (outputGain - smoothedOutputGain) * smoothingCoefficient;
        l *= gain * smoothedOutputGain;
        r *= gain * smoothedOutputGain;
        if (limits) {
            loudest = std::max({loudest, std::fabs(l), std::fabs(r)});
            l = std::clamp(l, -1.0f, 1.0f);
            r = std::clamp(r, -1.0f, 1.0f);
        }
        outLeft[i] = l;
        outRight[i] = r;
    }
    change.add(strongest);
    limiting.add(1.0f / loudest);
    levels.addOutput(outLeft, outRight, frames);
}

const void* Transient::getProperty(uint32_t property, int32_t* size) {
    switch (property) {
        case code("rmet"):
            return change.readDecibels(size);
        case code("lmet"):
            return limiting.readDecibels(size);
        default:
            return levels.getProperty(property, size);
    }
}

}  // namespace Zel::H3M
