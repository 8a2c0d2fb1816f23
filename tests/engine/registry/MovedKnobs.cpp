// Every knob and switch of every effect as hands move them: slowly, in a pause, and on the beat.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>
#include <string>
#include <string_view>

#include "engine/core/Noise.h"
#include "engine/parameters/kxParameterType.h"
#include "tests/engine/registry/EveryEffect.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

constexpr size_t block = 512;

// What is never the same twice, or takes its time on purpose.
constexpr struct {
    std::string_view effect, key;  // no key: all of them
    const char* reason;
} excepted[] = {
    {"AutoTune", "", "it searches for a pitch in the noise"},
    {"BeatCutter", "", "it cuts by the beat"},
    {"Decimator", "SampleRate", "it holds each sample for long"},
    {"GrainCloud", "", "its grains are random"},
    {"HalfSpeed", "", "it plays loops"},
    {"Metronome", "", "it clicks for a living"},
    {"PitchShifter", "Shift", "its echo moves"},
    {"Pumper", "", "it pumps by the beat"},
    {"RotarySpeaker", "", "its rotors speed up slowly"},
    {"StereoSurroundPan", "Auto", "the sound is elsewhere by then"},
    {"Stutter", "", "it repeats by the beat"},
    {"SurroundPan", "Auto", "the sound is elsewhere by then"},
    {"TranceGate", "", "its gate is open or closed by then"},
    {"VintageTremolo", "Rate", "its LFO is elsewhere by then"},
    {"Vinyl", "", "it crackles"},
    {"VinylNoise", "", "it crackles"},
    {"VocalHarmonizer", "", "it searches for a pitch in the noise"},
    {"Vocoder", "Release", "it holds the last note for longer"},
};

bool isExcepted(std::string_view effect, std::string_view key) {
    // An entry without a key covers the whole effect, while one with a key spares only that knob:
    // Vocoder is still tested, apart from Release.
    return std::ranges::any_of(excepted, [&](const auto& entry) {
        return entry.effect == effect && (entry.key.empty() || entry.key == key);
    });
}

float decibels(float level) {
    // The floor is about -46 dB. It also keeps the logarithm away from zero, so two silent tails
    // compare as equal.
    return 20.0f * std::log10(std::max(level, 0.005f));  // quieter sounds are alike
}

class MovedKnobs : public testing::TestWithParam<const char*> {
protected:
    // Calls check(index, key, usual value, value on the other side) for each knob and switch.
    template <class Check>
    void forEachKnob(EffectOnBench& effect, Check check) {
        for (int32_t index = 0; index < effect->getParameterCount(false); ++index) {
            const kxParameterInfo* info = effect->getParameterInfo(index);
            if (!info->type || isExcepted(GetParam(), info->key)) continue;
            const float usual = effect->getParameter(index);
            // The other side is at least 0.4 away: 0.3 goes to 0.9, and 0.5 goes to 0.1.
            check(index, info->key, usual, usual < 0.5f ? 0.9f : 0.1f);
            // The next knob has to find all others at their usual values, whatever the check left
            // behind.
            effect.setParameter(index, usual);
        }
    }
    // Puts noise, song position and the effect back to a common start, so that two runs differ
    // only in how the knob moved. Callers set the knob first, so that the effect is prepared with
    // its value.
    static void restart(EffectOnBench& effect) {
        setWhiteNoiseState(1);
        effect.context.position = 0.0;
        effect->prepare(nullptr);
    }
};

struct Levels {
    float low, high, tail;  // dB
};

// What noise sounds like through the effect, and what remains of it afterwards.
Levels levelsOf(EffectOnBench& effect) {
    // This first stretch only lets the effect settle, and its output is dropped.
    effect.render(noiseSignal(32768));
    // The declarations are carried out from left to right, so the silence follows directly on the
    // noise and catches its tail.
    const Stereo sound = effect.render(noiseSignal(8192, 0.5f, 2)), tail = effect.renderSilence(8192);
    float low = 0.0f, state = 0.0f, high = 0.0f;
    for (size_t i = 0; i < sound.size(); ++i) {
        // The right side counts for less, so sides of opposite sign don't cancel out and an
        // exchange of the sides can show.
        const float x = sound.left[i] + 0.7f * sound.right[i];
        // A simple low-pass at roughly 700 Hz splits the sound, and what it leaves over is the
        // high part. A filter that moved to the wrong place changes the balance even when the
        // total stays alike.
        state += 0.1f * (x - state);
        low += state * state;
        high += (x - state) * (x - state);
    }
    // The first 2048 samples of the tail are skipped, so what is measured is what lasts longer
    // than about 46 ms.
    return {decibels(std::sqrt(low / 8192.0f)), decibels(std::sqrt(high / 8192.0f)),
            decibels(rmsOf(std::span(tail.left).subspan(2048)))};
}

