// What holds for every effect.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <iomanip>
#include <limits>
#include <random>
#include <span>
#include <sstream>
#include <string>
#include <thread>

#include "fixed_block_fx/frame/Effect.h"
#include "tests/fixed_block_fx/Instance.h"
#include "tests/support/Folders.h"

namespace {

constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();
constexpr float infinity = std::numeric_limits<float>::infinity();

// An ASSERT inside a check returns from that check alone, so a failing effect does not keep the
// following ones from being tested. The trace puts the effect's name on every failure in between.
template <class Check>
void forEachEffect(Check check) {
    for (const EffectDescriptor* effect : allEffects()) {
        SCOPED_TRACE(effect->name);
        check(*effect);
    }
}

// Puts every parameter but "DryWet" at one of the values of its table entry.
void setAll(Instance& instance, int32_t EffectParameter::* value) {
    const EffectDescriptor& effect = instance.descriptor;
    // Index 0 is skipped by position, whatever the parameter there is called, and keeps the
    // setting it has.
    for (int32_t i = 1; i < effect.parameterCount; ++i)
        effect.setParam(instance.state, i, effect.parameters[i].*value);
}

// Works from index 0, so the wet share moves too. The share runs from the minimum at 0 to the
// maximum at 1, rounded to a whole setting: a range of -180 to 180 at 0.25 gives -180 + 90 = -90.
void setAllToShare(Instance& instance, float share) {
    for (int32_t i = 0; i < instance.descriptor.parameterCount; ++i) {
        const EffectParameter& parameter = instance.descriptor.parameters[i];
        const float range = float(parameter.maximum - parameter.minimum);
        instance.descriptor.setParam(instance.state, i,
                                     parameter.minimum + int32_t(std::lround(share * range)));
    }
}

// One step of the random test. About a quarter of the parameters change in a call, and the rest
// keep their setting and modulation from earlier rounds, so that unusual combinations build up.
void changeAtRandom(Instance& instance, std::mt19937& random) {
    const EffectDescriptor& effect = instance.descriptor;
    const auto oneOf = [&](std::initializer_list<float> values) {
        return values.begin()[random() % values.size()];
    };
    for (int32_t i = 0; i < effect.parameterCount; ++i) {
        if (random() % 4 != 0) continue;
        // Settings up to 9 beyond either end are drawn on purpose, since setParam stores them
        // unclamped and the effect has to cope when it converts them.
        std::uniform_int_distribution settings(effect.parameters[i].minimum - 9,
                                               effect.parameters[i].maximum + 9);
        effect.setParam(instance.state, i, settings(random));
        // Zero is listed twice, so that no modulation is drawn twice as often as any other value.
        // 3e38 is finite but overflows as soon as it is doubled.
        effect.setParamMod(instance.state, i, oneOf({0.0f, 0.0f, 0.3f, -2.0f, 3e38f, infinity, notANumber}));
    }
    if (random() % 20 == 0) effect.snapParams(instance.state);
    if (!instance.tempo) return;
    instance.setDivisionLengths(oneOf({0.0f, -5.0f, 70.5f, 300.0f, 3000.0f, 1e9f, infinity, notANumber}));
    // The value is drawn once and then copied, so all divisions share one phase in a round. The
    // lengths above are likewise drawn once for the call.
    std::ranges::fill(instance.tempo->divisionPhase, oneOf({0.3f, 0.8f, -7.2f, 1e30f, infinity, notANumber}));
}

// A line for the effect, one for each parameter, and the levels of short windows at two settings: loud noise,
// which then drops, so that slow releases show.
void describeEffect(std::ostream& list, const EffectDescriptor& effect) {
    // Ten windows in all: the first four are loud and the other six lie about 30 dB lower, at a
    // factor of 0.03.
    constexpr size_t loudFrames = 16384, window = 4096;
    Stereo noise = noiseSignal(10 * window);
    for (std::vector<float>* channel : {&noise.left, &noise.right})
        for (size_t i = loudFrames; i < channel->size(); ++i) (*channel)[i] *= 0.03f;

    // A temporary instance is built just to learn whether the effect has a tempo, which its
    // descriptor is not asked for here.
    list << effect.name << (Instance(effect).tempo ? ", synced" : "");
    for (int32_t page = 0; page < effect.pageCount; ++page) list << ", " << effect.pageNames[page];
    list << "\n";
    for (const EffectParameter& p : std::span(effect.parameters, size_t(effect.parameterCount)))
        list << "  " << p.name << ": " << p.kind << " " << p.page << " " << p.slot << " " << p.defaultValue
             << " " << p.minimum << " " << p.maximum << " " << p.scale << "\n";
    for (const float share : {0.3f, 0.85f}) {
        Instance instance(effect);
        setAllToShare(instance, share);
        const Stereo output = instance.render(noise);
        list << "  levels:" << std::fixed << std::setprecision(2);
        // The 1e-6 keeps the logarithm finite, so silence is listed as -120 dB. The noise is a
        // whole number of windows long, so the last window is full as well. Only the left channel
        // is measured.
        for (size_t start = 0; start < output.size(); start += window)
            list << " " << 20.0 * std::log10(1e-6 + rmsOf(std::span(output.left).subspan(start, window)));
        list << "\n" << std::defaultfloat;
    }
}

// Levels are compared as numbers within 0.05 dB, while the other lines of the catalogue must match
// as text. Both lines are cut at the colon of the first, which works because both start with the
// same label.
void expectSameLevels(const std::string& line, const std::string& expectedLine, const std::string& effect) {
    std::istringstream levels(line.substr(line.find(':') + 1)),
        expected(expectedLine.substr(line.find(':') + 1));
    for (double level, expectedLevel; levels >> level;) {
        ASSERT_TRUE(expected >> expectedLevel) << effect;
        EXPECT_NEAR(level, expectedLevel, 0.05) << effect << ": " << expectedLine;
    }
}

// As other programs may play them: before the initialisers of the library would run in the usual order.
const std::vector<Stereo> earlySounds = [] {
    // The order is that of allEffects(), because the test that compares these sounds later finds
    // them by index.
    std::vector<Stereo> sounds;
    for (const EffectDescriptor* effect : allEffects())
        sounds.push_back(Instance(*effect).render(noiseSignal(4096)));
    return sounds;
}();

}  // namespace

