/*
 * Filters the echoes inside the feedback loop with a resonant low cut and high cut of its own
 * instead of those in the core. The base still handles times, feedback, ping-pong and ratio. Its
 * calls of updateCuts land in the override here, so the cut rows don't reach the core.
 */
#include "engine/effects/delay/FinalDelay.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

const kxParameterInfo FinalDelay::parameters[] = {
    {Sync, "Sync", 0, 1.0f, "Sync", &SharedTypes::onOff},
    {Time, "Time", 0, noteValue(9), "Time", &timeType},
    {Feedback, "Feedback", 0, 0.6f, "Feedback", &SharedTypes::percent},
    {LowCut, "LowCut", 0, 0.6f, "Low Cut", &SharedTypes::lowFrequency, "Each echo is thinner"},
    {HighCut, "HighCut", 0, 0.4f, "High Cut", &SharedTypes::highFrequency, "Each echo is duller"},
    {Mix, "Mix", 0, 0.35f, "Mix", &SharedTypes::percent},
    {Resonance, "Resonance", 0, 0.3f, "Resonance", &SharedTypes::percent, "Of both filters"},
    {PingPong, "PingPong", 0, 0.0f, "Ping-Pong", &SharedTypes::onOff, "Echoes change sides"},
    {Ratio, "Ratio", 0, 0.5f, "Left:Right", &SharedTypes::delayRatio, "Shortens the echoes of one side"},
};

void FinalDelay::build() {
    DelayEffect::build();
    // Opened to the limits of hearing, so that the core adds little filtering of its own.
    core.setCuts(20.0f, 20000.0f);  // its own filters do the work
    lowCut.prepare(sampleRate);
    highCut.prepare(sampleRate);
}

void FinalDelay::settle() {
    DelayEffect::settle();
    lowCut.settle();
    highCut.settle();
}

void FinalDelay::setParameter(int32_t index, float value) {
    DelayEffect::setParameter(index, value);
    if (index == Resonance) updateCuts();
}

void FinalDelay::updateCuts() {
    // Q runs from 0.6 to 1.8, and squaring keeps the lower part of the knob mild: the default of
    // 0.3 gives 0.708, close to a flat Butterworth response.
    const float resonance = getParameter(Resonance), q = 0.6f + 1.2f * resonance * resonance;
    lowCut.setQ(q);
    highCut.setQ(q);
    lowCut.setFrequency(SharedTypes::lowFrequencyTable.toPlain(getParameter(LowCut)));
    highCut.setFrequency(SharedTypes::highFrequencyTable.toPlain(getParameter(HighCut)));
}

void FinalDelay::makeWet(float* const* channels, int32_t frames) {
    core.beginRun(smoothingSpeed());
    for (int32_t i = 0; i < frames; ++i) {
        Frame echo = core.read();
        lowCut.process(echo.left, echo.right);
        highCut.process(echo.left, echo.right);
        // The filtered echo goes back in, so each repeat is cut, and at high Q coloured, once
        // more.
        core.write({channels[0][i], channels[1][i]}, echo);
        channels[0][i] = echo.left;
        channels[1][i] = echo.right;
    }
}

}  // namespace Zel::H3M
