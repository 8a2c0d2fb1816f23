/*
 * Compresses each echo inside the feedback loop and filters the echoes only on the way out. The
 * base class handles the common rows, the times and ping-pong; this class adds its filter and
 * compressor, prepares them after the base and passes them the values of their own rows. Per
 * sample the path is read, compress, write back, output.
 */
#include "engine/effects/delay/DJDelay.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeStyleMix filterType{"Low", "High"};
}

const kxParameterInfo DJDelay::parameters[] = {
    {Sync, "Sync", 0, 1.0f, "Sync", &SharedTypes::onOff},
    {Time, "Time", 0, noteValue(8), "Time", &timeType},
    {Feedback, "Feedback", 0, 0.7f, "Feedback", &SharedTypes::percent},
    {LowCut, "LowCut", 0, 0.5f, "Low Cut", &SharedTypes::lowFrequency, "Each echo is thinner"},
    {HighCut, "HighCut", 0, 0.8f, "High Cut", &SharedTypes::highFrequency, "Each echo is duller"},
    {Mix, "Mix", 0, 0.4f, "Mix", &SharedTypes::percent},
    {Filter, "Filter", 0, 0.5f, "Filter", &filterType, "Left lets lows pass, right lets highs pass"},
    {Resonance, "Resonance", 0, 0.3f, "Resonance", &SharedTypes::percent},
    {Squash, "Squash", 0, 0.5f, "Squash", &SharedTypes::percent, "How tightly loud echoes are held"},
    {PingPong, "PingPong", 0, 0.0f, "Ping-Pong", &SharedTypes::onOff, "Echoes change sides"},
};

void DJDelay::build() {
    DelayEffect::build();
    filter.prepare(sampleRate);
    filter.setBypassed(false);
    compressor.prepare(context);
}

void DJDelay::setParameter(int32_t index, float value) {
    DelayEffect::setParameter(index, value);
    if (index == Filter) filter.setPosition(value);
    if (index == Resonance) filter.setResonance(value);
    if (index == Squash) compressor.setSquash(value);
}

void DJDelay::makeWet(float* const* channels, int32_t frames) {
    core.beginRun(smoothingSpeed());
    for (int32_t i = 0; i < frames; ++i) {
        Frame echo = core.read();
        compressor.process(echo.left, echo.right);
        // The input must be stored before the next two lines overwrite it with the echo, as both
        // use the same buffers.
        core.write({channels[0][i], channels[1][i]}, echo);
        channels[0][i] = echo.left;
        channels[1][i] = echo.right;
    }
    // Runs after the loop, so the filter colours the output once and does not build up over the
    // repeats.
    filter.process(channels, channels, frames);
}

}  // namespace Zel::H3M