class Drums {
public:
    Stereo next(size_t frames) {
        Stereo sound(frames);
        for (size_t i = 0; i < frames; ++i, ++time) {
            const float t = float(time % beat) / 44100.0f;
            // The pitch of the kick is the slope of this phase, 50 + 160 * exp(-40 t) Hz: it
            // starts at 210 Hz and falls towards 50.
            const float turn =
                2.0f * std::numbers::pi_v<float> * (50.0f * t + 4.0f * (1.0f - std::exp(-40.0f * t)));
            const float kick = 0.5f * std::exp(-12.0f * t) * std::sin(turn);
            // The hat takes its noise from the sample count, so it needs no generator. It has
            // opposite signs on the two sides, which gives effects on the stereo width something
            // to work on.
            const float hat = 0.15f * std::exp(-60.0f * t) * float((time * 7919) % 1000) / 1000.0f;
            sound.left[i] = kick + hat;
            sound.right[i] = kick - hat;
        }
        return sound;
    }
    // A beat is 7168 samples. Whoever asks for whole beats gets pieces that begin with a stroke,
    // so a knob set between two pieces moves right on the beat.
    static constexpr size_t beat = 14 * block;

private:
    size_t time = 0;
};

float loudestOf(const Stereo& sound) {
    return std::max(peakOf(sound.left), peakOf(sound.right));
}

}  // namespace

TEST_P(MovedKnobs, EndWhereAJumpEndsHoweverSlowlyTheyMove) {
    EffectOnBench effect(GetParam(), {}, 44100.0f, 16);
    forEachKnob(effect, [&](int32_t index, const char* key, float usual, float other) {
        Levels levels[2];
        // The first run jumps and the second glides, and the flag is also the index of its levels.
        for (const bool isSlow : {false, true}) {
            effect.setParameter(index, usual);
            restart(effect);
            effect.renderSilence(16);
            // The glide takes 800 steps of 16 samples, 12800 in all or about 0.29 s. At step 400 a
            // knob going from 0.5 to 0.1 stands at 0.3, and the last step lands exactly on the
            // target.
            constexpr int steps = 800;
            for (int step = 1; step <= steps; ++step) {
                effect.setParameter(index, isSlow ? std::lerp(usual, other, float(step) / steps) : other);
                // The noise is seeded by the step, so both runs hear the same.
                effect.render(noiseSignal(16, 0.5f, uint32_t(step)));
            }
            levels[isSlow] = levelsOf(effect);
        }
        EXPECT_NEAR(levels[1].low, levels[0].low, 1.5f) << key;
        EXPECT_NEAR(levels[1].high, levels[0].high, 1.5f) << key;
        EXPECT_NEAR(levels[1].tail, levels[0].tail, 2.0f) << key << ", tail";
    });
}

