// Pins the sound of the building blocks that come in many variants, a line of fixtures/levels.txt each. For a
// change that is meant to be heard, rewrite the lines of its group and commit them:
//
//     REWRITE_LEVELS=1 build/release/tests/engine_blocks_tests --gtest_filter='*Reflections'
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <complex>
#include <memory>
#include <numbers>

#include "engine/blocks/filters/MultimodeLadderFilter.h"
#include "engine/blocks/filters/SaturatingLadderFilter.h"
#include "engine/blocks/filters/VoiceLadderFilter.h"
#include "engine/blocks/modulators/Lfo.h"
#include "engine/blocks/modulators/StepModulator.h"
#include "engine/blocks/oscillators/NoiseColourFilter.h"
#include "engine/blocks/oscillators/OscillatorModelBank.h"
#include "engine/blocks/reverb/EarlyReflections.h"
#include "engine/core/Noise.h"
#include "tests/support/Folders.h"
#include "tests/support/PinnedLevels.h"

using namespace Zel::H3M;

namespace {

constexpr float sampleRate = 48000.0f;
// 50 ms at 48 kHz.
constexpr int windowLength = 2400;  // samples

// Plays a variant of a block: next(window) returns its next sample.
template <class Next>
std::vector<int> levelsOf(Next next) {
    // Runs through all windows without a break, so a block carries its state from one window into
    // the next.
    std::vector<float> sound;
    for (int window = 0; window < windowCount; ++window)
        for (int i = 0; i < windowLength; ++i) sound.push_back(next(window));
    return windowLevels(sound);
}

// Climbs from 40 Hz to 12 kHz, a step each window.
double steppedAngle(int window) {  // per sample
    // Each step multiplies the frequency by the same factor. The exponent runs from 0 to 1, so the
    // first window gets 40 Hz and the last 40 * 300 = 12000 Hz.
    return 2.0 * std::numbers::pi * 40.0 * std::pow(300.0, window / double(windowCount - 1)) / sampleRate;
}

// The levels of what it went through show a frequency response.
class SteppedSine {
public:
    float next(int window) {
        // Only a new window changes the frequency. The phase runs on, so the sine bends without a
        // click that would add to the levels.
        if (window != playing) step = steppedAngle(window);
        playing = window;
        phase += step;
        return float(std::sin(phase));
    }

private:
    // No window has this number, so the first call sets the step.
    int playing = -1;
    double phase = 0.0, step = 0.0;
};

// Hears one band after the other, so that the levels show a spectrum.
class Ear {
public:
    float hear(int window, float x) {
        // A resonator tuned to the window's frequency. At a radius of 0.97 it fades to a third in
        // some 35 samples, so little of one band is left to colour the next window's 2400.
        if (window != playing) pole = std::polar(0.97f, float(steppedAngle(window)));
        playing = window;
        state = state * pole + 0.1f * x;
        return state.real();
    }

private:
    int playing = -1;
    std::complex<float> pole, state;
};

// The echoes of all channels together make a comb filter, which shows each delay and gain.
template <int channels>
std::vector<int> levelsOfRoom(int32_t type) {
    ReflectionsOf<channels> block;
    block.prepare(sampleRate);
    block.setDeferred(false);
    block.setType(type);
    SteppedSine input;
    return levelsOf([&](int window) {
        float signal[channels], echoes[channels];
        std::array<float*, channels> signals, reflections;
        for (size_t i = 0; i < channels; ++i) {
            // Channel 0 draws the sample and the others copy it, so the sine moves on once per
            // frame however many channels there are. Channel 0 has to come first for this.
            signals[i] = &(signal[i] = i == 0 ? input.next(window) : signal[0]);
            reflections[i] = &echoes[i];
        }
        block.process(signals, reflections, 1);
        float sum = 0.0f;
        // The weights 1, 1/2, 1/3 and so on keep the channels apart: echoes that changed places
        // would change the sum.
        for (int i = 0; i < channels; ++i) sum += echoes[i] / float(i + 1);
        return sum;
    });
}

void expectPinned(const std::string& group, const PinnedLevels& measured) {
    expectPinnedLevels(testFile("engine/blocks/fixtures/levels.txt"), group, measured);
}

std::string line(const std::string& group, int32_t variant) {
    // Pads to two digits, 3 to 03, so that the names sort in the order of their numbers.
    return group + "/" + (variant < 10 ? "0" : "") + std::to_string(variant);
}

}  // namespace

// Twelve notes with random knobs.
TEST(PinnedBlocks, OscillatorModels) {
    PinnedLevels levels;
    for (int32_t model = 0; model < OscillatorModelBank::modelCount; ++model) {
        // The white noise has one state for the whole program. Setting it here makes a model's
        // levels independent of the models and tests that ran before.
        setWhiteNoiseState(1);
        const auto bank = std::make_unique<OscillatorModelBank>();
        // New for each model, so that all models are played with the same knobs.
        SimpleNoise knobs;
        ModelSettings note;
        int playing = -1;
        Ear ear;
        levels[line("OscillatorModel", model)] = levelsOf([&](int window) {
            // Two windows for each note: windows 0 and 1 play note 0, windows 2 and 3 note 1. The
            // -1 makes the very first sample set up a note.
            if (window / 2 != playing) {
                playing = window / 2;
                // The order decides which random number each knob gets, so changing it changes the
                // pinned levels.
                for (float* knob : {&note.p1, &note.p2, &note.p3, &note.p4, &note.p5, &note.p6})
                    *knob = knobs.nextUnipolar();
                // Rises by 0.4 octaves a note, from 50 Hz to about 1056 Hz for the twelfth.
                note.frequency = 50.0f * std::exp2(0.4f * float(playing));
                bank->select(sampleRate, model, 0.25f);
                bank->update(note);
            }
            float left = 0.0f, right = 0.0f;
            const float mono = bank->tick(note.frequency, left, right);
            // The right channel counts half, so that swapped sides show in the levels.
            return ear.hear(window, mono + left + 0.5f * right);
        });
    }
    expectPinned("OscillatorModel", levels);
}

