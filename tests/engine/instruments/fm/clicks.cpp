// Parameters that move while a note sounds.
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "tests/support/InstrumentOnBench.h"

using namespace Zel::H3M;

namespace {

// What is left of the loudest sample above 10 kHz, in dBFS: an eighth-order high-pass.
double clickLevel(const std::vector<float>& sound) {
    constexpr double rate = 48000.0;
    // The tangent makes up for the way the bilinear transform bends frequencies and puts the
    // corner at 10 kHz exactly; it is about 0.77 here.
    const double tuning = std::tan(std::numbers::pi * 10000.0 / rate);
    double low[4] = {}, band[4] = {};
    double peak = 0.0;
    for (size_t i = 0; i < sound.size(); ++i) {
        double x = sound[i];
        for (int stage = 0; stage < 4; ++stage) {
            // Stages with dampings of 1.96, 1.66, 1.11 and 0.39 make one Butterworth filter
            // together, 3 dB down at the corner and flat above it.
            const double damping = 2.0 * std::cos(std::numbers::pi * (2.0 * stage + 1.0) / 16.0);
            // Solves the stage's loop for the present sample while band and low still hold the
            // state of the last one. Both middle and newLow need that old state before it is
            // overwritten, so the order of these lines matters.
            const double high =
                (x - (tuning + damping) * band[stage] - low[stage]) / (1.0 + tuning * (tuning + damping));
            const double middle = tuning * high + band[stage];
            band[stage] = tuning * high + middle;
            const double newLow = tuning * middle + low[stage];
            low[stage] = tuning * middle + newLow;
            x = high;
        }
        // The filter starts from zero in the midst of a sound, and that jump would itself count as
        // a click, so the first 10 ms are left out. A sound of 481 samples or fewer gives the
        // floor of -200 dB.
        if (i > 480) peak = std::max(peak, std::abs(x));
    }
    return 20.0 * std::log10(std::max(peak, 1e-10));
}

}  // namespace

TEST(FmClicks, NoParameterClicks) {
    constexpr const char* scenes[] = {
        "",
        "<Algorithm>5</Algorithm><Op3Level>0.7</Op3Level><Op4Level>0.2</Op4Level>"
        "<FiltMode>LP12</FiltMode><FiltCutoff>0.6</FiltCutoff><FiltReso>0.3</FiltReso><FiltEnv>0.6</FiltEnv>"
        "<Mod1Src>Macro 1</Mod1Src><Mod1Dest>Pitch</Mod1Dest><Mod1Depth>0.8</Mod1Depth>"
        "<Mod2Src>Macro 2</Mod2Src><Mod2Dest>Cutoff</Mod2Dest><Mod2Depth>0.2</Mod2Depth>"
        "<Mod3Src>LFO 1</Mod3Src><Mod3Dest>Op 2 Level</Mod3Dest><Mod3Depth>0.7</Mod3Depth>"
        "<Mod4Src>Macro 3</Mod4Src><Mod4Dest>Level</Mod4Dest><Mod4Depth>0.1</Mod4Depth>"};
    // A std::string, since + could not join the literals below to a bare pointer.
    for (const std::string scene : scenes) {
        InstrumentOnBench synth(48000.0f, "<H3Patch><H3Part Type=\"VO6\">" + scene + "</H3Part></H3Patch>");
        // The end of the range: FxAType and the parameters after it are not moved here.
        const int32_t last = synth.dsp->findParameter("FxAType", 0);
        for (int32_t index = 0; index < last; ++index) {
            const kxParameterInfo& info = *synth.dsp->getParameterInfo(index);
            // Choices change the sound itself.
            const double limit = info.type->getStepCount() == 0 ? -60.0 : -50.0;
            synth.noteOn(36, 127);
            synth.render(24000);
            // The held note's own level above 10 kHz. It goes into the message alone, to tell a
            // click from a sound that was as bright before.
            const double before = clickLevel(synth.render(4800).left);
            const float value = synth.dsp->getParameter(index);
            // The parts are joined before they are measured. Taken one by one, each would lose its
            // first 10 ms in clickLevel, just where a click from a jump between 0 and 1 would be.
            std::vector<float> sound;
            // Crosses the whole range both ways and ends on the value found, so that the next
            // parameter is tried in the same scene.
            for (const float to : {0.0f, 1.0f, 0.0f, value}) {
                synth.dsp->setParameter(index, to);
                const Stereo part = synth.render(4800);
                sound.insert(sound.end(), part.left.begin(), part.left.end());
            }
            const double level = clickLevel(sound);
            EXPECT_LT(level, limit) << info.key << " (" << before << " before)";
            // Controller 120 is All Sound Off; the 0.1 s after it keeps this note out of the next
            // parameter's measurement.
            synth.control(120, 0);
            synth.render(4800);
        }
    }
}