// Writes the whole catalogue to a string first, then either stores it as the new fixture or
// compares it line by line with the stored one. Adding, removing or reordering an effect or
// parameter therefore fails here, as does a change of level.
TEST(Catalogue, KeepsItsEffectsTheirParametersAndTheirSound) {
    SCOPED_TRACE(
        "If this change is meant, run it with REWRITE_CATALOGUE=1 and commit fixtures/catalogue.txt");
    std::ostringstream list;
    forEachEffect([&](const EffectDescriptor& effect) { describeEffect(list, effect); });
    const std::string path = testFile("fixed_block_fx/fixtures/catalogue.txt");
    // In this mode the test ends without comparing anything, so it has to be run again without the
    // variable to check the result.
    if (std::getenv("REWRITE_CATALOGUE")) {
        std::ofstream(path) << list.str();
        return;
    }
    std::ifstream expected(path);
    std::istringstream present(list.str());
    std::string effect;
    for (std::string line, expectedLine; std::getline(present, line);) {
        ASSERT_TRUE(std::getline(expected, expectedLine)) << "more lines than expected";
        // Only the line that opens an effect starts without a space. It is remembered so that a
        // failure further down can say which effect it belongs to.
        if (line[0] != ' ') effect = line;
        if (line.starts_with("  levels"))
            expectSameLevels(line, expectedLine, effect);
        else
            ASSERT_EQ(line, expectedLine) << effect;
    }
    // The string serves merely as a buffer here: the read has to fail, as the fixture must end
    // where the present list ends.
    EXPECT_FALSE(std::getline(expected, effect)) << "fewer lines than expected";
}

