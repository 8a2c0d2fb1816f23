/*
 * Lowers the echoes by a gain that the Ducker derives from the dry input. For each sample the
 * input sets the gain, the echo is read and scaled, and the scaled echo goes both to the output
 * and back into the core. The three ducking rows go straight to the Ducker, while times, cuts,
 * feedback and ping-pong are left to the base.
 */
#include "engine/effects/delay/DynamicDelay.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeFloat thresholdType{-48, 0, "%.1f", "dB"};
const kxParameterTypeExp releaseType{0.05f, 2.0f, "s"};
}  // namespace

const kxParameterInfo DynamicDelay::parameters[] = {
    {Sync, "Sync", 0, 1.0f, "Sync", &SharedTypes::onOff},
    {Time, "Time", 0, noteValue(8), "Time", &timeType},
    {Feedback, "Feedback", 0, 0.55f, "Feedback", &SharedTypes::percent},
    {LowCut, "LowCut", 0, 0.45f, "Low Cut", &SharedTypes::lowFrequency, "Each echo is thinner"},
    {HighCut, "HighCut", 0, 0.65f, "High Cut", &SharedTypes::highFrequency, "Each echo is duller"},
    {Mix, "Mix", 0, 0.35f, "Mix", &SharedTypes::percent},
    {Ducking, "Ducking", 0, 0.8f, "Ducking", &SharedTypes::percent, "How far the echoes step back"},
    {Threshold, "Threshold", 0, 0.6f, "Threshold", &thresholdType,
     "Level at which they are all the way back"},
    {Release, "Release", 0, 0.5f, "Release", &releaseType, "Time in which they come forward"},
    {PingPong, "PingPong", 0, 0.0f, "Ping-Pong", &SharedTypes::onOff, "Echoes change sides"},
};

void DynamicDelay::build() {
    DelayEffect::build();
    // Must precede a Release setting, whose coefficient is computed from this sample rate.
    ducker.prepare(sampleRate);
}

void DynamicDelay::settle() {
    DelayEffect::settle();
    ducker.settle();
}

void DynamicDelay::setParameter(int32_t index, float value) {
    DelayEffect::setParameter(index, value);
    if (index == Ducking) ducker.setAmount(value);
    if (index == Threshold) ducker.setThreshold(thresholdType.toPlain(value));
    if (index == Release) ducker.setRelease(releaseType.toPlain(value));
}

void DynamicDelay::makeWet(float* const* channels, int32_t frames) {
    core.beginRun(smoothingSpeed());
    ducker.beginRun(smoothingSpeed());
    for (int32_t i = 0; i < frames; ++i) {
        const Frame in = {channels[0][i], channels[1][i]};
        const float gain = ducker.next(in.left, in.right);
        Frame echo = core.read();
        // Scaling before the write keeps the loss in the loop: with a gain of 0.2 held over two
        // passes, ducking alone brings an echo down to 0.04, and it does not regain its level in
        // the next pause.
        echo = {echo.left * gain, echo.right * gain};
        core.write(in, echo);
        channels[0][i] = echo.left;
        channels[1][i] = echo.right;
    }
}

}  // namespace Zel::H3M
