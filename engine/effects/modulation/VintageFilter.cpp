#include "engine/effects/modulation/VintageFilter.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr float songOffset = 0.5f;  // cycles
constexpr float quietest = 1e-4f;   // energy at which the envelope rests

const kxParameterTypeString modeType{"LP24|LP18|LP12|BP|HP"};
}  // namespace

const kxParameterInfo VintageFilter::parameters[] = {
    {Mode, "Mode", 0, 0.0f, "Mode", &modeType, nullptr, ParameterFlags::character},
    {Cutoff, "Cutoff", 0, 0.5f, "Cutoff", &SharedTypes::frequency},
    {Resonance, "Resonance", 0, 0.5f, "Resonance", &SharedTypes::percent},
    {Fat, "Fat", 0, 0.5f, "Fat", &SharedTypes::doublePercent},
    {EnvDepth, "EnvDepth", 0, 0.5f, "Env Depth", &SharedTypes::biPercent},
    {Attack, "Attack", 0, 0.1f, "Attack", &SharedTypes::longTime},
    {Release, "Release", 0, 0.25f, "Release", &SharedTypes::longTime},
    {LfoDepth, "LfoDepth", 0, 0.0f, "LFO Depth", &SharedTypes::percent},
    {LfoRate, "LfoRate", 0, 0.5f, "LFO Rate", &SharedTypes::lfoRate},
    {LfoSync, "LfoSync", 0, 0.0f, "LFO Sync", &SharedTypes::onOff},
    {Output, "Output", 0, 1.0f, "Output", &SharedTypes::level},
};
const kxParameterInfo VintageFilter::syncedRate = variant(parameters[LfoRate], &lfoDivisions.type);

VintageFilter::VintageFilter(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

const kxParameterInfo* VintageFilter::getParameterInfo(int32_t index) const {
    return index == LfoRate && isSynced() ? &syncedRate : H3Effect::getParameterInfo(index);
}

bool VintageFilter::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    tick.start(int32_t(sampleRate * 0.0005f + 0.5f));
    reapplyParameters();
    ladders[0] = ladders[1] = {};
    sweep.reset();
    average = 0.0f;
    envelope = energy = quietest;
    snapSmoothers(cutoff, gain);
    mode = wantedMode;
    crossfade = 0.0f;
    coefficient = 0.45f;
    coefficientStep = 0.0f;
    return true;
}

void VintageFilter::notify(uint32_t, double) {
    updateRate();
}

void VintageFilter::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    const auto speed = [&] { return 1.0f - std::exp(-0.001f * std::exp(4.0f - 6.0f * value)); };  // per tick
    switch (index) {
        case Mode:
            wantedMode = modeType.toStep(value);
            return;
        case Cutoff: {
            const float w = SharedTypes::frequency.toPlain(value) / sampleRate * 0.87271f;
            cutoff.set(w + 0.426f * w * w);
            return;
        }
        case Resonance:
            resonance = 0.9f * value + 0.05f;
            return;
        case Fat:
            fat = 8.0f * value * value * value;
            return;
        case EnvDepth:
            envelopeDepth = 8.0f * (value - 0.5f) * std::fabs(value - 0.5f);
            return;
        case Attack:
            attack = speed();
            return;
        case Release:
            release = speed();
            return;
        case LfoDepth:
            lfoDepth = 16.0f * value * value;
            return;
        case LfoSync:
            updateRate();
            notifyObserver(ObserverCode::infoChanged, LfoRate);
            return;
        case LfoRate:
            updateRate();
            return;
        case Output:
            gain.set(value * value);
            return;
        default:
            return;
    }
}

void VintageFilter::updateRate() {
    const float rate = getParameter(LfoRate);
    cyclesPerBeat = lfoDivisions.at(rate);
    increment = 2.0f * float(tick.getPeriod()) *
                (isSynced() ? cyclesPerBeat * float(context->beatsPerSample)
                            : SharedTypes::lfoRate.toPlain(rate) / sampleRate);
}

// The filter goes to another mode through all those between, fading from one to the next. Returns how far it
// fades in each sample.
float VintageFilter::beginModeStep(int32_t frames) {
    if (mode == wantedMode && crossfade <= 0.0f) return 0.0f;
    if (mode < wantedMode && crossfade > 0.97f) {
        ++mode;
        crossfade = 0.0f;
    } else if (mode > wantedMode && crossfade < 0.03f) {
        --mode;
        crossfade = 1.0f;
    } else if (mode == wantedMode && crossfade < 0.03f) {
        crossfade = 0.0f;
    }
    const float way = smoothingCoefficient * float(frames);
    const float end = mode < wantedMode ? std::min(crossfade + way, 1.0f) : std::max(crossfade - way, 0.0f);
    return (end - crossfade) / float(std::max(frames, 1));
}

