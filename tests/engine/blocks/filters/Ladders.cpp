/*
 * Puts four resonant filters behind one function type, so that the same tests can run on them. A
 * maker sets up a filter from shared settings and returns a function that owns it and takes one
 * sample at a time. With these the tests compare levels in the pass and stop bands, the effect of
 * resonance, and bounds at extreme settings. The rest tests the distortion modes, the shorter
 * processing paths of the multimode filter, and filters that start with charged stages.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <set>

#include "engine/blocks/filters/MultimodeLadderFilter.h"
#include "engine/blocks/filters/SallenKeyFilter.h"
#include "engine/blocks/filters/SaturatingLadderFilter.h"
#include "engine/blocks/filters/VoiceLadderFilter.h"
#include "tests/support/Response.h"

using namespace Zel::H3M;

namespace {

using Process = std::function<float(float)>;

// One set of settings serves the four makers, which take what their filter supports: the voice and
// Sallen-Key filters ignore distortion and drive.
struct Settings {
    int32_t response = 0, distortion = LadderDrive::Overdrive;
    float cutoff = 0.02f, resonance = 0.0f, drive = 0.0f;  // cutoff as a fraction of the sample rate
};

Process multimode(const Settings& settings) {
    MultimodeLadderFilter filter;
    filter.setSamplePeriod(1.0f / 48000.0f);
    filter.setResponse(settings.response);
    filter.setDistortion(settings.distortion);
    // This filter and the saturating one take the cube of the fraction, so 0.02 is passed as
    // 0.000008. The voice and Sallen-Key filters take the fraction as it is.
    filter.setCutoff(std::pow(settings.cutoff, 3.0f));
    filter.setResonance(settings.resonance);
    filter.setDrive(settings.drive);
    // The modes are applied after the setters and before the first sample, so the filter starts in
    // the chosen response and distortion.
    filter.applyModes();
    filter.applyDistortionMode();
    // The filter is captured by value and the lambda is mutable, so the function carries the state
    // with it, and a copy of the function goes on independently.
    return [filter](float x) mutable { return filter.process(x); };
}

Process saturating(const Settings& settings) {
    SaturatingLadderFilter filter;
    filter.prepare(1.0f / 48000.0f);
    filter.setResponse(settings.response);
    filter.setDistortion(settings.distortion);
    filter.setCutoff(std::pow(settings.cutoff, 3.0f));
    filter.setResonance(settings.resonance);
    filter.setDrive(settings.drive);
    filter.applyPendingModes();
    filter.updateDistortion();
    return [filter](float x) mutable { return filter.processSample(x); };
}

Process voice(const Settings& settings) {
    VoiceLadderFilter filter;
    filter.setMode(settings.response);
    filter.setCutoff(settings.cutoff, settings.resonance);
    return [filter](float x) mutable { return filter.process(x); };
}

Process sallenKey(const Settings& settings) {
    SallenKeyFilter filter;
    filter.setCutoffAndResonance(settings.cutoff, settings.resonance);
    // The filter gives both outputs at once. Response 0 selects the low one, and other values
    // select the high one.
    return [filter, low = settings.response == 0](float x) mutable {
        const auto outputs = filter.process(x);
        return low ? outputs.low : outputs.high;
    };
}

// Of a signal too quiet to saturate, when the offsets of the distortion have settled.
double decibels(Process process, double frequency) {
    // The silence lasts about two seconds at 48 kHz. The tone that follows has an amplitude of
    // 0.001.
    for (int i = 0; i < 100000; ++i) process(0.0f);
    return inDb(gainAt(frequency, process, 0.001));
}

}  // namespace

TEST(Ladders, PassTheirPartOfTheSpectrum) {
    // A pole costs 18 dB over a factor of 8. That gives -18 for one pole, about -37 for two and
    // about -75 for four, where the slope is a little steeper towards half the sample rate.
    const struct {
        const char* name;
        Process (*make)(const Settings&);
        int32_t response;
        double lowDb, highDb;  // at an eighth of the cutoff and at 8 times
    } cases[] = {
        {"multimode LP4", multimode, 0, 0.1, -75},
        {"multimode HP4", multimode, 8, -72, 0.6},
        {"multimode BP2", multimode, 4, -18, -18},
        {"saturating LP4", saturating, 0, 0.2, -74},
        {"saturating HP1", saturating, 11, -18, 0.3},
        {"saturating AP3", saturating, 20, -9, 0},
        {"voice LP24", voice, 0, 0.7, -74.6},
        {"voice LP12", voice, 2, -2.4, -40.2},
        {"voice HP24", voice, 4, -76, -4},
        {"voice BP12", voice, 7, -16.5, -17.5},
        {"Sallen-Key low-pass", sallenKey, 0, 0, -37},
        {"Sallen-Key high-pass", sallenKey, 1, -18, 0},
    };
    for (const auto& test : cases) {
        const Settings settings{.response = test.response};
        // A fresh filter is made for each of the two tones, at 0.0025 and 0.16 of the sample rate.
        EXPECT_NEAR(decibels(test.make(settings), 0.02 / 8), test.lowDb, 1.0) << test.name;
        EXPECT_NEAR(decibels(test.make(settings), 0.02 * 8), test.highDb, 1.0) << test.name;
    }
}

TEST(Ladders, ResonanceRingsAtTheCutoff) {
    for (const auto make : {multimode, saturating, voice, sallenKey}) {
        // Both levels are taken at the cutoff itself, so the difference is the effect of resonance
        // there, apart from the filter's usual loss at its corner.
        const double flat = decibels(make({.resonance = 0.0f}), 0.02);
        const double ringing = decibels(make({.resonance = 0.9f}), 0.02);
        EXPECT_GT(ringing, flat + 9.0);
    }
}

TEST(Ladders, StayInBoundsAtEverySetting) {
    for (const auto make : {multimode, saturating, voice, sallenKey}) {
        for (const float cutoff : {0.0f, 0.0005f, 0.02f, 0.2f, 0.49f, 1.0f}) {
            for (int32_t mode = 0; mode < 6; ++mode) {
                for (const float amount : {0.0f, 0.5f, 1.0f}) {
                    // The loop variable picks both modes, so distortions 0 to 5 go with responses
                    // 0, 4, 8 and so on up to 20. The amount sets resonance and drive together.
                    const Settings settings{mode * 4, mode, cutoff, amount, amount};
                    const Process process = make(settings);
                    for (int i = 0; i < 10000; ++i) {
                        const float y = process(i % 100 < 50 ? 1.0f : -1.0f);
                        // A value that is not a number fails this comparison too, so the check
                        // covers more than loud output.
                        ASSERT_LT(std::abs(y), 100.0f) << mode << " " << cutoff << " " << amount;
                    }
                }
            }
        }
    }
}

TEST(LadderDrive, ModesDistortAsTheirNamesSay) {
    // Counting different outputs tells the modes apart without a look at the waveform: a ramp of
    // 48000 rising samples gives few values when they are held and many when they pass through.
    const auto valuesOfARamp = [](int32_t mode, float amount) {  // how many different outputs a slow ramp has
        const Process process = saturating({.distortion = mode, .cutoff = 0.5f, .drive = amount});
        std::set<float> values;
        for (int i = 0; i < 48000; ++i) values.insert(process(float(i) / 48000.0f));
        return values.size();
    };
    // The ramp lasts one second at 48 kHz, so 2000 values mean that each is held for about 24
    // samples.
    EXPECT_NEAR(double(valuesOfARamp(LadderDrive::Resample, 0.5f)), 2000.0, 10.0);  // times a second
    EXPECT_GT(valuesOfARamp(LadderDrive::HardClip, 0.5f), 10000u);
    EXPECT_EQ(valuesOfARamp(LadderDrive::Overdrive + 1, 0.5f), 1u);  // silence

    LadderDrive crusher;
    crusher.setMode(LadderDrive::BitCrush);
    crusher.setAmount(1.0f);
    std::set<float> steps;
    for (int i = 0; i < 100; ++i) steps.insert(crusher.process(0.02f));
    EXPECT_EQ(steps.size(), 1u);  // below the first quantiser step
}

TEST(MultimodeLadderFilter, ItsCheaperPathsLeaveStagesOut) {
    // The path is passed as a pointer to a member function, so two paths can be compared with the
    // same setup and the same sine.
    const auto peak = [](int32_t distortion, float (MultimodeLadderFilter::*process)(float)) {
        MultimodeLadderFilter filter;
        filter.setDistortion(distortion);
        filter.setCutoff(0.01f);
        // Rectify is tested at full drive and the other mode without drive.
        filter.setDrive(distortion == LadderDrive::Rectify ? 1.0f : 0.0f);
        filter.applyModes();
        filter.updateNow();
        float highest = 0.0f;
        for (int i = 0; i < 2000; ++i)
            highest = std::max(highest, (filter.*process)(0.2f * std::sin(0.05f * float(i))));
        return highest;
    };
    // With Rectify the sine comes through the full path, but the smoothed path leaves next to
    // nothing of it. With Resample the voice path gives exact silence. Callers of the shorter
    // paths can't count on these distortions.
    EXPECT_GT(peak(LadderDrive::Rectify, &MultimodeLadderFilter::process), 0.05f);
    EXPECT_LT(peak(LadderDrive::Rectify, &MultimodeLadderFilter::processSampleSmoothed), 1e-6f);
    EXPECT_GT(peak(LadderDrive::Resample, &MultimodeLadderFilter::process), 0.05f);
    EXPECT_EQ(peak(LadderDrive::Resample, &MultimodeLadderFilter::processVoiceSample), 0.0f);
}

TEST(MultimodeLadderFilter, ANewDistortionStartsWithClearFilters) {
    MultimodeLadderFilter filter;
    filter.setCutoff(0.01f);
    filter.setDrive(1.0f);
    filter.setDistortion(LadderDrive::Rectify);
    filter.applyModes();
    filter.updateNow();
    // This charges the filters of the Rectify mode, so that there is something left to clear when
    // the mode changes.
    for (int i = 0; i < 2000; ++i) filter.process(0.5f * std::sin(0.05f * float(i)));
    filter.setResponse(23);  // silent, so that only the distortion's filters can ring on
    filter.setDistortion(LadderDrive::HardClip);
    filter.applyModes();
    filter.updateNow();
    // The very first sample after the change must be exactly zero, so the old state has to be
    // cleared at the switch and can't just fade out.
    EXPECT_EQ(filter.processSampleSmoothed(0.0f), 0.0f);
}

TEST(VoiceFilters, ChargedStagesRingOutWithoutInput) {
    VoiceLadderFilter ladder;
    ladder.setMode(0);
    ladder.setCutoff(0.02f, 0.3f);
    // The stages are charged by hand and the input stays at zero, so what comes out is the
    // discharge of the stages alone.
    ladder.setStageStates({0.5f, 0.5f, 0.5f, 0.5f});
    SallenKeyFilter sallenKey;
    sallenKey.setCutoffAndResonance(0.02f, 0.3f);
    sallenKey.setStageStates(0.5f);
    // The lambdas hold references, so they run the two charged filters above and not copies.
    for (const Process& filter : {Process([&](float x) { return ladder.process(x); }),
                                  Process([&](float x) { return sallenKey.process(x).low; })}) {
        EXPECT_GT(std::abs(filter(0.0f)), 0.05f);
        // The first output proves that the charge is heard. After 4000 more samples it must have
        // died away, although the resonance of 0.3 prolongs it.
        for (int i = 0; i < 4000; ++i) filter(0.0f);
        EXPECT_LT(std::abs(filter(0.0f)), 1e-5f);
    }
}
