/*
 * Records the input and plays it back in slices on the song's grid, which chance or a held button
 * can repeat, swap for earlier ones, cut short, scratch or freeze. For each frame, render()
 * records, calls startSlice() when nextStart is reached, and sums two voices that take turns.
 * startSlice() settles how the slice sounds and then books the next one in nextSlice and
 * nextStart. Jumps, pauses and prepare() go through startAfresh(), which finds the slice from the
 * song position again.
 */
#include "engine/effects/rhythm/BeatCutter.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/core/Noise.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
// Earlier than any position, so that render() starts a slice as soon as the idle voice is silent.
constexpr double atOnce = -std::numeric_limits<double>::infinity();

const kxParameterTypeString speedType{"1/8 note|1/16 note|1/8 triplet|1/16 triplet"};
const kxParameterTypeSquared probabilityType{0.0f, 100.0f, "%.0f", "%"};
const kxParameterTypeString scratchType{"1|2|3|4|5|6|Random|Oct Up|Oct Down"};
const kxParameterTypeFloat rateType{68.0f, 2.0f, "%.1f", "ms"};
}  // namespace

const kxParameterInfo BeatCutter::parameters[] = {
    {Speed, "Speed", 0, 0.33f, "Speed", &speedType, nullptr, ParameterFlags::character},
    {Repeat, "Repeat", 0, 0.0f, "Repeat Probability", &probabilityType},
    {RepeatNow, "RepeatNow", ParameterGroup::button, 0.0f, "Repeat", &SharedTypes::onOff},
    {Reorder, "Reorder", 0, 0.0f, "Re-order Probability", &probabilityType},
    {ReorderNow, "ReorderNow", ParameterGroup::button, 0.0f, "Re-order", &SharedTypes::onOff},
    {Gate, "Gate", 0, 0.0f, "Gate Probability", &probabilityType},
    {GateNow, "GateNow", ParameterGroup::button, 0.0f, "Gate", &SharedTypes::onOff},
    {GateTime, "GateTime", 0, 0.33f, "Gate Time", &SharedTypes::percent},
    {AutoPan, "AutoPan", 0, 0.5f, "Auto Pan", &SharedTypes::percent},
    {Scratch, "Scratch", 0, 0.0f, "Scratch Probability", &probabilityType},
    {ScratchNow, "ScratchNow", ParameterGroup::button, 0.0f, "Scratch", &SharedTypes::onOff},
    {ScratchType, "ScratchType", 0, 0.75f, "Scratch Type", &scratchType, nullptr, ParameterFlags::character},
    {Freeze, "Freeze", 0, 0.0f, "Freeze Probability", &probabilityType},
    {FreezeNow, "FreezeNow", ParameterGroup::button, 0.0f, "Freeze", &SharedTypes::onOff},
    {Rate, "Rate", 0, 0.5f, "Rate", &rateType},
    {RandomRate, "RandomRate", 0, 0.0f, "Random Rate", &SharedTypes::percent},
    {Sweep, "Sweep", 0, 0.5f, "Sweep", &SharedTypes::semitones},
    {RandomSweep, "RandomSweep", 0, 0.0f, "Random Sweep", &SharedTypes::percent},
    {Steps, "Steps"},
};

BeatCutter::BeatCutter(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, publicCount, parameterCount);
    for (auto& weight : weights) weight.store(240, std::memory_order_relaxed);
}

bool BeatCutter::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != Steps || !data || size != int32_t(weights.size())) return false;
    for (size_t i = 0; i < weights.size(); ++i)
        weights[i].store(static_cast<const uint8_t*>(data)[i], std::memory_order_relaxed);
    return true;
}

const void* BeatCutter::getProperty(uint32_t property, int32_t* size) {
    if (property == 20) return playing.read(size);
    if (property != Steps) return H3Effect::getProperty(property, size);
    *size = int32_t(weights.size());
    return weights.data();
}

void BeatCutter::idle() {
    H3Effect::idle();
    groove.follow(owner);
}

bool BeatCutter::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    groove.setBarLength(context->beatsPerBar);
    // Bounds how far back a slice can begin. Seven slices of half a beat take 3.5 s at 60 beats
    // per minute; chooseSource() limits what goes further.
    for (DelayRing& side : recording) side.prepare(int32_t(4.0f * sampleRate));
    for (BeatCutterVoice& voice : voices) voice.prepare(sampleRate);
    active = 0;
    startAfresh();
    sliceStartCount = 0;
    hasRepeated = false;
    pan = 0.5f;
    return true;
}

