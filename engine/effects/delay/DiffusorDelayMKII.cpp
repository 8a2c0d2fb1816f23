/*
 * Puts the diffuser inside the feedback loop, so that each pass blurs the echo further. The delay
 * line is shortened by the diffuser's delay to keep the whole round trip equal to the chosen time.
 */
#include "engine/effects/delay/DiffusorDelayMKII.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

const kxParameterInfo DiffusorDelayMKII::parameters[] = {
    {Sync, "Sync", 0, 1.0f, "Sync", &SharedTypes::onOff},
    {Time, "Time", 0, noteValue(8), "Time", &timeType},
    {Feedback, "Feedback", 0, 0.65f, "Feedback", &SharedTypes::percent},
    {LowCut, "LowCut", 0, 0.45f, "Low Cut", &SharedTypes::lowFrequency, "Each echo is thinner"},
    {HighCut, "HighCut", 0, 0.6f, "High Cut", &SharedTypes::highFrequency, "Each echo is duller"},
    {Mix, "Mix", 0, 0.35f, "Mix", &SharedTypes::percent},
    {Density, "Density", 0, 0.7f, "Density", &SharedTypes::percent, "How fast the echoes dissolve"},
    {CloudSize, "CloudSize", 0, 0.5f, "Cloud Size", &SharedTypes::cloudSize, "Of the first echo"},
    {PingPong, "PingPong", 0, 0.0f, "Ping-Pong", &SharedTypes::onOff, "Echoes change sides"},
};

void DiffusorDelayMKII::build() {
    DelayEffect::build();
    diffuser.prepare(sampleRate);
}

void DiffusorDelayMKII::settle() {
    DelayEffect::settle();
    diffuser.settle();
}

void DiffusorDelayMKII::setParameter(int32_t index, float value) {
    DelayEffect::setParameter(index, value);
    if (index == Density) diffuser.setDensity(value);
    if (index == CloudSize) {
        // Must come before updateTimes, which reads the diffuser's delay.
        diffuser.setSize(SharedTypes::cloudSize.toPlain(value) * 0.001f);
        updateTimes();
    }
}

// The diffuser is part of the feedback loop.
void DiffusorDelayMKII::updateTimes() {
    // The base call comes first: it sets the pause length from the full time, and the line length
    // it gives the core is then replaced.
    DelayEffect::updateTimes();
    // A time of 24000 samples with a diffuser delay of 2000 leaves a line of 22000, the same for
    // both sides.
    const float line = std::floor(delayOf(Time) + 0.5f) - float(diffuser.getDelay());
    core.setTimes(line, line);
}

void DiffusorDelayMKII::makeWet(float* const* channels, int32_t frames) {
    core.beginRun(smoothingSpeed());
    diffuser.beginRun();
    for (int32_t i = 0; i < frames; ++i) {
        Frame echo = core.read();
        // Works on the echo in place, so output and feedback both get the blurred one.
        diffuser.process(echo.left, echo.right);
        core.write({channels[0][i], channels[1][i]}, echo);
        channels[0][i] = echo.left;
        channels[1][i] = echo.right;
    }
}

}  // namespace Zel::H3M
