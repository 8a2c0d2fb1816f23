/*
 * Turns held keys and drawbar settings into one weight per wheel and leaves the sound to the
 * wheels. Key events and parameter changes mark the weights as stale, and the next render computes
 * them once for all changes since. Before that, render adopts a newly loaded bank, because the
 * ramp between weights is measured in frames of the bank. Pitch bend touches no weight, only the
 * speed at which the bank is read.
 */
#include "engine/instruments/classic/organ/TonewheelOrgan.h"

#include <algorithm>
#include <cmath>

#include "engine/instruments/common/Pitch.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeInt drawbarType{0, 8};

const kxParameterInfo parameters[TonewheelOrgan::parameterCount] = {
    {0, "Drawbar1", 0, 0.0f, "16'", &drawbarType},
    {1, "Drawbar2", 0, 0.0f, "5 1/3'", &drawbarType},
    {2, "Drawbar3", 0, 1.0f, "8'", &drawbarType},
    {3, "Drawbar4", 0, 0.0f, "4'", &drawbarType},
    {4, "Drawbar5", 0, 0.0f, "2 2/3'", &drawbarType},
    {5, "Drawbar6", 0, 0.0f, "2'", &drawbarType},
    {6, "Drawbar7", 0, 0.0f, "1 3/5'", &drawbarType},
    {7, "Drawbar8", 0, 0.0f, "1 1/3'", &drawbarType},
    {8, "Drawbar9", 0, 0.0f, "1'", &drawbarType},
    {TonewheelOrgan::Leakage, "Leakage", 0, 0.0f, "Leakage", &SharedTypes::percent},
    {TonewheelOrgan::KeyClick, "KeyClick", 0, 0.0f, "Key Click", &SharedTypes::onOff},
    {TonewheelOrgan::Content, "Content", ParameterGroup::text},
};

// Distance from the played key, in the order of the drawbar parameters.
constexpr int32_t drawbarSemitones[TonewheelOrgan::drawbarCount] = {-12, 7, 0, 12, 19, 24, 28, 31, 36};
constexpr float weightOfStep[] = {0, 100, 140, 200, 280, 400, 560, 790, 1120};  // 3 dB apart
constexpr float clicklessSeconds = 0.005f;

// An item without data counts as zero bytes, which the size check in read refuses.
std::optional<TonewheelBank> readBank(const H3ContentItem& item) {
    return TonewheelBank::read({item.getData(), item.getData() ? item.getSize() : 0});
}

// Notes beyond the wheels fold back by octaves.
float& weightOfNote(Tonewheels::Weights& weights, int32_t note) {
    const int32_t raised = note + 12;  // never negative
    // Note 24 gives 36 / 12 - 1 - 2 = 0, the first wheel of group 0. Note 23 gives -1, and the
    // clamp makes it wheel 0 of group 11, one octave higher.
    const int32_t octave = raised / 12 - 1 - TonewheelBank::lowestNote / 12;
    return weights[size_t(raised % 12)][size_t(std::clamp(octave, 0, TonewheelBank::wheelsPerGroup - 1))];
}

}  // namespace

TonewheelOrgan::TonewheelOrgan(kxDSP_Parent* owner, H3ProcessContext* context)
    : Instrument(owner, context),
      bankFile(owner, [](H3ContentItem& item) { return readBank(item).has_value(); }) {
    registerParameters(parameters, Content, parameterCount);
}

bool TonewheelOrgan::setProperty(uint32_t code, const void* data, int32_t size) {
    return code == Content && bankFile.load(data, size);
}

const void* TonewheelOrgan::getProperty(uint32_t code, int32_t* size) {
    return code == Content ? bankFile.getPath(size) : kxDSP::getProperty(code, size);
}

bool TonewheelOrgan::prepare(H3ProcessContext* newContext) {
    // The adopted bank stays, so only the wheels' positions, weights and resampling state start
    // afresh.
    wheels = {};
    heldKeys.allNotesOff();
    weightsAreStale = true;
    return Instrument::prepare(newContext);
}

void TonewheelOrgan::setParameter(int32_t index, float value) {
    kxDSP::setParameter(index, value);
    weightsAreStale = true;
}

bool TonewheelOrgan::play(const H3Event& event) {
    if (event.status & 0x0F) return false;
    switch (event.kind()) {
        case EventKind::NoteOn:
            heldKeys.noteOn(event.key);
            break;
        case EventKind::NoteOff:
            heldKeys.noteOff(event.key);
            break;
        case EventKind::PitchBend:  // always two semitones, and downward a brake on top
            bendRatio = ratioOfSemitones(2.0f * event.bend + event.fine);
            // The brake falls in a straight line from 1 to 0.01: half a bend down gives 0.5 * 0.99
            // + 0.01 = 0.505. The wheels thus never quite stop.
            if (event.bend < 0.0f) bendRatio *= (event.bend + 1.0f) * 0.99f + 0.01f;
            return true;
        case EventKind::Controller:
            if (event.key != Controller::allSoundOff && event.key != Controller::allNotesOff) return true;
            heldKeys.allNotesOff();
            break;
        default:
            return false;
    }
    weightsAreStale = true;
    return true;
}

Tonewheels::Weights TonewheelOrgan::computeWeights() const {
    // Truncation keeps the leakage a whole number: 0 stays 0, 0.1 gives 1 and 1 gives 50.
    const float leakage = std::trunc(50.0f * getParameter(Leakage) * getParameter(Leakage) + 0.95f);
    Tonewheels::Weights weights;
    for (Tonewheels::GroupWeights& group : weights) group.fill(leakage);
    // Contributions to the same wheel add up, as when the 4' drawbar of key 60 meets the 8'
    // drawbar of key 72.
    for (int32_t drawbar = 0; drawbar < drawbarCount; ++drawbar) {
        const float weight = weightOfStep[drawbarType.toStep(getParameter(drawbar))];
        for (const uint8_t key : heldKeys.getKeys())
            weightOfNote(weights, key + drawbarSemitones[drawbar]) += weight;
    }
    return weights;
}

void TonewheelOrgan::adoptBank() {
    if (const H3ContentItem* file = bankFile.current(); file != playedFile) {
        playedFile = file;
        bank = readBank(*file);
        // A position from the old bank could lie beyond the end of a shorter loop in the new one.
        wheels.rewind();
    }
    // Comes after the switch, so that the file just replaced no longer counts as played, while the
    // one that the bank points into does.
    bankFile.releaseReplaced([this](const H3ContentItem* item) { return item == playedFile; });
}

void TonewheelOrgan::render(const AudioSlice& slice) {
    adoptBank();
    // The weights stay stale without a bank, so keys already held sound once one arrives.
    if (!bank) return;
    const float framesPerSecond = bendRatio * bank->framesPerSecond;
    if (weightsAreStale) {
        const bool clicks = getParameter(KeyClick) > 0.5f;
        // At 44100 bank frames per second the ramp takes 220 frames. With key click on, the
        // weights jump instead.
        wheels.setWeights(computeWeights(), clicks ? 0 : int32_t(clicklessSeconds * framesPerSecond));
        weightsAreStale = false;
    }
    const float speed = framesPerSecond * context->inverseSampleRate;
    if (wheels.render(*bank, speed, slice.left(), slice.right(), slice.frames)) slice.setSounding();
}

}  // namespace Zel::H3M