TEST(Catalogue, StoresSettingsUnclampedAndRefusesOtherIndices) {
    forEachEffect([](const EffectDescriptor& effect) {
        const Instance instance(effect);
        // These are the nearest indices outside the table. An effect with parameters answers -1 to
        // both setters, one without parameters answers 0, and reading gives 0 in either case.
        for (int32_t index : {-1, effect.parameterCount}) {
            EXPECT_EQ(effect.setParam(instance.state, index, 5), effect.parameterCount ? -1 : 0);
            EXPECT_EQ(effect.setParamMod(instance.state, index, 1.0f), effect.parameterCount ? -1 : 0);
            EXPECT_EQ(effect.getParam(instance.state, index), 0);
        }
        for (int32_t index = 0; index < effect.parameterCount; ++index) {
            EXPECT_EQ(effect.getParam(instance.state, index), effect.parameters[index].defaultValue);
            // 70000 does not fit in 16 bits and the other two are the ends of the 32-bit range, so
            // a narrower or clamped store would show.
            for (int32_t setting : {INT32_MIN, 70000, INT32_MAX}) {
                EXPECT_EQ(effect.setParam(instance.state, index, setting), 0);
                // A reset clears sound, not settings: the value has to be read back unchanged
                // after it.
                effect.reset(instance.state);
                EXPECT_EQ(effect.getParam(instance.state, index), setting);
            }
        }
    });
}

TEST(Catalogue, ConvertsSettingsByTheirUnit) {
    // Percent is clamped to 0 to 1, and an offset of -0.5 halves 50% to 0.25. For kind 0x8002 even
    // an infinite offset leaves 0.5. 2 ms are 2 * 44.1 = 88.2 frames. A filter gain of 60 * 0.1 =
    // 6 dB is the factor 1.99526 less one, while a plain gain keeps the one. The frequency is
    // 52874 / 65535 = 0.80681. An empty unit gives 0, and the unknown kind 14 returns the setting
    // itself.
    const struct {
        int32_t kind, maximum;
        float scale;
        int32_t setting;
        float offset, expected;
    } cases[] = {{UnitPercent, 100, 1, 150, 0, 1},
                 {UnitPercent, 100, 1, -5, 0, 0},
                 {UnitPercent, 100, 1, 50, -0.5f, 0.25f},
                 {0x8002, 100, 1, 50, infinity, 0.5f},
                 {UnitMilliseconds, 2000, 1, 2, 0, 88.2f},
                 {UnitFilterGain, 180, 0.1f, 60, 0, 0.99526f},
                 {UnitGain, 18, 1, 6, 0, 1.99526f},
                 {UnitFrequency, 65535, 1, 52874, 0, 0.80681f},
                 {UnitEmpty, 100, 1, 50, 0, 0},
                 {14, 100, 1, 50, 0, 50}};
    for (const auto& c : cases) {
        const EffectParameter parameter = {"", c.kind, 0, 0, 0, 0, c.maximum, c.scale};
        EXPECT_NEAR(Zel::FixedBlock::convertParameterUnits(parameter, c.setting, c.offset), c.expected, 2e-5f)
            << c.kind;
    }
}

TEST(Catalogue, NoEffectReadsMemoryThatItHasNotWritten) {
    const Stereo noise = noiseSignal(16384);
    forEachEffect([&](const EffectDescriptor& effect) {
        for (auto value :
             {&EffectParameter::defaultValue, &EffectParameter::minimum, &EffectParameter::maximum}) {
            // The two differ only in what fills their memory before the effect is initialised:
            // zeros, or the 0xFF bytes that Instance uses by default. Four such bytes read as a
            // float are a NaN, which equals nothing, so a value read before it is written breaks
            // the comparison.
            Instance clean(effect, std::byte{0}), dirty(effect);
            setAll(clean, value);
            setAll(dirty, value);
            EXPECT_TRUE(clean.render(noise) == dirty.render(noise));
        }
    });
}