void BeatCutter::notify(uint32_t flags, double) {
    if (flags & Transport::meterChanged) groove.setBarLength(context->beatsPerBar);
    if (flags & (Transport::started | Transport::jumped)) startAfresh();
}

BeatCutter::Grid BeatCutter::getGrid() const {
    constexpr Grid grids[] = {{0.5, 16}, {0.25, 16}, {2.0 / 3.0, 12}, {1.0 / 3.0, 12}};
    return grids[speedType.toStep(getParameter(Speed))];
}

// Slices start a millisecond before the beat, so that they have faded in when it comes.
double BeatCutter::gridOrigin() const {
    return context->positionOrigin - std::floor(0.001 * double(sampleRate)) * context->beatsPerSample;
}

void BeatCutter::startAfresh() {
    const Grid grid = getGrid();
    // The 0.1 counts a position just before a slice as inside it: 2.95 slices give 3, while 2.85
    // give 2.
    const double slice = std::floor((context->position - gridOrigin()) / grid.sliceBeats + 0.1);
    nextSlice = int32_t(wrap(slice, grid.sliceCount));
    nextStart = atOnce;
}

void BeatCutter::startSlice(double position) {
    const Grid grid = getGrid();
    // The limit keeps lengths of up to four slices, 4e8 samples, within an int32_t when the song
    // is very slow.
    const double samples = std::min(grid.sliceBeats * context->samplesPerBeat, 1e8);
    const float weight = weightOf(nextSlice);

    Slice slice;
    const bool isCut = cutShort(weight);
    slice.pan = pan;
    slice.delay = chooseSource(weight, grid);
    const int32_t slices = chooseMotion(slice, weight);
    // Double speed gains one sample on the recording for each that it plays, so a slice of 22050
    // samples at 44100 Hz begins 22094 back, a millisecond more than its length, or further.
    // std::clamp() needs slice.delay to lie within the ring, which chooseSource() sees to.
    if (slice.motion == BeatCutterVoice::DoubleSpeed)  // it must not overtake the recording
        slice.delay = std::clamp(int32_t(samples + 0.001 * double(sampleRate)), slice.delay,
                                 recording[0].getLength() - 1);
    const bool isScratched =
        slice.motion != BeatCutterVoice::Straight && slice.motion != BeatCutterVoice::Freeze;
    const bool playsOn = !isCut && !isScratched && slices == 1;  // until the next one takes over
    // A plain slice gets four times its length, since a groove can delay the next one, whose start
    // stops it. At 11025 samples that is 44100, while a cut one with a gate time of 0.33 gets
    // 3638.
    slice.length =
        int32_t(samples * (playsOn ? 4.0 : slices) * (isCut ? double(getParameter(GateTime)) : 1.0));

    voices[active].stop();
    active = 1 - active;
    voices[active].start(slice, getLoop(), voices[1 - active]);
    sliceStarts[size_t(sliceStartCount++) % sliceStarts.size()] = recorded;

    const double origin = gridOrigin();
    // Without the 0.1, a slice that starts a little early would be followed by one at almost the
    // same place: 1.98 beats from the origin with slices of 0.5 gives floor(3.96 + 1 + 0.1) = 5,
    // so the next is due at 2.5 beats and not at 2.
    const double next = std::floor((position - origin) / grid.sliceBeats + slices + 0.1);
    const double beats = next * grid.sliceBeats;
    nextSlice = int32_t(wrap(next, grid.sliceCount));
    nextStart = std::max(beats + groove.getOffset(beats) + origin, position + 0.05);
}

// Whether the slice is cut short, and where it plays: a cut one on one side is followed by one on the other.
bool BeatCutter::cutShort(float weight) {
    const bool isCut = getParameter(GateTime) < 0.995f &&
                       (pan < 0.49f || isHeld(GateNow) || weight * square(Gate) > whiteNoiseUnipolar());
    const float width = 0.5f * square(AutoPan);
    if (!isCut || width == 0.0f) {
        pan = 0.5f;
    } else {
        // With a width of 0.125, cuts in a row play at 0.375, 0.625, 0.25, 0.75 and so on
        // outwards, until they swap between 0 and 1.
        pan = 1.0f - pan;
        if (pan <= 0.5f) pan = std::max(pan - width, 0.0f);
    }
    return isCut;
}

