/*
 * Takes the audible echoes from an early tap on the delay line and blurs them, while the feedback
 * circulates unblurred. The tap leads the beat by the diffuser's own delay, so a change of time or
 * of cloud size recomputes it.
 */
#include "engine/effects/delay/DiffuserDelay.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

const kxParameterInfo DiffuserDelay::parameters[] = {
    {Sync, "Sync", 0, 1.0f, "Sync", &SharedTypes::onOff},
    {Time, "Time", 0, noteValue(9), "Time", &timeType},
    {Feedback, "Feedback", 0, 0.5f, "Feedback", &SharedTypes::percent},
    {LowCut, "LowCut", 0, 0.45f, "Low Cut", &SharedTypes::lowFrequency, "Each echo is thinner"},
    {HighCut, "HighCut", 0, 0.6f, "High Cut", &SharedTypes::highFrequency, "Each echo is duller"},
    {Mix, "Mix", 0, 0.35f, "Mix", &SharedTypes::percent},
    {Density, "Density", 0, 0.8f, "Density", &SharedTypes::percent, "From a clear echo to a cloud"},
    {CloudSize, "CloudSize", 0, 0.6f, "Cloud Size", &SharedTypes::cloudSize},
};

void DiffuserDelay::build() {
    DelayEffect::build();
    diffuser.prepare(sampleRate);
    early.prepare(sampleRate);
}

void DiffuserDelay::settle() {
    DelayEffect::settle();
    diffuser.settle();
    early.settle();
    early.forget();
}

void DiffuserDelay::setParameter(int32_t index, float value) {
    DelayEffect::setParameter(index, value);
    if (index == Density) diffuser.setDensity(value);
    if (index == CloudSize) {
        diffuser.setSize(SharedTypes::cloudSize.toPlain(value) * 0.001f);
        // The new size may alter the diffuser's delay, on which the tap position depends.
        updateTimes();
    }
}

void DiffuserDelay::updateTimes() {
    DelayEffect::updateTimes();
    // For an echo time of 22050 samples and a diffuser delay of 1000, the tap is set to 21049.
    // When the diffuser takes longer than the echo time, the tap stops at 0.
    early.set(0, std::max(int32_t(delayOf(Time) + 0.5f) - diffuser.getDelay(), 1) - 1);
}

void DiffuserDelay::makeWet(float* const* channels, int32_t frames) {
    core.beginRun(smoothingSpeed());
    diffuser.beginRun();
    for (int32_t i = 0; i < frames; ++i) {
        Frame cloud = {early.read(0, core.getLeft()), early.read(0, core.getRight())};
        diffuser.process(cloud.left, cloud.right);
        // The loop gets core.read() and not the cloud, so repeats don't gather more blur with each
        // pass.
        core.write({channels[0][i], channels[1][i]}, core.read());
        early.next();
        channels[0][i] = cloud.left;
        channels[1][i] = cloud.right;
    }
}

}  // namespace Zel::H3M
