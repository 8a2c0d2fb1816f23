/*
 * Plays a sample like a record moved by hand: a key picks a pair of curves, one for the position
 * of the record and one for its level. Edits never change a curve set in place; they copy the
 * latest set, alter the copy and publish it. Playback adopts the newest set when a note starts or
 * when nothing sounds, since a playing note holds bare pointers into its set. Rendering turns each
 * step of the position curve into a move through the sample, and filters and fades what is read
 * there.
 */
#include "engine/instruments/classic/scratcher/Scratcher.h"

#include <algorithm>
#include <cmath>

#include "engine/instruments/classic/scratcher/DefaultScratches.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/parameters/ParameterNamePool.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/samples/Sample.h"
#include "engine/util/StringProperty.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeExp speedType{10.0f, 1000.0f, "%", "%.0f"};  // the pattern plays at 35 to 283 %
const kxParameterTypeFloat pitchType{-24.0f, 24.0f, "%+.2f", "semi"};

struct ParameterTable {
    // Fills the rows for slot texts in the order position, fade, name. placeOf takes indices apart
    // by the same order, so both have to change together.
    ParameterTable() {
        int32_t index = Scratcher::FirstSlotText;
        for (int32_t slot = 0; slot < Scratcher::slotCount; ++slot) {
            // Pads to three digits: slot 7 becomes 1007, then 007, and its position key is
            // Pos_007.
            const std::string digits = std::to_string(1000 + slot).substr(1);
            for (const char* stem : {"Pos_", "Fade", "Name"}) {
                rows[index] = {index, keys.intern(stem + digits), ParameterGroup::text};
                ++index;
            }
        }
    }

    ParameterNamePool keys;
    kxParameterInfo rows[Scratcher::parameterCount] = {
        {Scratcher::Level, "Level", 0, 0.5f, "Level", &SharedTypes::levelTo12dB},
        {Scratcher::Start, "Start", 0, 0.0f, "Start", &SharedTypes::percent},
        {Scratcher::Speed, "Speed", 0, 0.5f, "Speed", &speedType},
        {Scratcher::Pitch, "Pitch", 0, 0.5f, "Pitch", &pitchType},
        {Scratcher::VelPitch, "VelPitch", 0, 0.5f, "Velocity To Pitch", &SharedTypes::percent},
        {Scratcher::Content, "Content", ParameterGroup::text},
    };
};
const ParameterTable parameters;

struct SlotPlace {
    int32_t slot, which;
};

std::optional<SlotPlace> placeOf(uint32_t property) {
    if (property < Scratcher::FirstSlotText || property >= Scratcher::parameterCount) return {};
    const int32_t index = int32_t(property) - Scratcher::FirstSlotText;
    // With three texts to a slot, an offset of 7 is slot 2 and its text 1, the fade.
    return SlotPlace{index / Scratcher::textsPerSlot, index % Scratcher::textsPerSlot};
}

float finiteOrZero(float value) {
    return std::isfinite(value) ? value : 0.0f;
}

// Silence beyond both ends. Only a stereo file has a right channel.
float readSample(const Sample& sample, double position, int32_t side) {
    // Interpolation also reads the following frame, so the last frame can't be a starting point:
    // of 100 frames, positions below 99 are readable.
    if (position < 0.0 || position >= double(sample.frames - 1)) return 0.0f;
    const auto frame = size_t(position);
    const auto stride = size_t(sample.channels);
    const size_t index = frame * stride + size_t(stride == 2 ? side : 0);
    const int16_t* integers = sample.getIntegers();
    const auto at = [&](size_t i) {
        // The factor is 1/32768, which brings 16-bit values into the range -1 to 1.
        return integers ? float(integers[i]) * 0x1p-15f : sample.getFloats()[i];
    };
    return at(index) + (at(index + stride) - at(index)) * float(position - double(frame));
}

}  // namespace

Scratcher::Scratcher(kxDSP_Parent* owner, H3ProcessContext* context)
    : Instrument(owner, context),
      record(owner, [](H3ContentItem& item) { return item.asSample() != nullptr; }),
      patterns(defaultPatterns()) {
    registerParameters(parameters.rows, Content, parameterCount);
    for (const DefaultScratch& scratch : defaultScratches) {
        names[scratch.key] = scratch.name;
        // Relaxed order is enough, as no other thread can reach the object during construction.
        hasPattern[scratch.key].store(true, std::memory_order_relaxed);
    }
}

void Scratcher::Patterns::set(int32_t slot, int32_t which, std::optional<ScratchCurve> curve) {
    // The shared pointer keeps the curve alive and the table holds its bare address. A copied set
    // shares ownership, so its table entries stay valid when the set it came from is gone.
    owned[slot][which] = curve ? std::make_shared<const ScratchCurve>(std::move(*curve)) : nullptr;
    table[size_t(slot)][size_t(which)] = owned[slot][which].get();
}

