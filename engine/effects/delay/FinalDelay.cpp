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
    core.setCuts(20.0f, 20000.0f);  // its own filters do the work
}

void FinalDelay::settle() {
    DelayEffect::settle();
    snapSmoothers(lowPlace, highPlace);
    designCuts(true);
}

void FinalDelay::setParameter(int32_t index, float value) {
    DelayEffect::setParameter(index, value);
    if (index == Resonance) updateCuts();
}

void FinalDelay::designCuts(bool reset) {
    const float resonance = getParameter(Resonance), q = 0.6f + 1.2f * resonance * resonance;
    lowCut.setHighpass(SharedTypes::lowFrequencyTable.toPlain(lowPlace.get()), q, 1.0f, sampleRate, reset);
    highCut.setLowpass(SharedTypes::highFrequencyTable.toPlain(highPlace.get()), q, 1.0f, sampleRate, reset);
}

void FinalDelay::updateCuts() {
    lowPlace.set(getParameter(LowCut));
    highPlace.set(getParameter(HighCut));
    designCuts(false);
}

void FinalDelay::makeWet(float* const* channels, int32_t frames) {
    core.beginRun(smoothingSpeed());
    if (beginChanges(smoothingSpeed(), lowPlace, highPlace)) {
        lowPlace.advance(frames);
        highPlace.advance(frames);
        designCuts(false);
    }
    for (int32_t i = 0; i < frames; ++i) {
        Frame echo = core.read();
        lowCut.processStereoSmoothed(echo.left, echo.right, echo.left, echo.right);
        highCut.processStereoSmoothed(echo.left, echo.right, echo.left, echo.right);
        core.write({channels[0][i], channels[1][i]}, echo);
        channels[0][i] = echo.left;
        channels[1][i] = echo.right;
    }
}

}  // namespace Zel::H3M