// Returns how many samples back the slice begins.
int32_t BeatCutter::chooseSource(float weight, const Grid& grid) {
    int32_t slicesBack = 0;
    int32_t shown = nextSlice;
    // While held, the button plays even slices again in place of the odd ones: 0, 0, 2, 2.
    const bool repeats =
        (isHeld(RepeatNow) && nextSlice % 2 == 1) || weight * square(Repeat) > whiteNoiseUnipolar();
    if (repeats && !hasRepeated) {
        hasRepeated = true;
        slicesBack = 1;
    } else {
        hasRepeated = false;  // a repeat is never repeated
        const float draw = whiteNoiseUnipolar();
        // A draw that wins by chance is small, so its later digits choose: 0.01235 becomes 123,
        // and 123 & 7 goes 3 slices back. 0 keeps the slice.
        if (isHeld(ReorderNow) || weight * square(Reorder) > draw) slicesBack = int32_t(10000.0f * draw) & 7;
        shown = int32_t(wrap(nextSlice - slicesBack, grid.sliceCount));
    }
    playing.set(shown);
    if (slicesBack == 0 || slicesBack > sliceStartCount) return slicesBack;
    const int64_t start = sliceStarts[size_t(sliceStartCount - slicesBack) % sliceStarts.size()];
    return int32_t(std::min<int64_t>(recorded - start, recording[0].getLength() - 1));
}

// Returns the length in slices.
int32_t BeatCutter::chooseMotion(Slice& slice, float weight) const {
    float draw = whiteNoiseUnipolar();
    if (isHeld(ScratchNow) || weight * square(Scratch) > draw) {
        enum { Random = 6, OctaveUp, OctaveDown };
        int32_t type = scratchType.toStep(getParameter(ScratchType));
        if (type == Random) type = int32_t(10000.0f * draw) % Random;
        if (type == OctaveUp || type == OctaveDown) {
            slice.motion = type == OctaveUp ? BeatCutterVoice::DoubleSpeed : BeatCutterVoice::HalfSpeed;
            return 1;
        }
        slice.motion = BeatCutterVoice::FirstScratch + type;
        // Patterns 4 and 5 last two slices and 6 lasts four; startSlice() books the next slice
        // after them.
        constexpr int32_t slices[] = {1, 1, 1, 2, 2, 4};
        return slices[type];
    }
    // A new draw, because the last one is known not to lie below the scratch chance and would make
    // freezes rarer.
    draw = whiteNoiseUnipolar();
    if (!isHeld(FreezeNow) && weight * square(Freeze) <= draw) return 1;
    slice.motion = BeatCutterVoice::Freeze;
    const float nextWeight = weightOf((nextSlice + 1) % getGrid().sliceCount);
    // With Freeze at 0.8, two slices take a draw below 0.32 and a next slice with more than half
    // of this one's weight.
    return 0.5f * square(Freeze) > draw && nextWeight > 0.5f * weight ? 2 : 1;
}

float BeatCutter::loopPeriod() const {
    return rateType.toPlain(getParameter(Rate)) * 0.001f * sampleRate;
}

BeatCutterVoice::Loop BeatCutter::getLoop() const {
    return {loopPeriod(), getParameter(RandomRate), 2.0f * getParameter(Sweep) - 1.0f, square(RandomSweep)};
}

void BeatCutter::record(float left, float right) {
    recording[0].push(left);
    recording[1].push(right);
    ++recorded;
}

void BeatCutter::rest(int32_t frames) {
    for (int32_t i = 0; i < frames; ++i) record(0.0f, 0.0f);
    // Forgets the slices from before the pause, so that none of them is repeated or swapped in
    // later.
    sliceStartCount = 0;
    startAfresh();
    playing.set(nextSlice);
}

void BeatCutter::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const float period = loopPeriod();
    for (int32_t i = 0; i < frames; ++i) {
        // The input is read before the output is written, so both may share a buffer, and a slice
        // that starts now finds this frame recorded.
        record(in[0][offset + i], in[1][offset + i]);
        const double position = context->position + i * context->beatsPerSample;
        // When the song jumps right after a slice began, the voice that is needed may still fade out.
        if (nextStart - position < context->beatsPerSample && !voices[1 - active].isSounding())
            startSlice(position);
        float left = 0.0f, right = 0.0f;
        for (BeatCutterVoice& voice : voices) voice.play(recording, period, left, right);
        out[0][offset + i] = left;
        out[1][offset + i] = right;
    }
}

}  // namespace Zel::H3M
