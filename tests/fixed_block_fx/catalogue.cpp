// What holds for every effect.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <random>
#include <string>
#include <thread>

#include "fixed_block_fx/frame/Effect.h"
#include "tests/fixed_block_fx/Instance.h"

namespace {

constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();
constexpr float infinity = std::numeric_limits<float>::infinity();

template <class Check>
void forEachEffect(Check check) {
    for (const EffectDescriptor* effect : allEffects()) {
        SCOPED_TRACE(effect->name);
        check(*effect);
    }
}

// Puts every parameter but "DryWet" at one of the values of its table entry.
void setAll(Instance& instance, int32_t EffectParameter::*value) {
    const EffectDescriptor& effect = instance.descriptor;
    for (int32_t i = 1; i < effect.parameterCount; ++i)
        effect.setParam(instance.state, i, effect.parameters[i].*value);
}

void setAllToShare(Instance& instance, float share) {
    for (int32_t i = 0; i < instance.descriptor.parameterCount; ++i) {
        const EffectParameter& parameter = instance.descriptor.parameters[i];
        const float range = float(parameter.maximum - parameter.minimum);
        instance.descriptor.setParam(instance.state, i,
                                     parameter.minimum + int32_t(std::lround(share * range)));
    }
}

void changeAtRandom(Instance& instance, std::mt19937& random) {
    const EffectDescriptor& effect = instance.descriptor;
    const auto oneOf = [&](std::initializer_list<float> values) {
        return values.begin()[random() % values.size()];
    };
    for (int32_t i = 0; i < effect.parameterCount; ++i) {
        if (random() % 4 != 0) continue;
        std::uniform_int_distribution settings(effect.parameters[i].minimum - 9,
                                               effect.parameters[i].maximum + 9);
        effect.setParam(instance.state, i, settings(random));
        effect.setParamMod(instance.state, i, oneOf({0.0f, 0.0f, 0.3f, -2.0f, 3e38f, infinity, notANumber}));
    }
    if (random() % 20 == 0) effect.snapParams(instance.state);
    if (!instance.tempo) return;
    instance.setDivisionLengths(oneOf({0.0f, -5.0f, 70.5f, 300.0f, 3000.0f, 1e9f, infinity, notANumber}));
    std::ranges::fill(instance.tempo->divisionPhase, oneOf({0.3f, 0.8f, -7.2f, 1e30f, infinity, notANumber}));
}

}  // namespace

TEST(Catalogue, ListsItsEffectsInAFixedOrder) {
    std::string list;  // the name, the number of parameters, * if synced, and the pages
    for (const EffectDescriptor* effect : allEffects()) {
        const Instance instance(*effect);
        EXPECT_TRUE(!instance.tempo || static_cast<void*>(instance.tempo) == instance.state);
        list += std::string(effect->name) + ":" + std::to_string(effect->parameterCount) +
                (instance.tempo ? "*" : "");
        for (int32_t page = 0; page < effect->pageCount; ++page)
            list += std::string("/") + effect->pageNames[page];
        list += "; ";
        EXPECT_TRUE(effect->pageCount > 0 || effect->pageNames[0] == std::string("."));
    }
    EXPECT_EQ(
        list,
        "Delay Analog:3; Delay Analog Sync:4*; Autopan:2; Autopan Sync:2*; Auto Wah:6; Chorus 4-voice:6; "
        "Chorus 2-voice:6; Compressor Opto:8; Compressor VCA:8; Compressor Vintage:8; Bus Compressor:7; "
        "Decimator:3; Distortion Fuzz:8; Distortion Amp:5; Distortion Overdrive:4; Distortion Custom:12; "
        "Distortion Grimey:7; Transient Shaper:4; Flanger:5; Flanger 2:5; Flanger Sync:5*; "
        "Frequency Shifter:12; HP Filter:2; HP Filter Sweep:5; HP Filter Sync:5*; HP Shelving Filter:3; "
        "Delay HP:5; LP Filter:2; LP Filter Sweep:5; LP Filter Sync:5*; LP Shelving Filter:3; Delay LP:5; "
        "DREX60:0; DREX3000:0; Delay Multi-Tap:12; PEQ 4-Band:12/Bands 1,2/Bands 3,4; "
        "PEQ 2-Band, 2-Shelf:12/Shelves/Bands; Phaser 1:2; Phaser 2:2; Phaser Sync:2*; Delay Ping Pong:5; "
        "Resampler:3; Reverb Spacy:8; Reverb Large:8; Reverb Large 2:8; Reverb In Gate:9; "
        "Reverb Out Gate:9; Reverb Medium:8; Reverb Small:8; Delay Mono:4; Delay Mono Sync:4*; "
        "Delay Stereo:4; Delay Sync:4*; SP1200:0; SP1200 ring:3; Delay Tape Sync:11*; Tremolo:3; "
        "Tremolo Sync:3*; ");
}

TEST(Catalogue, StoresSettingsUnclampedAndRefusesOtherIndices) {
    forEachEffect([](const EffectDescriptor& effect) {
        const Instance instance(effect);
        for (int32_t index : {-1, effect.parameterCount}) {
            EXPECT_EQ(effect.setParam(instance.state, index, 5), effect.parameterCount ? -1 : 0);
            EXPECT_EQ(effect.setParamMod(instance.state, index, 1.0f), effect.parameterCount ? -1 : 0);
            EXPECT_EQ(effect.getParam(instance.state, index), 0);
        }
        for (int32_t index = 0; index < effect.parameterCount; ++index) {
            EXPECT_EQ(effect.getParam(instance.state, index), effect.parameters[index].defaultValue);
            for (int32_t setting : {INT32_MIN, 70000, INT32_MAX}) {
                EXPECT_EQ(effect.setParam(instance.state, index, setting), 0);
                effect.reset(instance.state);
                EXPECT_EQ(effect.getParam(instance.state, index), setting);
            }
        }
    });
}