std::unique_ptr<Scratcher::Patterns> Scratcher::defaultPatterns() {
    auto defaults = std::make_unique<Patterns>();
    for (const DefaultScratch& scratch : defaultScratches) {
        defaults->set(scratch.key, Position,
                      ScratchCurve{{scratch.position.begin(), scratch.position.end()}});
        defaults->set(scratch.key, Fade, ScratchCurve{{scratch.fade.begin(), scratch.fade.end()}});
    }
    return defaults;
}

bool Scratcher::setProperty(uint32_t code, const void* data, int32_t size) {
    if (code == Content) return record.load(data, size);
    if (code == replaceCurve)
        return data && size >= int32_t(sizeof(CurveRecord)) &&
               setCurve(*static_cast<const CurveRecord*>(data));
    const std::optional<SlotPlace> place = placeOf(code);
    if (!place || !data) return false;
    std::string text;
    setStringProperty(text, data, size);
    if (place->which == Name) {
        names[place->slot] = std::move(text);
        return true;
    }
    std::optional<ScratchCurve> curve = ScratchCurve::fromText(text);
    // Unusable text leaves the present curve in place.
    if (!curve) return false;
    publishCurve(place->slot, place->which, std::move(curve));
    return true;
}

bool Scratcher::setCurve(const CurveRecord& edit) {
    if (edit.slot < 0 || edit.slot >= slotCount || (edit.which != Position && edit.which != Fade))
        return false;
    std::optional<ScratchCurve> copy;
    // A null curve clears the entry and stops the key from starting notes.
    if (edit.curve) {
        // renderNote reads the last point of the fade curve, so an empty curve must not get
        // through.
        if (edit.curve->points.empty() || edit.curve->points.size() > ScratchCurve::maxPoints) return false;
        copy = *edit.curve;
        for (ScratchCurve::Point& point : copy->points)
            point = {finiteOrZero(point.x), finiteOrZero(point.y), finiteOrZero(point.bend)};
    }
    publishCurve(edit.slot, edit.which, std::move(copy));
    return true;
}

void Scratcher::publishCurve(int32_t slot, int32_t which, std::optional<ScratchCurve> curve) {
    // Starts from a copy of the latest set, so the other slots keep their curves and a playing
    // note's set stays untouched.
    auto next = std::make_unique<Patterns>(patterns.latest());
    next->set(slot, which, std::move(curve));
    const bool isComplete = next->owned[slot][Position] && next->owned[slot][Fade];
    patterns.publish(std::move(next));
    // Stored after publishing, so a note start that sees the flag also finds the set. A key counts
    // as playable when both curves are there.
    hasPattern[slot].store(isComplete, std::memory_order_release);  // pairs with the acquire in startNote
}

const void* Scratcher::getProperty(uint32_t code, int32_t* size) {
    if (code == Content) return record.getPath(size);
    const CurveTable& table = patterns.latest().table;
    if (code == curveTable) {
        *size = sizeof(table);
        // Hands out the table inside the current set, not a copy; a later edit publishes a
        // different one.
        return &table;
    }
    *size = 0;
    const std::optional<SlotPlace> place = placeOf(code);
    if (!place) return nullptr;
    if (place->which == Name) return getStringProperty(names[place->slot], size);
    const ScratchCurve* curve = table[size_t(place->slot)][size_t(place->which)];
    if (!curve) return nullptr;
    // A member holds the text because the caller gets a pointer to it. The next request for a
    // curve overwrites it.
    curveText = curve->toText();
    *size = int32_t(curveText.size());
    return curveText.c_str();
}

bool Scratcher::prepare(H3ProcessContext* newContext) {
    note = {};
    cartridges[0] = cartridges[1] = {};
    bendRatio = 1.0f;
    gain = 0.0f;
    return Instrument::prepare(newContext);
}

void Scratcher::idle() {
    patterns.collect();
    kxDSP::idle();
}

bool Scratcher::play(const H3Event& event) {
    switch (event.kind()) {
        case EventKind::NoteOn:
            startNote(event);
            return true;
        case EventKind::NoteOff:
            // Only the target level drops. The note keeps its sample and curves, so renderNote can
            // fade it out without a click. The key isn't compared, since one note plays at a time.
            note.level = 0.0f;
            return true;
        case EventKind::PitchBend:  // always an octave, whatever the patch's range
            bendRatio = ratioOfSemitones(12.0f * event.bend + event.fine);
            return true;
        case EventKind::Controller:
            if (event.key == Controller::allSoundOff || event.key == Controller::allNotesOff)
                note.level = 0.0f;
            return true;
        default:
            return false;
    }
}

