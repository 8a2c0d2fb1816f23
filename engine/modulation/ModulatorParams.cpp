/*
 * Translates the settings of a modulator into the units its voices work in and keeps the two
 * clocks they can start from. Rate settings end as increments per control tick and per sample,
 * either from Hz or from tempo and note value. advanceClock moves the phases once a block, and
 * changeCount tells running voices to take up new settings. Shapes come in on the message thread
 * and are handed to the audio side through newShape.
 */
#include "engine/modulation/ModulatorParams.h"

#include <cmath>

#include "engine/core/Codes.h"
#include "engine/parameters/CurveTypes.h"
#include "engine/parameters/NoteValues.h"
#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeLfoRate freeRateType{0.01f, 20.0f, "Hz"};
const kxParameterTypeLfoRate timeType{0.0f, 10.0f, "s"};
constexpr std::string_view syncedRates = "8/4|6/4|5/4|4/4|3/4|1T|2|4D|2T|4|8D|4T|8|16D|8T|16";
const kxParameterTypeString syncedRateType{syncedRates};
// Built from the same list as syncedRateType, so a step of that type is an index here. A note of 4
// beats gives 0.25 cycles per beat.
constexpr auto syncedCyclesPerBeat =
    valuesOfNotes<countOfNotes(syncedRates)>(syncedRates, [](double beats) { return 1.0 / beats; });
const kxParameterTypeString triggerType{"Off|1st|On"};
}  // namespace

void ModulatorParams::prepare(float newControlRate, H3ProcessContext* newContext) {
    // Delay, fade and increments are computed with this rate when they are set, so values from
    // before a change of rate are stale.
    controlRate = newControlRate;
    context = newContext;
    freePhase = blockIncrement = 0.0;
}

void ModulatorParams::setParameter(int32_t parameter, float value) {
    switch (parameter) {
        case On:
            on = value >= 0.5f;
            break;
        case Mode:
            stepped = value >= 0.5f;
            break;
        case Sync:
            sync.store(value >= 0.5f, std::memory_order_relaxed);
            updateRate();
            break;
        case Rate:
            rateValue = value;
            updateRate();
            break;
        case Trig:
            trigger = triggerType.toStep(value);
            break;
        case Delay:
            delayTicks = timeType.toPlain(value) * controlRate;
            break;
        case Fade:
            // The added 1 keeps a time of 0 from dividing by zero and makes the step 1, which
            // start takes as no fade.
            fadeStep = 1.0f / (timeType.toPlain(value) * controlRate + 1.0f);
            break;
        case RandomRate:
            randomRate = 1.1513f * value * value;
            break;
        case RandomDepth:
            // Reaches 2, so above a setting of 0.5 the random depth can go below zero and turn the
            // shape upside down.
            randomDepth = 2.0f * value;
            break;
        case RandomStart:
            randomStart = value;
            break;
    }
    ++changeCount;
}

void ModulatorParams::updateRate() {
    // Updated even while free, because advanceClock derives the synced phase from it regardless.
    // At a tempo of 120, 0.25 cycles per beat make 0.5 Hz.
    cyclesPerBeat = syncedCyclesPerBeat[size_t(syncedRateType.toStep(rateValue))];
    updateIncrements(sync ? context->tempo * cyclesPerBeat / 60.0 : freeRateType.toPlain(rateValue));
}

void ModulatorParams::updateIncrements(double hz) {
    tickIncrement = hz / controlRate;
    sampleIncrement = hz / context->sampleRate;
}

void ModulatorParams::notify(uint32_t flags) {
    if (flags & Transport::tempoChanged && sync) updateIncrements(context->tempo * cyclesPerBeat / 60.0);
}

void ModulatorParams::advanceClock(int32_t frames, double position) {
    adoptShape();
    const double cycles = position * cyclesPerBeat;
    // floor keeps the phase from 0 to 1 before the song's start too: -0.25 cycles become 0.75.
    syncedPhase = cycles - std::floor(cycles);
    // Adds the length of the previous block before storing that of this one, so the phase stands
    // at the start of the current block.
    freePhase = std::fmod(freePhase + blockIncrement, 1.0);
    blockIncrement = frames * sampleIncrement;
}

const kxParameterType* ModulatorParams::getRateType(bool synced) {
    if (synced) return &syncedRateType;
    return &freeRateType;
}

void ModulatorParams::setData(const void* data, int32_t size) {
    storedShape = ModulatorShape::fromData(data, size);
    newShape.write(storedShape);
}

const void* ModulatorParams::getData(int32_t* size) const {
    *size = storedShape.getSize();
    // Points into this object, so the next setData changes what the caller sees.
    return &storedShape;
}

}  // namespace Zel::H3M