void VintageFilter::moveCutoff(float sweepStep) {
    const auto period = float(tick.getPeriod());
    const float mean = energy / period;
    envelope += (mean - envelope) * (mean > envelope ? attack : release);
    energy = period * quietest;
    sweep.advance(sweepStep);
    const float swing = (1.0f - std::fabs(sweep.get())) * sweep.get();  // nearly a sine
    const float bend = swing * lfoDepth + (std::log(envelope) + 9.21f) * envelopeDepth;
    const float target = std::min(cutoff.approach(0.03f) * std::exp(bend), 0.4535f);
    coefficientStep = (target - coefficient) / period;
}

void VintageFilter::listen(float sum) {
    const float centred = sum - average;
    energy += centred * centred;
    average += centred * 3000.0f * inverseSampleRate;
}

void VintageFilter::Ladder::process(float x, float g) {
    const auto pole = [&](float& state, float pair) {  // takes and gives the sum of the last two samples
        const float before = state;
        state += g * (pair - 2.0f * state);
        return state + before;
    };
    auto& [fourth, third, second, band, high, input] = taps;
    pole(fourth, pole(third, pole(second, pole(firstPole, x + input))));
    input = x;
    band = third - firstPole;
    high = x - 2.0f * firstPole + second;
}

// Runs the ladders twice: the sample, then a zero.
void VintageFilter::filterSample(float& left, float& right) {
    const auto saturate = [](float x) {
        x = std::clamp(2.0f * x, -0.5f, 0.5f);
        return x - 1.3333334f * x * x * x;
    };
    float* const samples[] = {&left, &right};
    float fedBack[2];
    for (int side = 0; side < 2; ++side)
        fedBack[side] = saturate(ladders[side].taps[0] - fat * *samples[side]);

    float g = coefficient;
    if (g < 0.2f) g *= 1.0f - (fedBack[0] + fedBack[1]) * (0.2f - g);
    g *= (1.0f - g) * 0.8f + 1.0f;
    const float distance = 0.6f - coefficient, t = distance * distance;
    const float feedback = resonance * (3.5f * t * t + 3.02f * t + 0.68f);

    for (int side = 0; side < 2; ++side) {
        Ladder& ladder = ladders[side];
        float& sample = *samples[side];
        ladder.process(sample - fedBack[side] * feedback, g);
        ladder.halfband.process(ladder.read(mode, crossfade));
        ladder.process(-saturate(ladder.taps[0]) * feedback, g);
        const float y = ladder.halfband.process(ladder.read(mode, crossfade + crossfadeStep));
        ladder.dc += (y - ladder.dc) * 150.0f * inverseSampleRate;
        sample = y - ladder.dc;
    }
    crossfade += crossfadeStep;
}

void VintageFilter::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const float pull = isSynced() ? sweep.pullToSong(*context, cyclesPerBeat, songOffset) : 0.0f;
    const float sweepStep = increment + pull * float(tick.getPeriod()) / sampleRate;
    gain.begin(smoothingCoefficient);
    crossfadeStep = beginModeStep(frames);
    const float bias = resonance > 0.9f ? 1e-8f + 1e-4f * resonance : 1e-8f;  // lets it self-oscillate

    for (int32_t i = offset; i < offset + frames; ++i) {
        if (tick.next()) moveCutoff(sweepStep);
        float left = in[0][i] + bias, right = in[1][i] + bias;
        coefficient += coefficientStep;
        listen(left + right);
        filterSample(left, right);
        const float gainNow = gain.next();
        out[0][i] = left * gainNow;
        out[1][i] = right * gainNow;
    }
    keepTail(out, frames, *flags, offset);
}

void VintageFilter::rest(int32_t frames) {
    mode = wantedMode;
    crossfade = 0.0f;
    snapSmoothers(cutoff, gain);
    if (isSynced()) sweep.jumpToSong(*context, cyclesPerBeat, songOffset);
    for (int32_t i = 0; i < frames; i += tick.getPeriod()) {
        moveCutoff(increment);
        coefficient += coefficientStep * float(tick.getPeriod());
    }
}

}  // namespace Zel::H3M