TEST(FmClicks, AnotherProgramUnderAHeldNoteBeginsWithoutABurst) {
    constexpr const char* programs[] = {
        "<Algorithm>1</Algorithm><Op2Level>0.3</Op2Level>",
        "<Algorithm>8</Algorithm><Op2Level>1</Op2Level><Op2Ratio>12</Op2Ratio><Op3Level>1</Op3Level>"
        "<Op4Level>1</Op4Level>"};
    const auto stateOf = [](const std::string& program) {
        return "<H3Patch><H3Part Type=\"VO6\">" + program + "</H3Part></H3Patch>";
    };
    for (const bool back : {false, true}) {
        InstrumentOnBench synth(48000.0f, stateOf(programs[back ? 1 : 0]));
        // This instrument is not rendered: it turns the other program into parameter values to
        // copy.
        const InstrumentOnBench next(48000.0f, stateOf(programs[back ? 0 : 1]));
        synth.noteOn(60, 127);
        synth.render(24000);
        // 0.1 s of the old program goes in front, so clickLevel's filter has settled long before
        // the change at sample 4800.
        std::vector<float> sound = synth.render(4800).left;
        // Nothing is rendered between the settings, so the new program arrives as a whole under
        // the held note.
        for (int32_t index = 0; index < synth.dsp->findParameter("FxAType", 0); ++index)
            synth.setParameter(index, next.dsp->getParameter(index));
        const Stereo after = synth.render(4800);
        sound.insert(sound.end(), after.left.begin(), after.left.end());
        EXPECT_LT(clickLevel(sound), -60.0) << (back ? "to the first" : "to the second");
    }
}

// A modulator that is out of step with its carrier makes another timbre.
TEST(FmClicks, ANoteThatBeginsWithAnotherProgramSoundsAsAnyLaterOne) {
    InstrumentOnBench synth("VO6");
    const InstrumentOnBench next(48000.0f,
                                 "<H3Patch><H3Part Type=\"VO6\"><Algorithm>8</Algorithm>"
                                 "<Op2Level>1</Op2Level><Op2Ratio>2</Op2Ratio></H3Part></H3Patch>");
    // A soft note of the old program is let go just 10 ms before the parameters change, so the new
    // program meets an instrument that has been sounding.
    synth.noteOn(48, 20);
    synth.render(4800);
    synth.noteOff(48);
    synth.render(480);
    for (int32_t index = 0; index < synth.dsp->findParameter("FxAType", 0); ++index)
        synth.setParameter(index, next.dsp->getParameter(index));
    const auto strike = [&] {
        synth.noteOn(60, 127);
        synth.render(24000);
        const float level = synth.peak(4800);
        synth.noteOff(60);
        synth.render(48000);
        return level;
    };
    // Both strikes play the new program; what sets the first apart is the old note before it.
    // Operators that kept their phases from that note could give another peak, and 1 % is allowed.
    const float first = strike();
    EXPECT_NEAR(first, strike(), 0.01f * first);
}

// A carrier that has been silent has no past for its decimator to filter.
TEST(FmClicks, CarriersThatAnLfoSwitchesOnBeginSoftly) {
    InstrumentOnBench synth(48000.0f,
                            "<H3Patch><H3Part Type=\"VO6\"><Algorithm>5</Algorithm><Op1Level>0</Op1Level>"
                            "<Op3Level>0.5</Op3Level><Op3Sustain>1</Op3Sustain><Op4Level>0.3</Op4Level>"
                            "<Lfo1Shape>Square</Lfo1Shape><Mod1Src>LFO 1</Mod1Src>"
                            "<Mod1Dest>Op 3 Level</Mod1Dest><Mod1Depth>1</Mod1Depth></H3Part></H3Patch>");
    synth.noteOn(48, 127);
    synth.render(24000);
    // The LFO and not the test times the switching, so four seconds are taken in. -66 dBFS is an
    // amplitude of 0.0005.
    EXPECT_LT(clickLevel(synth.render(192000).left), -66.0);
}

TEST(FmClicks, AnEffectThatIsChosenWhileNotesSoundHasNoClickInItsEchoes) {
    for (const char* effect : {"Delay", "MultiTapDelay", "StereoReverb"}) {
        InstrumentOnBench synth("VO6");
        for (const int32_t key : {40, 52, 59}) synth.noteOn(key, 127);
        synth.render(24000);
        const int32_t slot = synth.dsp->findParameter("FxAType", 0);
        // parseText turns the name into the parameter's value, so the test does not depend on the
        // order of the effects.
        synth.dsp->setParameter(slot, synth.dsp->getParameterInfo(slot)->type->parseText(effect, 0.0f));
        synth.dsp->idle();
        // The measured second begins at the change, and clickLevel leaves out its first 10 ms:
        // what has to stay under -80 dBFS, an amplitude of 0.0001, is the sound from then on.
        EXPECT_LT(clickLevel(synth.render(48000).left), -80.0) << effect;
    }
}