void Scratcher::startNote(const H3Event& event) {
    H3ContentItem* const item = record.current();
    if (!item || event.key >= slotCount) return;
    // A key without a pattern leaves the playing note alone, and with it the patterns that it reads.
    if (!hasPattern[event.key].load(std::memory_order_acquire)) return;  // pairs with publishCurve
    // Replaces the set that the previous note points into, so from here on the note must be
    // overwritten or cleared on each path.
    patterns.adopt([](const Patterns&) {});
    const auto [positionCurve, fadeCurve] = patterns.get().table[event.key];
    if (!positionCurve || !fadeCurve) {  // emptied at this very moment
        note = {};
        gain = 0.0f;
        return;
    }

    const float semitones = float(event.transpose) + event.fine;
    // Velocity 64 is neutral. With VelPitch at 0.5, velocity 96 gives 32 * 0.5 / 32 = half an
    // octave up.
    const float velocityOctaves = float(event.velocity - 64) * getParameter(VelPitch) / 32.0f;
    // Overwrites the whole note, which also restarts its beats and cursors. The gain is left as it
    // is, so the level glides on from the previous note.
    note = {item->asSample(), positionCurve, fadeCurve};
    note.framesPerSecond = ratioOfSemitones(12.0f * velocityOctaves + semitones) * note.sample->sampleRate;
    note.frame = double(note.sample->frames) * getParameter(Start);
    note.level = 0.5f * event.gain;
}

bool Scratcher::isSounding() const {
    // The level covers a note whose gain is still rising from 0, and the gain covers one that is
    // fading after its release.
    return note.level + std::abs(gain) >= 1e-6f;
}

void Scratcher::render(const AudioSlice& slice) {
    if (isSounding()) {
        slice.setSounding();
        renderNote(slice.left(), slice.right(), slice.frames);
    } else {
        // The note is cleared before adopting, as its curve pointers belong to the set that is
        // about to be replaced.
        note = {};
        patterns.adopt([](const Patterns&) {});
    }
    // A replaced record stays as long as the note still reads from it.
    record.releaseReplaced([this](const H3ContentItem* item) { return item == note.sample; });
}

// After the last point the record stands still.
float Scratcher::nextPositionStep() {
    const std::optional<float> value = note.positionCurve->valueAt(note.beats, note.positionCursor);
    // Returns the change since the last call and stores the new value: from 0.4 to 0.5 gives 0.1.
    return value ? *value - std::exchange(note.lastCurveValue, *value) : 0.0f;
}

float Scratcher::Cartridge::process(float input, float coefficient, float dcCoefficient) {
    // A two-stage low-pass whose coefficient follows the speed of the record. The tiny offset
    // keeps the state from sinking into denormal numbers, which are slow to compute. At a
    // coefficient of 0 the low-pass freezes and the DC blocker lets the output die away.
    inner += coefficient * (input + 1e-8f - inner - low);
    low += coefficient * inner;
    const float output = low - dc;
    dc += dcCoefficient * output;
    return output;
}

void Scratcher::renderNote(float* left, float* right, int32_t frames) {
    const float inverseRate = context->inverseSampleRate;
    const float speed = std::exp((getParameter(Speed) - 0.5f) * 2.07944f);
    const float pitch = std::exp((getParameter(Pitch) - 0.5f) * 2.77259f);
    const auto beatsPerSecond = float(context->tempo / 60.0);
    const double beatsPerFrame = double(speed) * context->tempo / (60.0 * context->sampleRate);
    // One unit of the position curve is one beat's worth of sample: 44100 frames per second at 120
    // BPM make 22050. Dividing by speed keeps the pitch when the pattern runs faster, because the
    // steps per frame grow by the same factor. A tempo of 0 stops the record instead of dividing
    // by zero.
    const float framesPerUnit =
        beatsPerSecond > 0.0f ? pitch / speed * note.framesPerSecond * bendRatio / beatsPerSecond : 0.0f;
    // Squared with a factor of 4, so the middle of the control is a gain of 1 and the top is 4,
    // about 12 dB.
    const float level = 4.0f * getParameter(Level) * getParameter(Level) * note.level;
    const float smoothing = 100.0f * inverseRate;  // of the gain, and the DC blocker's coefficient
    const float lastFade = note.fadeCurve->points.back().y;
    const Sample& sample = *note.sample;

    for (int32_t i = 0; i < frames; ++i) {
        note.beats += beatsPerFrame;
        // A non-finite step added to note.frame would spoil the position for the rest of the note,
        // so it counts as no movement.
        const float move = finiteOrZero(framesPerUnit * nextPositionStep());
        // The fade holds its final value after the last point, while the position step drops to 0.
        const float fade = note.fadeCurve->valueAt(note.beats, note.fadeCursor).value_or(lastFade);
        note.frame += move;
        // The slower the record moves, the duller it sounds: with equal sample rates, a quarter of
        // a frame per output frame gives 0.25, and full speed or more opens the filter completely.
        const float openness = std::min(1.0f, std::abs(move) * sample.sampleRate * inverseRate);
        gain += finiteOrZero((level * fade - gain) * smoothing);
        left[i] += gain * cartridges[0].process(readSample(sample, note.frame, 0), openness, smoothing);
        right[i] += gain * cartridges[1].process(readSample(sample, note.frame, 1), openness, smoothing);
    }
}

}  // namespace Zel::H3M
