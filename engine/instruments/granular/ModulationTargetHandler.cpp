/*
 * Turns one voice's sources into offsets on the normalised parameters. A note calls setNote and
 * then start, which already applies the slots; after that, tick refreshes the random values,
 * envelopes and LFOs before applySlots rebuilds the targets from them. Envelope times, random
 * skews and slot amounts are read through valueOf, so the modulation feeds back into itself with
 * the offsets of the previous pass. The LFO parameters stay out of that loop.
 */
#include "engine/instruments/granular/ModulationTargetHandler.h"

#include "engine/blocks/modulators/SongTime.h"

namespace Zel::H3M::Granular {

void ModulationTargetHandler::setNote(int32_t key, int32_t velocity) {
    sources[Note] = float(key) / 127.0f;
    sources[Velocity] = float(velocity) / 127.0f;
}

// The envelopes start last, because the slots may modulate their times.
void ModulationTargetHandler::start() {
    // The last note's offsets go first, because drawRandom reads its skew through valueOf.
    targets = {};
    for (int32_t random = 0; random < randomCount; ++random) drawRandom(random);
    // The envelopes haven't started yet, so their levels from the last note must not reach the
    // slots below.
    std::fill_n(sources + Envelope1, envelopeCount, 0.0f);
    for (int32_t lfo = 0; lfo < lfoCount; ++lfo) {
        startLfo(lfo);
        tickLfo(lfo);
    }
    applySlots();
    for (int32_t envelope = 0; envelope < envelopeCount; ++envelope)
        envelopes[envelope].startEnvelope(envelopeSettings(envelope));
}

void ModulationTargetHandler::tick() {
    for (int32_t random = 0; random < randomCount; ++random)
        if (!shared.isOn(randomModeParameter(random, RandomMode::NoteOn))) drawRandom(random);
    for (int32_t index = 0; index < envelopeCount; ++index) {
        CurveEnvelope& envelope = envelopes[index];
        envelope.updateEnvelope(envelopeSettings(index));
        // The voice advances the amplitude envelope, so its value is only read here; calling next
        // would push it a step too far.
        sources[Envelope1 + index] = index == 0 ? envelope.getRampValue() : envelope.next();
    }
    for (int32_t lfo = 0; lfo < lfoCount; ++lfo) tickLfo(lfo);
    applySlots();
}

void ModulationTargetHandler::keyUp() {
    for (CurveEnvelope& envelope : envelopes) envelope.keyUp();
}

CurveEnvelope::Settings ModulationTargetHandler::envelopeSettings(int32_t envelope) const {
    using namespace EnvelopeField;
    const auto value = [&](int32_t field) { return valueOf(envelopeParameter(envelope, field)); };
    const auto seconds = [&](int32_t field) { return envelopeTimeType.toPlain(value(field)); };
    const bool isAmp = envelope == 0;
    const float delay = isAmp ? 0.0f : seconds(Delay);
    const float attack = seconds(Attack), decay = seconds(Decay), release = seconds(Release);
    const int32_t mode = shared.step(envelopeParameter(envelope, Mode));
    const int32_t sync = shared.step(envelopeParameter(envelope, TempoSync));

    // Counts are in steps of whoever advances the envelope: samples for the amplitude one, ticks
    // for the others. At 48 kHz a decay of 0.5 s is 24000 samples or 375 ticks.
    double rate = shared.context->sampleRate / float(isAmp ? 1 : tickSamples);
    // One pass takes one note value, unless the song has no tempo.
    if (mode != CurveEnvelope::Adsr && sync > 0 && shared.context->tempo > 0.0) {
        // One factor scales all stages, which keeps their proportions. At 120 bpm and one cycle
        // per beat a pass lasts 0.5 s, so stages that add up to 2 s shrink to a quarter. Sync 0
        // means off, hence the index minus one.
        const double passSeconds =
            60.0 / (shared.context->tempo * synthDivisions.cyclesPerBeat[size_t(sync - 1)]);
        rate *= passSeconds / (delay + attack + decay + release);
    }
    // A field of 0 gives 0.5, the middle gives 0.25 and 1 gives 0.
    const auto curve = [&](int32_t field) { return RisingCurve::bent((1.0f - value(field)) * 0.5f); };
    return {.mode = mode,
            .delay = toCount(delay * rate),
            .attack = toCount(attack * rate),
            .decay = toCount(decay * rate),
            .release = toCount(release * rate),
            .sustain = value(Sustain),
            .attackCurve = curve(AttackCurve),
            .decayCurve = curve(DecayCurve),
            .releaseCurve = curve(ReleaseCurve)};
}

// Delay, ramp and step values are read only when a note starts, so a later change waits for the
// next start; tickLfo reads the rest at each tick.
void ModulationTargetHandler::startLfo(int32_t lfo) {
    const auto ticksOf = [&](int32_t field) {
        return int32_t(lfoTimeType.toPlain(shared.value(lfoParameter(lfo, field))) *
                       shared.context->sampleRate / tickSamples);
    };
    lfos[lfo].restart(ticksOf(LfoField::Delay), ticksOf(LfoField::Ramp));
    for (int32_t step = 0; step < LfoState::mostSteps; ++step)
        lfos[lfo].setStep(step, shared.step(lfoExtraParameter(lfo, LfoExtra::FirstStep + step)));
}

// The LFOs read their parameters without modulation, although the slots list them as targets.
void ModulationTargetHandler::tickLfo(int32_t lfo) {
    const float speed = shared.value(lfoParameter(lfo, LfoField::Speed));
    const bool isSynced = shared.isOn(lfoExtraParameter(lfo, LfoExtra::Sync));
    const float hz = isSynced ? synthDivisions.hzAt(speed, *shared.context) : lfoRateType.toPlain(speed);
    LfoState& state = lfos[lfo];
    // Cycles per tick, not per sample: 5 Hz at 48 kHz is 5 * 64 / 48000, about 0.0067.
    state.setRate(hz * tickSamples * shared.context->inverseSampleRate);
    state.setShape(shared.step(lfoParameter(lfo, LfoField::Shape)));
    state.setStepCount(shared.step(lfoParameter(lfo, LfoField::Steps)));
    state.setOneShot(shared.isOn(lfoExtraParameter(lfo, LfoExtra::OneShot)));
    sources[Lfo1 + lfo] = state.tick();
}

void ModulationTargetHandler::drawRandom(int32_t random) {
    const auto fourthPower = [](float x) { return (x * x) * (x * x); };
    // Skew runs from -1 to 1, and 0 leaves the draw as it is. A draw of 0.5 becomes 0.9375 at skew
    // 1 and 0.0625 at skew -1.
    const float skew = 2.0f * valueOf(FirstRandomSkew + random) - 1.0f, even = whiteNoiseUnipolar();
    const float value = skew > 0.0f ? even * (1.0f - skew) + skew * (1.0f - fourthPower(1.0f - even))
                                    : even * (1.0f + skew) - skew * fourthPower(even);
    const bool isBoolean = shared.isOn(randomModeParameter(random, RandomMode::Boolean));
    sources[Random1 + random] = isBoolean ? float(value >= 0.5f) : value;
}

// A slot's amount can be a target itself, and follows one tick later.
void ModulationTargetHandler::applySlots() {
    constexpr float scales[] = {1.0f, 0.1f, 0.01f};
    sources[ModWheel] = shared.modWheel;
    // A wheel at rest gives 0.5, so with min 0 and max 1 a Positive slot shifts its target even
    // then, while a Bipolar one gives 0.
    sources[PitchWheel] = (shared.bend + 1.0f) * 0.5f;
    // Read before the targets are cleared, so that all slots see amounts from the same pass,
    // whatever their place in the list.
    float amounts[slotCount];
    for (int32_t slot = 0; slot < slotCount; ++slot) amounts[slot] = valueOf(FirstAmount + slot);

    targets = {};
    for (int32_t slot = 0; slot < slotCount; ++slot) {
        const auto step = [&](int32_t field) { return shared.step(slotParameter(slot, field)); };
        const auto value = [&](int32_t field) { return shared.value(slotParameter(slot, field)); };
        if (value(SlotField::Enabled) <= 0.5f || step(SlotField::Source) == None) continue;
        const float min = value(SlotField::Min), max = value(SlotField::Max);
        // With min 0, max 1 and a source at 0.75 the four types give 0.75, -0.75, 0.5 and -0.25,
        // in the order of SlotType. A min above max turns the source upside down.
        float offset = min + (max - min) * sources[step(SlotField::Source)];
        if (step(SlotField::Type) == Negative) offset = -offset;
        if (step(SlotField::Type) == Bipolar) offset = 2.0f * offset - 1.0f;
        if (step(SlotField::Type) == Reversed) offset -= 1.0f;
        // Slots on the same target add up without a limit here; valueOf clamps after adding the
        // parameter's own value.
        targets[size_t(step(SlotField::Target))] += offset * scales[step(SlotField::Scale)] * amounts[slot];
    }
}

}  // namespace Zel::H3M::Granular
