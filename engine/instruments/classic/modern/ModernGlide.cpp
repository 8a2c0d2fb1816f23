/*
 * Moves a voice's three pitches from an origin to a target along a chosen curve. start() and
 * moveBy() set both ends and call restart(), which fixes duration and shape; tick() then
 * interpolates all three with one shared progress. Pitches are natural logarithms of frequency
 * ratios, so an octave is ln 2.
 */
#include "engine/instruments/classic/modern/ModernGlide.h"

#include <numbers>

namespace Zel::H3M::Modern {

namespace {

namespace P = Parameter;
using VoiceLaws::semitone;

enum Shape : int32_t { Log, LogPlus, Lin, Exp, S, SPlus, Straight };  // the sequencer's slides are straight

bool followsSequencer(const Values& values) {
    return values.step(P::GlideMode) == GlideSeqLegato;
}

// The tracking knobs are centred on full tracking: 0.5 follows the key exactly, 0 not at all, 1
// twice as far.
Pitches tracked(const Values& values, float pitch) {
    return {pitch, pitch * 2.0f * values[P::PitchTrack1], pitch * 2.0f * values[P::PitchTrack2]};
}

int32_t widestInterval(const Values& values) {
    if (followsSequencer(values)) return 100;
    const int32_t step = values.step(P::GlideMax);
    // Steps 0 to 11 mean 1 to 12 semitones, step 12 means 24, and anything above is in effect
    // unlimited.
    return step < 12 ? step + 1 : step == 12 ? 24 : 1089;
}

}  // namespace

void Glide::start(const Values& values, float key, const Pitches* origin) {
    to = tracked(values, key * semitone);
    from = origin ? *origin : to;
    restart(values);
}

void Glide::moveBy(const Values& values, int32_t semitones, bool glides) {
    const int32_t widest = glides ? widestInterval(values) : 0;
    // With a limit of 12, a move of 19 semitones jumps 7 and glides the other 12.
    const int32_t jump = semitones - std::clamp(semitones, -widest, widest);
    const Pitches interval = tracked(values, float(semitones) * semitone);
    for (size_t i = 0; i < to.size(); ++i) {
        from[i] = to[i] + float(jump) * semitone;
        to[i] += interval[i];
    }
    restart(values);
}

void Glide::restart(const Values& values) {
    const bool byRate = values.isOn(P::GlideTimeMode) && !followsSequencer(values);
    const float octaves = std::abs(to[0] - from[0]) / std::numbers::ln2_v<float>;
    // At a rate of 3, a move of 1.5 octaves takes 0.5 s. The first pitch alone sets the time for
    // all three.
    durationSeconds = byRate ? octaves / glideRate.toPlain(values[P::GlideTime]) : values.plain(P::GlideTime);
    shape = followsSequencer(values) ? Straight : values.step(P::GlideShape);
    elapsedSeconds = 0.0f;
    current = from;
}

float Glide::shaped(float progress) const {
    // Each curve runs from 0 to 1. Halfway, Log has reached 0.94, Lin 0.25 and Exp 0.06; the two
    // halves of S and SPlus meet at 0.5.
    const float early = progress * progress, late = (1.0f - progress) * (1.0f - progress);
    // clang-format off
    switch (shape) {
        case Log: return 1.0f - late * late;
        case LogPlus: return 1.0f - late * late * late;
        case Lin: return early;
        case Exp: return early * early;
        case S: return progress < 0.5f ? 2.0f * early : 1.0f - 2.0f * late;
        case SPlus: return progress < 0.5f ? 8.0f * early * early : 1.0f - 8.0f * late * late;
        default: return progress;
    }
    // clang-format on
}

void Glide::tick(float seconds) {
    // The comparison also keeps a duration of 0 from being divided by. Time advances afterwards,
    // so the first tick still gives the origin if the duration is above 0.
    const float share = elapsedSeconds < durationSeconds ? shaped(elapsedSeconds / durationSeconds) : 1.0f;
    for (size_t i = 0; i < to.size(); ++i) current[i] = from[i] + (to[i] - from[i]) * share;
    elapsedSeconds += seconds;
}

}  // namespace Zel::H3M::Modern