TEST_P(MovedKnobs, MovedInAPauseHaveArrivedBeforeTheNextNote) {
    EffectOnBench effect(GetParam());
    // Nothing is rendered in a pause: only the clock and idle go on. An effect that moves its
    // values only while it renders would still be on its way at the next note.
    const auto pause = [&](int blocks) {
        for (int i = 0; i < blocks; ++i) {
            effect.tailIsOver();
            effect.context.advance(block);
            effect->idle();
        }
    };
    const auto playFaintNote = [&] {
        Stereo note = sineWave(430.7, 8 * block, 0.001f);
        // The note fades in over one block, so that its start adds no click to the peak. The right
        // side is scaled first and then copied to the left.
        for (size_t i = 0; i < block; ++i) note.left[i] = note.right[i] *= float(i) / block;
        return peakOf(effect.render(note).left);
    };
    forEachKnob(effect, [&](int32_t index, const char* key, float usual, float other) {
        float hits[2], faint = 0.0f;
        // The first run has the knob at its target from the start and serves as the reference. The
        // second moves it there in the pause.
        for (const bool isMoved : {false, true}) {
            effect.setParameter(index, isMoved ? usual : other);
            restart(effect);
            pause(8);
            faint = std::max(faint, playFaintNote());
            effect.render(noiseSignal(8 * block));
            // 86 blocks are about one second, so the knob moves well after the noise has stopped
            // and gets another second to arrive.
            pause(86);
            effect.setParameter(index, other);
            pause(86);
            // Only the first block after the pause is measured, where a value still on its way
            // would be heard.
            hits[isMoved] = decibels(rmsOf(effect.render(noiseSignal(block)).left));
        }
        EXPECT_NEAR(hits[1], hits[0], 1.5f) << key;

        pause(400);
        // Long echoes may still sound after the pause, so their peak is measured and added to the
        // allowance for the faint note. With a faint peak of 0.001 and no echoes the limit is
        // 0.022.
        const float echoes = peakOf(effect.renderSilence(48 * block).left);
        pause(8);
        EXPECT_LT(playFaintNote(), 2.0f * (faint + echoes) + 0.02f) << key << ", a faint note";
    });
}

TEST_P(MovedKnobs, AreNoLouderUnderDrumsThanEitherSide) {
    EffectOnBench effect(GetParam());
    Drums drums;
    effect.render(drums.next(2 * Drums::beat));
    float before = loudestOf(effect.render(drums.next(Drums::beat)));
    forEachKnob(effect, [&](int32_t index, const char* key, float usual, float) {
        for (const float value : {1.0f, 0.0f, usual}) {
            effect.setParameter(index, value);
            const float moving = loudestOf(effect.render(drums.next(Drums::beat)));
            const float after = loudestOf(effect.render(drums.next(Drums::beat)));
            // The louder of the two resting states sets the limit: with 0.4 before and 0.6 after,
            // the beat of the move may reach 1.25.
            EXPECT_LT(moving, 2.0f * std::max(before, after) + 0.05f) << key << " to " << value;
            before = after;
        }
    });
}

// Under a steady tone, where nothing hides a burst.
TEST(JumpingKnobs, DontBurst) {
    constexpr struct {
        const char *effect, *key;
        float from, to;
        double hz;
    } cases[] = {{"AmpSimulator", "Stereo", 1.0f, 0.0f, 50.0},
                 {"Decimator", "Clip", 0.0f, 1.0f, 130.0},
                 {"ProfiledDistortion", "DistMasterDrive", 0.0f, 1.0f, 50.0},
                 {"TubeDrive", "Drive", 1.0f, 0.0f, 50.0},
                 {"Vocoder", "Resonance", 1.0f, 0.0f, 130.0}};
    for (const auto& [type, key, from, to, hz] : cases) {
        EffectOnBench effect(type, {{key, from}});
        double time = 0.0;
        // The time is kept outside, so the tone runs on through all calls. The sides are a quarter
        // of a period apart, so the jump meets one of them away from its zero crossing.
        const auto loudest = [&](size_t frames) {
            Stereo tone(frames);
            for (size_t i = 0; i < frames; ++i, time += 1.0 / 44100.0) {
                tone.left[i] = 0.3f * float(std::sin(2.0 * std::numbers::pi * hz * time));
                tone.right[i] = 0.3f * float(std::cos(2.0 * std::numbers::pi * hz * time));
            }
            return loudestOf(effect.render(tone));
        };
        // One second passes before each resting level is taken, here and after the move, so that
        // slow parts of the effect have settled.
        loudest(44100);
        const float before = loudest(22050);
        effect.set(key, to);
        const float moving = loudest(22050);
        loudest(44100);
        // The level after the move is measured inside this expression. With 0.3 on both sides of
        // the move the limit is 0.52.
        EXPECT_LT(moving, 1.7f * std::max(before, loudest(22050)) + 0.01f) << type << ", " << key;
    }
}

INSTANTIATE_TEST_SUITE_P(Effects, MovedKnobs, testing::ValuesIn(everyEffect()),
                         [](const auto& name) { return std::string(name.param); });
