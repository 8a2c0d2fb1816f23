/*
 * Connects the host's parameters, properties and events with the voices. Values and controllers
 * are written to one shared state that all voices read, while samples and windows are prepared in
 * idle on the message thread and taken over by the audio thread at a note or the start of a slice.
 * Changing a sample therefore takes two steps: a request is only noted, then idle loads it and
 * adoptSource puts it to use. Generic work such as voice allocation is left to the base class.
 */
#include "engine/instruments/granular/GranularSynth.h"

#include <cstring>
#include <utility>

#include "engine/instruments/common/Pitch.h"
#include "engine/instruments/common/ReplaceableContent.h"

namespace Zel::H3M::Granular {

namespace {

constexpr int32_t voiceWeight = 20;
constexpr size_t voiceCount = 64;

// With or without a terminator.
std::string textOf(const void* data, int32_t size) {
    const auto* characters = static_cast<const char*>(data);
    // Stops at the first terminator or at size, whichever comes first. Null data or a size of 0 or
    // less gives an empty text.
    return characters && size > 0 ? std::string(characters, strnlen(characters, size_t(size))) : "";
}

}  // namespace

GranularSynth::GranularSynth(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3DrexSynth(owner, context, voiceWeight),
      source(contentManagerOf(owner)),
      shared{.source = source, .context = context},
      voices(voiceCount, Voice(shared)) {
    useVoices(voices);
    useParameters(parameters);
    repeatedNotes = RepeatedNotes::Steal;
}

bool GranularSynth::prepare(H3ProcessContext* newContext) {
    H3DrexSynth::prepare(newContext);
    // Reads the member that the base class has just set, so the base must be prepared first.
    shared.context = context;
    shared.glideSource = {};
    for (Voice& voice : voices) voice.setAftertouch(1.0f);
    // Must precede applyAllParameters. The reset sets the shared mod wheel to 0, and applying the
    // parameters then restores the value of ModWheelParameter.
    onResetAllControllers();
    applyAllParameters();
    return true;
}

bool GranularSynth::setProperty(uint32_t code, const void* data, int32_t size) {
    if (code == Property::contentFolder) {
        // Compares addresses, as reading the list makes the source hand out a different row. The
        // observer hears of it only in that case.
        const kxParameterInfo* const before = &source.getChoiceRow();
        source.setFolder(textOf(data, size));
        if (&source.getChoiceRow() != before) notifyObserver(ObserverCode::infoChanged, SampleFile);
    } else if (code == Property::sampleFileName) {
        source.setFileName(textOf(data, size));
    } else {
        return H3DrexSynth::setProperty(code, data, size);
    }
    return true;
}

const void* GranularSynth::getProperty(uint32_t code, int32_t* size) {
    if (code != Property::sampleFileName) return H3DrexSynth::getProperty(code, size);
    const std::string& name = source.getFileName();
    *size = int32_t(name.size());
    // Points into the source's own string, so it holds only until the name changes. The size
    // excludes the terminator.
    return name.c_str();
}

void GranularSynth::idle() {
    source.loadRequestedSample();
    const std::array shape{getParameter(GrainShapeAttack), getParameter(GrainShapeDecay),
                           getParameter(GrainShapeCurve)};
    // windowShape starts empty and differs from any shape, so the first idle builds a window.
    // Later ones do so only after one of the three values has moved.
    if (std::exchange(windowShape, shape) != shape) source.setWindow({shape[0], shape[1], shape[2]});
    H3DrexSynth::idle();
}

// Parameters

const kxParameterInfo* GranularSynth::getParameterInfo(int32_t index) const {
    if (index == SampleFile) return &source.getChoiceRow();
    for (const auto& [switchIndex, row] : syncedRows)
        if (index == row.index && isOn(switchIndex)) return &row;
    // Not checked, so the index must lie from 0 to parameterCount - 1.
    return parameters.data() + index;
}

bool GranularSynth::hasDynamicParameterInfo(int32_t index) const {
    // True whatever the switches are set to, because it tells that the row can change and not that
    // it has.
    return index == SampleFile || std::ranges::any_of(syncedRows, [index](const SyncedRow& synced) {
               return synced.row.index == index;
           });
}

bool GranularSynth::isParameterHidden(int32_t index) const {
    return index == envelopeParameter(0, EnvelopeField::Delay);
}

void GranularSynth::applyParameter(int32_t index, float value) {
    shared.values[size_t(index)] = value;
    shared.steps[size_t(index)] = stepOf(index);
    // Flipping a sync switch changes which row getParameterInfo returns for another parameter, so
    // that parameter is reported.
    for (const auto& [switchIndex, row] : syncedRows)
        if (index == switchIndex) notifyObserver(ObserverCode::infoChanged, row.index);
    switch (index) {
        case OutputVolume:
            return setVolume(0.25f * value);
        case Polyphony:
            return applyPolyphonyChoice(stepOf(index));
        case SampleFile:
            return source.requestChoice(value);
        case PitchBendUpRange:
            return passBendRange(BendDirection::Up, stepOf(index));
        case PitchBendDownRange:
            return passBendRange(BendDirection::Down, stepOf(index));
        case ModWheelParameter:
            shared.modWheel = value;
            break;
        case VaTranspose:
        case VaFineTune:
            // Either parameter needs both values. A transposition of 12 with a fine tune of 0.75
            // gives 12.5 semitones, and a fine tune of 0.5 adds nothing.
            shared.vaPitchFactor =
                ratioOfSemitones(plainOf(VaTranspose) + 2.0f * getParameter(VaFineTune) - 1.0f);
            break;
    }
}

// Events

void GranularSynth::onNoteOn(const H3NoteOn& note) {
    // Adopting first lets the note begin on the new sample. Otherwise the next render would adopt
    // it and end the grains just started.
    adoptSource();
    H3DrexSynth::onNoteOn(note);
}

void GranularSynth::onController(uint8_t controller, uint8_t value) {
    // Goes through the parameter, so that it and the shared value agree. Controller value 127
    // gives 1.
    if (controller == Controller::modWheel) setAndApply(ModWheelParameter, float(value) / 127.0f);
}

void GranularSynth::onPitchBend(const H3Event& event) {
    shared.bend = event.bend;
    shared.bendFactor = ratioOfSemitones(event.bendSemitones());
}

void GranularSynth::onChannelPressure(uint8_t pressure) {
    forEachVoice<Voice>([&](Voice& voice) { voice.setAftertouch(float(pressure) / 127.0f); });
}

void GranularSynth::onPolyPressure(uint8_t key, uint8_t pressure) {
    forEachVoice<Voice>([&](Voice& voice) {
        if (voice.note.key == key) voice.setAftertouch(float(pressure) / 127.0f);
    });
}

void GranularSynth::onResetAllControllers() {
    onPitchBend({});
    shared.modWheel = 0.0f;
    setSustain(false);
}

// Rendering

void GranularSynth::render(const AudioSlice& slice) {
    adoptSource();
    H3DrexSynth::render(slice);
}

void GranularSynth::adoptSource() {
    // Grains that still play were begun on the previous sample. A new window alone does not end
    // them.
    if (source.adopt()) forEachVoice<Voice>([](Voice& voice) { voice.endGrains(); });
}

bool GranularSynth::postProcess(float* left, float* right, int32_t frames, bool hasSound) {
    applyVolume(left, right, frames, hasSound);
    return hasSound;
}

}  // namespace Zel::H3M::Granular
