/*
 * Computes the output of a pickup from two sines a quarter cycle apart, both driven and modulated
 * alike, each put through a curve that peaks where the tine is nearest. update() sets smoothed
 * targets, and tick() moves them on at the control rate and runs the oscillators for every sample.
 * A running mean is subtracted to remove DC. At a note start the smoothers snap and that mean is
 * preset, in this order, since the preset reads the smoothers.
 */
#include "engine/blocks/oscillators/models/ElectricPickupModel.h"

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/PolynomialSine.h"
#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

namespace {

float wrapBipolar(float phase) {
    // Wraps from above only, as the phases here just rise: 1.3 becomes 1.3 - 2 = -0.7.
    return phase > 1.0f ? phase - 2.0f * std::floor((phase + 1.0f) * 0.5f) : phase;
}

}  // namespace

void ElectricPickupModel::start(float newSampleRate, float) {
    sampleRate = newSampleRate;
    smoothing = onePoleCoefficient(40.0f / (sampleRate / 4.0f));
    dcCoefficient = onePoleCoefficient(20.0f / sampleRate);
    clock.restart();
}

void ElectricPickupModel::update(const ModelSettings& settings) {
    drive.set(2.0f * settings.p1);
    quadratureOffset.set(0.07f * settings.p4 * settings.p4);
    offset.set(0.7f * quadratureOffset.getTarget());
    quadratureWidth.set(0.1f * settings.p3 * settings.p3 * settings.p3 + 0.002f);
    width.set(quadratureWidth.getTarget() / 4.0f);
    // The gain scales with the width, so the settled curve peaks at p2 however narrow it is.
    quadratureGain = quadratureWidth.getTarget() * settings.p2;
    gain = (quadratureWidth.getTarget() + 0.01f) * 0.2f * (1.0f - settings.p2);
    modulatorRatio = semitoneRatio(48.0f * settings.p5);
    const float modulatorFrequency = modulatorRatio * settings.frequency;
    // Fades out the modulator as it nears the end of hearing: full up to 6000 Hz, half at 13000
    // Hz, none from 20000 Hz.
    const float allowed = modulatorFrequency <= 6000.0f ? 1.0f : (20000.0f - modulatorFrequency) / 14000.0f;
    modulation.set(settings.p6 * settings.p6 * std::max(0.0f, allowed));
    clock.restart();
    if (!settings.noteStart) return;
    for (BlockSmoother* smoother :
         {&drive, &width, &quadratureWidth, &offset, &quadratureOffset, &modulation})
        smoother->snap();
    // The tine starts at its peak, so its quadrature starts at 0.
    carrierPhase = 0.5f;
    const float rest = quadratureOffset.get();
    // What the output would be with the quadrature at 0 and no modulation; starting the mean there
    // avoids a thump.
    dc = -quadratureGain / (rest * rest + quadratureWidth.get());
}

float ElectricPickupModel::tick(float frequency, float&, float&) {
    const float increment = 2.0f * frequency / sampleRate;
    if (clock.next()) {
        for (BlockSmoother* smoother :
             {&drive, &width, &quadratureWidth, &offset, &quadratureOffset, &modulation}) {
            smoother->approach(smoothing);
        }
    }
    modulatorPhase = wrapBipolar(modulatorPhase + increment * modulatorRatio);
    carrierPhase = wrapBipolar(carrierPhase + increment);
    const float modulator = polynomialSine(modulatorPhase) * modulation.get();
    const float tine = (polynomialSine(carrierPhase) + modulator) * drive.get();
    const float quadrature = (polynomialSine(wrapBipolar(carrierPhase + 0.5f)) + modulator) * drive.get();
    const float distance = tine + offset.get();
    const float quadratureDistance = quadrature + quadratureOffset.get();
    // The quadrature is largest as the tine crosses 0, so it weights the first curve most around
    // the tine's passage.
    const float out = gain * quadrature / (distance * distance + width.get()) -
                      quadratureGain / (quadratureDistance * quadratureDistance + quadratureWidth.get()) - dc;
    dc += out * dcCoefficient;
    return out;
}

}  // namespace Zel::H3M