TEST(Catalogue, AResetEffectSoundsLikeANewOne) {
    const Stereo noise = noiseSignal(16384);
    forEachEffect([&](const EffectDescriptor& effect) {
        // One instance plays at two sets of settings and is then reset, the other has never
        // played. Both must be at the same settings and phases before they are compared.
        Instance used(effect), fresh(effect);
        used.render(noise);
        setAll(used, &EffectParameter::maximum);
        used.render(noise);
        for (Instance* instance : {&used, &fresh}) {
            setAll(*instance, &EffectParameter::defaultValue);
            if (instance->tempo) std::ranges::fill(instance->tempo->divisionPhase, 0.0f);
        }
        used.reset();
        // The new instance is snapped but not reset, so that a reset is measured against
        // initialisation and not against another reset.
        effect.snapParams(fresh.state);
        const std::string_view name = effect.name;
        // These three are expected to sound different after a reset. The comparison works both
        // ways: it also fails if one of them begins to match a new instance.
        const bool ringsOn = name == "DREX60" || name == "DREX3000" || name == "Chorus 2-voice";
        EXPECT_EQ(used.render(noise) == fresh.render(noise), !ringsOn);
    });
}

TEST(Catalogue, DryWetAtZeroReturnsTheInput) {
    const Stereo noise = noiseSignal(16384);
    forEachEffect([&](const EffectDescriptor& effect) {
        // The wet share is looked for at index 0 only. Effects without it are passed over, and
        // this return leaves the lambda, not the test.
        if (effect.parameterCount == 0 || effect.parameters[0].kind != UnitWetShare) return;
        EXPECT_TRUE(Instance(effect).set("DryWet", 0).render(noise) == noise);
    });
}

TEST(Catalogue, EveryNamedParameterChangesTheSound) {
    const Stereo noise = noiseSignal(65536);
    forEachEffect([&](const EffectDescriptor& effect) {
        // Every sound comes from a new instance, so nothing carries over from one setting to the
        // other. The reset follows the setting, so that playing starts with it in place.
        const auto soundWith = [&](int32_t index, int32_t setting) {
            Instance instance(effect);
            setAllToShare(instance, 0.25f);  // nothing rests there
            effect.setParam(instance.state, index, setting);
            instance.reset();
            return instance.render(noise);
        };
        for (int32_t i = 0; i < effect.parameterCount; ++i) {
            const EffectParameter& parameter = effect.parameters[i];
            // The expectation has two sides: parameters of kind UnitEmpty must make no difference
            // at all, and the others must make one between their two ends.
            EXPECT_EQ(soundWith(i, parameter.minimum) == soundWith(i, parameter.maximum),
                      parameter.kind == UnitEmpty)
                << parameter.name;
        }
    });
}

TEST(Catalogue, LoudNoiseStaysFiniteWhileSettingsAndTempoChangeAtRandom) {
    const Stereo noise = noiseSignal(256, 2.0f);
    // With a pole of 0 a smoothed value jumps to its target within a block; with 0.9 it keeps nine
    // tenths of the distance, so changes of several rounds overlap.
    for (float pole : {0.0f, 0.9f}) {
        const ScopedSmoothing smoothing(pole);
        forEachEffect([&](const EffectDescriptor& effect) {
            // Seeded anew for each effect, so its sequence does not depend on which effects came
            // before it in the list.
            std::mt19937 random(1);
            Instance instance(effect);
            for (int round = 0; round < 300; ++round) {
                changeAtRandom(instance, random);
                const Stereo output = instance.render(noise);
                ASSERT_TRUE(allFinite(output.left) && allFinite(output.right)) << "in round " << round;
            }
        });
    }
}

// The sanitizers find what such samples would do to a table index or an integer.
TEST(Catalogue, NonFiniteInputHarmsNothingButTheSound) {
    forEachEffect([](const EffectDescriptor& effect) {
        Instance instance(effect);
        setAll(instance, &EffectParameter::maximum);
        // The three signals run one after another through the same instance, so the later ones
        // meet a state that the earlier ones have already spoiled. The reset below has to clear
        // it.
        for (float value : {3e38f, -infinity, notANumber}) instance.render(Stereo(256, value));
        instance.reset();
        EXPECT_TRUE(allFinite(instance.render(noiseSignal(1024)).left));
    });
}