TEST(Catalogue, ConvertsSettingsByTheirUnit) {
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
        Instance used(effect), fresh(effect);
        used.render(noise);
        setAll(used, &EffectParameter::maximum);
        used.render(noise);
        for (Instance* instance : {&used, &fresh}) {
            setAll(*instance, &EffectParameter::defaultValue);
            if (instance->tempo) std::ranges::fill(instance->tempo->divisionPhase, 0.0f);
        }
        used.reset();
        effect.snapParams(fresh.state);
        const std::string_view name = effect.name;
        const bool ringsOn = name == "DREX60" || name == "DREX3000" || name == "Chorus 2-voice";
        EXPECT_EQ(used.render(noise) == fresh.render(noise), !ringsOn);
    });
}

TEST(Catalogue, DryWetAtZeroReturnsTheInput) {
    const Stereo noise = noiseSignal(16384);
    forEachEffect([&](const EffectDescriptor& effect) {
        if (effect.parameterCount == 0 || effect.parameters[0].kind != UnitWetShare) return;
        EXPECT_TRUE(Instance(effect).set("DryWet", 0).render(noise) == noise);
    });
}

TEST(Catalogue, EveryNamedParameterChangesTheSound) {
    const Stereo noise = noiseSignal(65536);
    forEachEffect([&](const EffectDescriptor& effect) {
        const auto soundWith = [&](int32_t index, int32_t setting) {
            Instance instance(effect);
            setAllToShare(instance, 0.25f);  // nothing rests there
            effect.setParam(instance.state, index, setting);
            instance.reset();
            return instance.render(noise);
        };
        for (int32_t i = 0; i < effect.parameterCount; ++i) {
            const EffectParameter& parameter = effect.parameters[i];
            EXPECT_EQ(soundWith(i, parameter.minimum) == soundWith(i, parameter.maximum),
                      parameter.kind == UnitEmpty)
                << parameter.name;
        }
    });
}

TEST(Catalogue, LoudNoiseStaysFiniteWhileSettingsAndTempoChangeAtRandom) {
    const Stereo noise = noiseSignal(256, 2.0f);
    for (float pole : {0.0f, 0.9f}) {
        const ScopedSmoothing smoothing(pole);
        forEachEffect([&](const EffectDescriptor& effect) {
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
        for (float value : {3e38f, -infinity, notANumber}) instance.render(Stereo(256, value));
        instance.reset();
        if (effect.name != std::string_view("Chorus 2-voice")) {
            EXPECT_TRUE(allFinite(instance.render(noiseSignal(1024)).left));
        }
    });
}

TEST(Catalogue, TailsHoldNoDenormalsAndTheCallersFloatModeIsKept) {
    forEachEffect([](const EffectDescriptor& effect) {
        const Stereo tail = Instance(effect).render(impulse(32768, 1e-30f));
        EXPECT_EQ(std::ranges::count(tail.left, FP_SUBNORMAL, [](float x) { return std::fpclassify(x); }), 0);
    });
    volatile float tiny = std::numeric_limits<float>::min();
    EXPECT_GT(tiny / 4.0f, 0.0f);
}

// One figure for each effect, in the catalogue's order: the product of its output with other noise. Where a
// change of sound is meant, PRINT_WINDOWS=1 prints the new figures.
TEST(Catalogue, EveryEffectKeepsItsSound) {
    const Stereo noise = noiseSignal(81920), probe = noiseSignal(noise.size(), 1.0f, 987654321);
    std::vector<float> figures;
    for (const EffectDescriptor* effect : allEffects()) {
        Instance instance(*effect);
        setAllToShare(instance, 0.85f);
        const Stereo output = instance.render(noise);
        const double product =
            std::inner_product(output.left.begin(), output.left.end(), probe.left.begin(), 0.0) +
            std::inner_product(output.right.begin(), output.right.end(), probe.right.begin(), 0.0);
        figures.push_back(float(product / 100.0));
    }
    expectWindow(figures, {0.007272798f, 0.1477097f,  0.2423443f,   0.5411318f,  1.40387f,    0.5053151f,
                           0.2598001f,   -0.257758f,  0.8668268f,   -0.2253903f, 2.630166f,   0.317425f,
                           -2.330268f,   3.992914f,   1.347239f,    1.388494f,   -0.5534877f, 0.4434365f,
                           0.9368075f,   0.5743949f,  0.06503034f,  -0.2545156f, 0.3578342f,  -0.2670438f,
                           -0.267051f,   -0.9807838f, 0.0202403f,   -0.234117f,  0.6279297f,  0.02195216f,
                           3.078024f,    0.03197651f, -1.038853f,   -0.4841502f, 0.1913289f,  -20.94828f,
                           -16.3373f,    0.1130882f,  0.6108944f,   0.9051535f,  0.07642537f, 0.4424264f,
                           0.4117621f,   0.04832943f, -0.04398427f, 0.09713473f, 0.1014083f,  -0.2621139f,
                           -0.04922289f, 0.0473857f,  0.6073989f,   0.07642537f, 0.4143518f,  0.2218844f,
                           0.317425f,    2.215944f,   0.1141731f,   0.2669351f},
                 1e-3f);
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
    const std::jthread other(playAll);
    playAll();
}
