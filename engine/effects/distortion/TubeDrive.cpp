#include "engine/effects/distortion/TubeDrive.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeFloat headroomType{-30, 0, "%+.1f", "dB"};
}  // namespace

const kxParameterInfo TubeDrive::parameters[] = {
    {Drive, "Drive", 0, 0.0f, "Drive", &SharedTypes::percent},
    {Headroom, "Headroom", 0, 0.5f, "Headroom", &headroomType},
    {Saturation, "Saturation", 0, 0.5f, "Saturation", &SharedTypes::percent},
    {Output, "Output", 0, 0.5f, "Output", &SharedTypes::outputGain},
};

TubeDrive::TubeDrive(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool TubeDrive::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    dcCoefficient = 250.0f / sampleRate;
    reapplyParameters();
    sides[0] = sides[1] = {};
    rest(0);
    return true;
}

void TubeDrive::setParameter(int32_t index, float value) {
    // Observers are notified of changes only.
    if (value != getParameter(index)) H3Effect::setParameter(index, value);
    if (index != Saturation) {
        updateGains();
        return;
    }
    const float c = onePoleCoefficient(std::exp(9.9f - 4.38f * value) / sampleRate);  // 20 kHz down to 250 Hz
    emphasis.set(c);
    highCut.set(c * ((((c - 0.862f) * c + 0.4452f) * c + 0.1599f) * c + 0.25f));
}

void TubeDrive::updateGains() {
    const float x = getParameter(Drive), headroom = getParameter(Headroom);
    headroomGain.set(24.0f * std::exp(2.0f - 4.0f * headroom));
    const float amount = x * x * x + 0.5f * x + 0.072f;
    drive.set(2.0f * headroom * (amount - 0.072f) + 0.072f);
    const float makeUp = amount < 0.1f ? 0.15f / amount : 0.5f - std::log10(amount);
    outputGain.set(std::exp((getParameter(Output) - 0.5f) * 4.6f) * 6.66667f * makeUp);
}

void TubeDrive::rest(int32_t) {
    snapSmoothers(drive, headroomGain, outputGain, emphasis, highCut);
    for (Side& side : sides) side.dc = Side().dc;
}

void TubeDrive::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginSmoothers(smoothingCoefficient, headroomGain, emphasis, highCut);
    // A gain that falls goes ahead of the one that rises: the sound would be far louder on the way.
    for (BlockSmoother* gain : {&drive, &outputGain})
        gain->begin(smoothingCoefficient, gain->getTarget() > gain->get() ? 0.3f : 1.0f);

    for (int channel = 0; channel < 2; ++channel) {
        Side side = sides[channel];
        for (int32_t i = 0; i < frames; ++i) {
            const float x = in[channel][offset + i] + 1e-8f, headroom = headroomGain.at(i);
            side.emphasis += emphasis.at(i) * (x - side.emphasis);
            const float u = (x + 3.0f * (x - side.emphasis)) * drive.at(i) * headroom - 0.22f;
            const float c = std::clamp(u, -2.0f, 2.0f), square = c * c;
            float y = c + c * square * (0.002914f * square - 0.1025f);
            side.dc += dcCoefficient * (y - side.dc);
            y = (y - side.dc) * outputGain.at(i) / headroom;
            side.highCut += highCut.at(i) * (y - side.highCut);
            out[channel][offset + i] = y - 0.75f * (y - side.highCut);
        }
        sides[channel] = side;
    }
    for (BlockSmoother* smoother : {&drive, &headroomGain, &outputGain, &emphasis, &highCut})
        smoother->advance(frames);
}

}  // namespace Zel::H3M