TEST(Catalogue, TailsHoldNoDenormalsAndTheCallersFloatModeIsKept) {
    forEachEffect([](const EffectDescriptor& effect) {
        // At 1e-30 the click is still a normal float, but its decay soon passes below about
        // 1.2e-38, where denormals begin.
        const Stereo tail = Instance(effect).render(impulse(32768, 1e-30f));
        EXPECT_EQ(std::ranges::count(tail.left, FP_SUBNORMAL, [](float x) { return std::fpclassify(x); }), 0);
    });
    // The smallest normal float divided by four is a denormal, and it would come out as zero if
    // rendering had left the flush mode switched on. Volatile keeps the compiler from working out
    // the result beforehand.
    volatile float tiny = std::numeric_limits<float>::min();
    EXPECT_GT(tiny / 4.0f, 0.0f);
}

TEST(Catalogue, EffectsPlayInStaticInitialisers) {
    const Stereo noise = noiseSignal(4096);
    for (size_t i = 0; i < allEffects().size(); ++i)
        EXPECT_TRUE(Instance(*allEffects()[i]).render(noise) == earlySounds[i]) << allEffects()[i]->name;
}

TEST(Catalogue, HighPassesAndHighShelvesDoNotBurstWhenTheyJump) {
    const struct {
        const char* effect;
        Setting turnedUp;
        const char* parameter;
        int32_t from, to;
    } cases[] = {{"Distortion Overdrive", {"DryWet", 100}, "Tone", 0, 100},
                 {"Reverb Spacy", {"DryWet", 100}, "Lo Cut", 0, 100},
                 {"Reverb Spacy", {"DryWet", 100}, "Hi Cut", 100, 0},
                 {"PEQ 2-Band, 2-Shelf", {"HiGain", 180}, "HiFreq", 48233, 65075}};
    // A period is 1024 frames, so the signal holds 64 whole ones. The second rendering thus
    // continues the wave without a step, and any burst comes from the jump of the setting.
    const Stereo bass = sineWave(44100.0 / 1024, 65536);
    for (const auto& c : cases) {
        Instance instance(c.effect, {c.turnedUp, {c.parameter, c.from}});
        const float peakBefore = peakOf(instance.render(bass).left);
        EXPECT_LT(peakOf(instance.set(c.parameter, c.to).render(bass).left), 1.5f * peakBefore)
            << c.effect << ", " << c.parameter;
    }
}

TEST(Catalogue, SnappingEndsAChangeOfTime) {
    // With this pole a change keeps 99.9% of its distance in each block, so the new time can be
    // heard this early only if snapping has ended the change.
    const ScopedSmoothing smoothing(0.999f);
    for (const char* name : {"Delay Mono", "Delay Stereo", "Delay Ping Pong", "Delay Multi-Tap"}) {
        Instance instance(name);
        for (int32_t i = 1; i < instance.descriptor.parameterCount; ++i)
            if (std::string_view(instance.descriptor.parameters[i].name).starts_with("Time"))
                instance.descriptor.setParam(instance.state, i, 2);
        instance.descriptor.snapParams(instance.state);
        // Leaving out frame 0 keeps the dry click out of the search. What follows must be the echo
        // of 2 * 44.1 = 88 frames.
        EXPECT_LT(onsetOf(lastOf(instance.render(impulse(256)).left, 255)), 90u) << name;  // 2 ms
    }
}

TEST(CatalogueThreads, TwoInstancesResetAndPlayAtOnce) {
    const Stereo noise = noiseSignal(512);
    const auto playAll = [&] {
        for (const EffectDescriptor* effect : allEffects()) {
            Instance instance(*effect);
            instance.render(noise);
            instance.reset();
        }
    };
    // Declared after the noise and therefore destroyed before it: the thread is joined while the
    // signal it refers to still exists. Nothing is expected of the sound, as a race in shared
    // tables is for a thread sanitizer to report.
    const std::jthread other(playAll);
    playAll();
}