TEST(PinnedBlocks, VoiceLadder) {
    PinnedLevels levels;
    for (int32_t mode = 0; mode < 8; ++mode) {
        // A new filter and a new sine for each mode, so that nothing rings over from the mode
        // before.
        VoiceLadderFilter filter;
        filter.setMode(mode);
        filter.setCutoff(0.02f, 0.6f);
        SteppedSine input;
        levels[line("VoiceLadder", mode)] =
            levelsOf([&](int window) { return filter.process(input.next(window)); });
    }
    expectPinned("VoiceLadder", levels);
}

// Both ladders have the same responses and distortions.
TEST(PinnedBlocks, LadderResponsesAndDistortions) {
    PinnedLevels levels;
    const auto pin = [&](const std::string& name, int32_t response, int32_t distortion, float drive) {
        // Generic, because the two ladders are separate classes with the same setters. Both get
        // identical settings.
        const auto setUp = [&](auto& filter) {
            filter.setResponse(response);
            filter.setDistortion(distortion);
            // The cube of 0.02, which is 0.000008.
            filter.setCutoff(std::pow(0.02f, 3.0f));
            filter.setResonance(0.5f);
            filter.setDrive(drive);
        };
        MultimodeLadderFilter multimode;
        multimode.setSamplePeriod(1.0f / sampleRate);
        setUp(multimode);
        // The modes are applied by hand, after the settings and before the first sample, because
        // the test calls the sample functions directly.
        multimode.applyModes();
        multimode.applyDistortionMode();
        SteppedSine input;
        levels["Ladder/Multimode" + name] =
            levelsOf([&](int window) { return multimode.process(0.3f * input.next(window)); });

        SaturatingLadderFilter saturating;
        saturating.prepare(1.0f / sampleRate);
        setUp(saturating);
        saturating.applyPendingModes();
        saturating.updateDistortion();
        levels["Ladder/Saturating" + name] =
            levelsOf([&](int window) { return saturating.processSample(0.3f * input.next(window)); });
    };
    // Varies one thing at a time: first each response with the drive at 0, then each distortion on
    // response 0 with a drive of 0.7.
    for (int32_t response = 0; response < int32_t(ladderResponses.size()); ++response)
        pin(line("Response", response), response, LadderDrive::Overdrive, 0.0f);
    // Counts through the distortions, so their numbers must follow one another from Resample to
    // Overdrive.
    for (int32_t mode = LadderDrive::Resample; mode <= LadderDrive::Overdrive; ++mode)
        pin(line("Distortion", mode), 0, mode, 0.7f);
    expectPinned("Ladder", levels);
}

// One cycle of each, raised so that its sign counts.
TEST(PinnedBlocks, ModulatorShapes) {
    PinnedLevels levels;
    const auto pin = [&](const std::string& group, int32_t shapes, float (*shapeValue)(int32_t, float)) {
        for (int32_t shape = 0; shape < shapes; ++shape) {
            // Counts over all windows, not within one, so the position goes once from 0 to just
            // below 1.
            int position = 0;
            levels["Modulator/" + line(group, shape)] = levelsOf([&](int) {
                // A level has no sign, so a shape and its mirror image would look alike. Raised, a
                // value of 1 becomes 2.5 and -1 becomes 0.5.
                return 1.5f + shapeValue(shape, float(position++) / float(windowCount * windowLength));
            });
        }
    };
    // The numbers of shapes are written out, so a new shape is pinned only once its count is
    // raised here.
    pin("Lfo", 5, Lfo::shapeValue);
    pin("Step", 29, StepModulator::shapeValue);
    expectPinned("Modulator", levels);
}

TEST(PinnedBlocks, NoiseColours) {
    PinnedLevels levels;
    for (int32_t colour = NoiseColourFilter::Pink; colour <= NoiseColourFilter::Violet; ++colour) {
        // Every colour is made from the same white noise, so the levels differ by the filter
        // alone.
        setWhiteNoiseState(1);
        NoiseColourFilter noise;
        noise.start(colour, sampleRate);
        Ear ear;
        // The number in the name is the value of the colour, so renumbering the colours would
        // break the match with the fixture.
        levels[line("Noise", colour)] = levelsOf([&](int window) { return ear.hear(window, noise.next()); });
    }
    expectPinned("Noise", levels);
}

TEST(PinnedBlocks, Reflections) {
    PinnedLevels levels;
    // Starts at 1, so type 0 is not pinned.
    for (int32_t type = 1; type <= 15; ++type) {
        // Both layouts belong to the group Reflections and are compared together at the end.
        levels[line("Reflections/Stereo", type)] = levelsOfRoom<2>(type);
        levels[line("Reflections/Surround", type)] = levelsOfRoom<5>(type);
    }
    expectPinned("Reflections", levels);
}
