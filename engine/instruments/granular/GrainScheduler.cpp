/*
 * Draws the grains of a voice at random around its play position and adds them to the output.
 * renderGrains cuts a block into stretches that end where the next grain is due; renderGrain cuts
 * these again where a window or the sample ends, so that the loop in addGrain need not test for
 * either. Modulation is read when a grain is drawn, so its pitch, pan and level hold until it ends
 * or, in Oscillator mode, is drawn anew. The drawing and rendering of a grain need a loaded
 * sample, which start and renderGrains check.
 */
#include "engine/instruments/granular/GrainScheduler.h"

#include <cmath>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/instruments/granular/GrainSource.h"

namespace Zel::H3M::Granular {

namespace {
constexpr double windowSize = GrainWindow::size;
constexpr int32_t mostSteadyStateGrains = 16;
constexpr int32_t oscillatorMargin = 1042;  // frames that a cycle needs before the sample's end
}  // namespace

void GrainScheduler::clear() {
    grainCount = 0;
    spawnCountdown = 0;
}

// With Steady State the cloud begins as dense as it will become.
void GrainScheduler::start(const Origin& origin) {
    clear();
    if (!shared.source.getSample().sample) return;
    spawnGrain(origin);
    if (!shared.isOn(SteadyStateTriggerMode) || spawnCountdown == never) return;
    // These stand for the grains that a running cloud would still hold: a length of 4410 samples
    // at an interval of 1000 makes 4, set 1/5 to 4/5 of the way through their windows. Their
    // remaining count stays whole, so they end with the window instead. At most 17 grains fit
    // easily, so grains[i] is the one just spawned.
    const int32_t earlier = std::min(grains[0].remaining / spawnCountdown, mostSteadyStateGrains);
    for (int32_t i = 1; i <= earlier; ++i) {
        spawnGrain(origin);
        grains[size_t(i)].windowPosition = windowSize * i / (earlier + 1);
    }
}

// New grains

void GrainScheduler::spawnGrain(const Origin& origin) {
    // With all 127 places taken no grain is drawn; the next try waits until a Classic grain in the
    // first place has ended.
    if (grainCount == mostGrains) {
        spawnCountdown = grains[0].remaining + tickSamples;
        return;
    }
    grains[grainCount++] = drawGrain(origin);
    spawnCountdown = shared.isOn(SamplePlaybackMode) ? never : nextInterval(origin);
}

int32_t GrainScheduler::nextInterval(const Origin& origin) const {
    const float value = origin.modulation.valueOf(GrainInterval);
    const double samples = shared.isOn(GrainIntervalSync)
                               ? shared.context->samplesPerBeat / synthDivisions.at(value)
                               : grainIntervalType.toPlain(value) * 0.001 * shared.context->sampleRate;
    // At least 1, because start divides by the interval and renderGrains advances by it.
    return std::max(toCount(samples), 1);
}

GrainScheduler::Grain GrainScheduler::drawGrain(const Origin& origin) const {
    const LoadedSample& loaded = shared.source.getSample();
    const ModulationTargetHandler& modulation = origin.modulation;
    Grain grain{};
    // Interpolation also reads the frame after the position, so the last usable one is frames - 2.
    grain.samplePosition = std::trunc(double(loaded.sample->frames - 2) * drawPosition(origin));
    grain.pitchIncrement = drawPitchIncrement(origin);

    const float pan = 0.5f + 0.5f * whiteNoise() * modulation.valueOf(GrainStereoSpread);
    const float gain =
        modulation.valueOf(GrainLevel) * (shared.isOn(SampleNormalize) ? loaded.normalizeGain : 1.0f);
    // Both gains are 0.75 at the centre, where pan is 0.5; at pan = 0 they are 1 and 0.
    grain.gainLeft = (1.0f - pan * pan) * gain;
    grain.gainRight = (2.0f * pan - pan * pan) * gain;

    grain.oscillatorMode = shared.isOn(SamplePlaybackMode);
    if (grain.oscillatorMode) {
        // The window moves at the speed of the sample here, so a cycle spans the same frames at
        // any pitch and repeats faster for higher keys. A sample shorter than the margin starts at
        // 0.
        const int32_t lastStart = std::max(loaded.sample->frames - oscillatorMargin, 0);
        grain.samplePosition = std::min(grain.samplePosition, double(lastStart));
        grain.windowIncrement = std::abs(grain.pitchIncrement);
    } else {
        // The length is in output samples, whatever the pitch: 100 ms at 44.1 kHz are 4410, with a
        // window step of 1024 / 4410 = 0.23.
        const double seconds = grainLengthType.toPlain(modulation.valueOf(GrainLength)) * 0.001;
        grain.remaining = std::max(toCount(seconds * shared.context->sampleRate), 1);
        grain.windowIncrement = windowSize / grain.remaining;
    }
    return grain;
}

// Slope gathers the grains at the middle or the ends of their spread, and skew moves them to one side.
float GrainScheduler::drawPosition(const Origin& origin) const {
    const ModulationTargetHandler& modulation = origin.modulation;
    const RisingCurve slope = RisingCurve::bent(modulation.valueOf(GrainSpreadSlope));
    const RisingCurve skew = RisingCurve::bent(1.0f - modulation.valueOf(GrainSpreadSkew));
    const float even = whiteNoiseUnipolar();
    // The upper half mirrors the lower one, so slope alone leaves the spread symmetrical.
    const float sloped =
        even < 0.5f ? 0.5f * slope.at(2.0f * even) : 1.0f - 0.5f * slope.at(2.0f * (1.0f - even));
    const float offset = 2.0f * skew.at(sloped) - 1.0f;
    const float start = modulation.valueOf(PositionStart), end = modulation.valueOf(PositionEnd);
    return std::clamp(start + (end - start) * origin.position + modulation.valueOf(GrainSpread) * offset,
                      0.0f, 1.0f);
}

double GrainScheduler::drawPitchIncrement(const Origin& origin) const {
    const Sample& sample = *shared.source.getSample().sample;
    const ModulationTargetHandler& modulation = origin.modulation;
    const int32_t interval =
        origin.key - sample.rootKey + shared.step(SampleTranspose) - shared.step(SampleBaseNote);
    // Fine tune and GrainTune reach one semitone either way, GrainTranspose 24: its value of 0.75
    // is an octave up.
    const float semitones = float(interval) + sample.tune + (2.0f * shared.value(SampleFineTune) - 1.0f) +
                            (modulation.valueOf(GrainTranspose) - 0.5f) * 48.0f +
                            (modulation.valueOf(GrainTune) - 0.5f) * 2.0f;
    const double speed = double(ratioOfSemitones(semitones)) * origin.pitchRatio * sample.sampleRate /
                         shared.context->sampleRate;
    const bool isReversed = modulation.valueOf(ReverseProbability) > whiteNoiseUnipolar();
    // The speed must not be 0, because renderGrain divides by it. The sign is the direction of
    // play.
    return std::clamp(speed, 1e-9, 64.0) * (isReversed ? -1.0 : 1.0);
}

// Rendering

void GrainScheduler::renderGrains(const Origin& origin, float* left, float* right, int32_t frames) {
    if (!shared.source.getSample().sample) return;
    // After a change from Oscillator to Classic mode no grain would become due, so one is due now.
    if (spawnCountdown == never && !shared.isOn(SamplePlaybackMode)) spawnCountdown = 0;
    while (frames > 0) {
        if (spawnCountdown == 0) spawnGrain(origin);
        const int32_t length = spawnCountdown == never ? frames : std::min(spawnCountdown, frames);
        // The last grain fills the place of an ended one, and i stays so that it is rendered too.
        // The order of the grains is thus not their age.
        for (size_t i = 0; i < grainCount;) {
            if (renderGrain(grains[i], origin, left, right, length))
                ++i;
            else
                grains[i] = grains[--grainCount];
        }
        if (spawnCountdown != never) spawnCountdown -= length;
        left += length;
        right += length;
        frames -= length;
    }
}

// Returns false when the grain has ended: with its window, or at either end of the sample.
bool GrainScheduler::renderGrain(Grain& grain, const Origin& origin, float* left, float* right,
                                 int32_t frames) const {
    const Sample& sample = *shared.source.getSample().sample;
    const double lastPosition = sample.frames - 2;
    while (grain.samplePosition >= 0.0 && grain.samplePosition <= lastPosition) {
        if (frames == 0) return true;
        // The frame at the current position adds one to the whole steps ahead. From 10, with an
        // increment of 2 and a last position of 15, there are 2 steps and 3 frames: 10, 12 and 14.
        const double framesAhead =
            grain.pitchIncrement > 0.0 ? lastPosition - grain.samplePosition : grain.samplePosition;
        const double stepsAhead = std::min(framesAhead / std::abs(grain.pitchIncrement),
                                           (windowSize - grain.windowPosition) / grain.windowIncrement);
        int32_t length = std::min(frames, toCount(stepsAhead) + 1);
        if (!grain.oscillatorMode) length = std::min(length, grain.remaining);

        if (sample.channels > 1)
            addGrain<true>(grain, left, right, length);
        else
            addGrain<false>(grain, left, right, length);
        left += length;
        right += length;
        frames -= length;

        const double overshoot = grain.windowPosition - windowSize;
        if (!grain.oscillatorMode) {
            grain.remaining -= length;
            if (grain.remaining == 0 || overshoot >= 0.0) return false;
        } else if (overshoot >= 0.0) {
            // The new cycle takes over what the last one overran, or its period would be rounded
            // to whole samples. At an increment of 1.5, 683 samples bring the window to 1024.5, so
            // both positions move on by 0.5.
            grain = drawGrain(origin);
            grain.windowPosition = overshoot;
            grain.samplePosition += std::copysign(overshoot, grain.pitchIncrement);
        }
    }
    return false;
}

// All frames lie within the sample. Of more than two channels the first two play.
template <bool isStereo>
void GrainScheduler::addGrain(Grain& grain, float* __restrict left, float* __restrict right,
                              int32_t frames) const {
    const Sample& sample = *shared.source.getSample().sample;
    const float* const data = sample.getFloats();
    const float* const window = shared.source.getWindow().values.data();
    const ptrdiff_t stride = isStereo ? sample.channels : 1;
    const auto between = [](const float* at, ptrdiff_t distance, float fraction) {
        return at[0] + (at[distance] - at[0]) * fraction;
    };
    // For one stretch the positions are 32.32 fixed-point numbers, which split into index and fraction fast.
    const auto toFixed = [](double x) { return int64_t(x * 0x1p32); };
    const auto fractionOf = [](int64_t x) { return float(uint32_t(x)) * 0x1p-32f; };
    const int64_t increment = toFixed(grain.pitchIncrement), windowIncrement = toFixed(grain.windowIncrement);
    int64_t position = toFixed(grain.samplePosition), windowPosition = toFixed(grain.windowPosition);
    const float gainLeft = grain.gainLeft, gainRight = grain.gainRight;

    for (int32_t i = 0; i < frames; ++i, position += increment, windowPosition += windowIncrement) {
        // A window position of exactly 1024 can occur; the mask turns it into 0.
        const float level =
            between(window + (windowPosition >> 32 & (GrainWindow::size - 1)), 1, fractionOf(windowPosition));
        // Truncation can leave a backward grain a hair below 0, where the shift would give index
        // -1.
        const float* const frame = data + std::max<int64_t>(position >> 32, 0) * stride;
        const float first = between(frame, stride, fractionOf(position)) * level;
        left[i] += first * gainLeft;
        right[i] += (isStereo ? between(frame + 1, stride, fractionOf(position)) * level : first) * gainRight;
    }
    // The doubles advance by their own increments, so fixed-point rounding does not add up from
    // stretch to stretch.
    grain.samplePosition += grain.pitchIncrement * frames;
    grain.windowPosition += grain.windowIncrement * frames;
}

}  // namespace Zel::H3M::Granular
