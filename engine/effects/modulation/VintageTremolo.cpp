#include "engine/effects/modulation/VintageTremolo.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeExp rateType{0.25f, 13, "Hz", "%.2f"};
const kxParameterTypeString shapeType{"Sine|Square"};
const kxParameterTypeString modeType{"Trem|Pan"};
}  // namespace

const kxParameterInfo VintageTremolo::parameters[] = {
    {Depth, "Depth", 0, 0.75f, "Depth", &SharedTypes::percent},
    {Sync, "Sync", 0, 0.0f, "Sync", &SharedTypes::onOff},
    {Rate, "Rate", 0, 0.78f, "Rate", &rateType},
    {Shape, "Shape", 0, 1.0f, "Shape", &shapeType},
    {SyncPhase, "SyncPhase", 0, 0.5f, "Sync Phase", &SharedTypes::angle},
    {Mode, "Mode", 0, 0.0f, "Mode", &modeType},
};
const kxParameterInfo VintageTremolo::syncedRate = variant(parameters[Rate], &lfoDivisions.type);

VintageTremolo::VintageTremolo(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

const kxParameterInfo* VintageTremolo::getParameterInfo(int32_t index) const {
    return index == Rate && isSynced() ? &syncedRate : H3Effect::getParameterInfo(index);
}

bool VintageTremolo::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    rest(0);
    phase = 1.0f;
    return true;
}

void VintageTremolo::notify(uint32_t, double) {
    updateRate();
}

void VintageTremolo::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Depth:
            sineDepth.set(1.3f * value);
            low = std::max(1.0f - value * value, 1e-8f);
            return;
        case Sync:
            updateRate();
            notifyObserver(ObserverCode::infoChanged, Rate);
            return;
        case Rate:
            updateRate();
            updateSlopes();
            return;
        case Shape:
            setShape(shapeType.toStep(value) != 0);
            return;
        case SyncPhase:
            syncOffset = value < 0.5f ? 0.5f - value : 1.5f - value;
            return;
        case Mode:
            panOffset = modeType.toStep(value) != 0 ? 0.5f : 0.0f;
            updateSlopes();
            return;
        default:
            return;
    }
}

// The square shape plays the square of its gains. Converting them keeps the level continuous.
void VintageTremolo::setShape(bool square) {
    if (square == isSquare) return;
    isSquare = square;
    for (float& gain : gains) gain = square ? std::sqrt(std::max(gain, 0.0f)) : gain * gain;
}

void VintageTremolo::updateRate() {
    const float rate = getParameter(Rate);
    cyclesPerBeat = lfoDivisions.at(rate);
    increment =
        isSynced() ? cyclesPerBeat * float(context->beatsPerSample) : rateType.toPlain(rate) / sampleRate;
}

void VintageTremolo::updateSlopes() {
    const float rate = getParameter(Rate);
    const bool pans = panOffset != 0.0f;  // then the slopes keep up with the speed
    const auto coefficient = [&](float perSecond) { return 1.0f - std::exp(-perSecond / sampleRate); };
    attack = coefficient(pans ? std::exp(1.6f * rate + 3.6f) : 60.3f);
    release = coefficient(pans ? std::exp(2.0f * rate + 2.8f) : 16.4f);
    pulseWidth = pans ? 0.15f * rate * rate + 0.57f : 0.58f;
}

float VintageTremolo::nextPhase() {
    phase += increment;
    if (phase > 1.0f) phase -= 1.0f;
    return phase;
}

float VintageTremolo::nextSquareGain(float gain, float at) const {
    return at < pulseWidth ? gain + (1.0f - gain) * attack : gain + (low - gain) * release;
}

// A cubic that looks like a sine of 0.3849.
float VintageTremolo::nextSineGain(float gain, float at) const {
    const float u = 2.0f * at - 1.0f;
    return gain + 0.003f * (1.0f - sineDepth.get() * (u - u * u * u + 0.3849f) - gain);
}

void VintageTremolo::rest(int32_t frames) {
    if (!isSynced()) phase = float(wrap(phase + double(frames) * increment));
    gains[0] = gains[1] = 1.0f;
    sineDepth.snap();
}

void VintageTremolo::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (isSynced()) phase = songPhase(*context, cyclesPerBeat, syncOffset);
    sineDepth.begin(smoothingCoefficient);

    for (int32_t i = offset; i < offset + frames; ++i) {
        const float left = nextPhase();
        const float right = left + panOffset > 1.0f ? left + panOffset - 1.0f : left + panOffset;
        float level[2];
        for (int side = 0; side < 2; ++side) {
            float& gain = gains[side];
            const float at = side == 0 ? left : right;
            gain = isSquare ? nextSquareGain(gain, at) : nextSineGain(gain, at);
            level[side] = isSquare ? gain * gain : gain;
        }
        sineDepth.next();
        out[0][i] = in[0][i] * level[0];
        out[1][i] = in[1][i] * level[1];
    }
    keepTail(out, frames, *flags, offset);
}

}  // namespace Zel::H3M
