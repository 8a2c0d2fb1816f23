/*
 * Runs echoes through a diffuser and a compressor inside the feedback loop, and through a vibrato
 * and a ducker outside it. What is inside works on each repeat again, so echoes dissolve more and
 * more; what is outside touches just the sound that is heard. Parameters go to these effects
 * through setParameter and forward, and updateTimes shortens the delay lines by the time that the
 * diffuser adds.
 */
#include "engine/effects/delay/ProDelay.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeExp rateType{0.5f, 20, "Hz", "%.2f"};
}  // namespace

const kxParameterInfo ProDelay::parameters[] = {
    {Sync, "Sync", 0, 1.0f, "Sync", &SharedTypes::onOff},
    {Time, "Time", 0, noteValue(9), "Time", &timeType},
    {Feedback, "Feedback", 0, 0.5f, "Feedback", &SharedTypes::percent},
    {LowCut, "LowCut", 0, 0.45f, "Low Cut", &SharedTypes::lowFrequency, "Each echo is thinner"},
    {HighCut, "HighCut", 0, 0.65f, "High Cut", &SharedTypes::highFrequency, "Each echo is duller"},
    {Mix, "Mix", 0, 0.35f, "Mix", &SharedTypes::percent},
    {PingPong, "PingPong", 0, 0.0f, "Ping-Pong", &SharedTypes::onOff, "Echoes change sides"},
    {Ratio, "Ratio", 0, 0.5f, "Left:Right", &SharedTypes::delayRatio, "Shortens the echoes of one side"},
    {Density, "Density", 0, 0.35f, "Density", &SharedTypes::percent, "How fast the echoes dissolve"},
    {CloudSize, "CloudSize", 0, 0.4f, "Cloud Size", &SharedTypes::cloudSize, "Of the first echo"},
    {ModRate, "ModRate", 0, 0.16f, "Mod Rate", &rateType},
    {ModDepth, "ModDepth", 0, 0.15f, "Mod Depth", &SharedTypes::percent,
     "How much the pitch of the echoes sways"},
    {Squash, "Squash", 0, 0.3f, "Squash", &SharedTypes::percent, "How tightly loud echoes are held"},
    {Ducking, "Ducking", 0, 0.3f, "Ducking", &SharedTypes::percent,
     "How far the echoes step back from the player"},
};

void ProDelay::build() {
    DelayEffect::build();
    diffuser.prepare(sampleRate);
    for (const int32_t index : {ModRate, ModDepth, Squash}) forward(index);  // they start settled
    vibrato.prepare(context);
    compressor.prepare(context);
    ducker.prepare(sampleRate);
    ducker.setThreshold(-20.0f);
    ducker.setRelease(0.3f);
}

void ProDelay::settle() {
    DelayEffect::settle();
    diffuser.settle();
    ducker.settle();
}

// The base class goes first, because forward reads the new value back with getParameter.
void ProDelay::setParameter(int32_t index, float value) {
    DelayEffect::setParameter(index, value);
    switch (index) {
        case CloudSize:
            diffuser.setSize(SharedTypes::cloudSize.toPlain(value) * 0.001f);
            // The size of the cloud changes the delay of the diffuser, so the lines must be set
            // again to keep the echoes in time.
            updateTimes();
            break;
        case Density:
            diffuser.setDensity(value);
            break;
        case Ducking:
            ducker.setAmount(value);
            break;
        default:
            forward(index);
            break;
    }
}

void ProDelay::forward(int32_t index) {
    const float value = getParameter(index);
    // The knob is turned into hertz and then into the share of the range from 0.5 to 20 Hz: 10 Hz
    // becomes 9.5 / 19.5, about 0.49.
    if (index == ModRate)  // the vibrato's own scale is linear
        vibrato.setParameter(DoubleVibrato::VibFlutterRate, (rateType.toPlain(value) - 0.5f) / 19.5f);
    if (index == ModDepth) vibrato.setParameter(DoubleVibrato::VibDepth, value);
    if (index == Squash) compressor.setSquash(value);
}

// The diffuser is part of the feedback loop.
void ProDelay::updateTimes() {
    const float delay = delayOf(Time);
    const Frame delays = skewed({delay, delay});
    setTimes(delays);
    const auto diffusion = float(diffuser.getDelay());
    // Line and diffuser together make up the wanted time: for 24000.4 samples and a diffusion of
    // 480, the line gets 24000 - 480 = 23520. The core raises a result below 1 to 1, so a large
    // cloud can make a very short delay longer. This call follows setTimes so that the shortened
    // times are the ones that stand.
    core.setTimes(std::floor(delays.left + 0.5f) - diffusion, std::floor(delays.right + 0.5f) - diffusion);
}

void ProDelay::makeWet(float* const* channels, int32_t frames) {
    core.beginRun(smoothingSpeed());
    diffuser.beginRun();
    ducker.beginRun(smoothingSpeed());
    for (int32_t i = 0; i < frames; ++i) {
        const Frame in = {channels[0][i], channels[1][i]};
        Frame echo = core.read();
        diffuser.process(echo.left, echo.right);
        compressor.process(echo.left, echo.right);
        // The echo goes back before the vibrato and the ducker change it. Otherwise the sway would
        // add up with each repeat, and ducking would wear down the stored echoes instead of just
        // hiding them.
        core.write(in, echo);
        vibrato.processStereoSample(echo.left, echo.right);
        // The ducker listens to the dry input, which was copied to in because the channels are
        // overwritten below.
        const float gain = ducker.next(in.left, in.right);
        channels[0][i] = echo.left * gain;
        channels[1][i] = echo.right * gain;
    }
}

}  // namespace Zel::H3M
