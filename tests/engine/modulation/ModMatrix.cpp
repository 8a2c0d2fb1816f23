#include "engine/modulation/ModMatrix.h"

#include <gtest/gtest.h>

#include "engine/modulation/ModMatrixSlot.h"
#include "engine/parameters/kxParameterType.h"

using namespace Zel::H3M;

namespace {

using Row = ModMatrixRow;

enum { Lfo1 = 1, PitchBend = 7, Velocity = 26, Pitch = 29 };  // sources
enum { Off = 0, ToPitch = 2, ToCutoff = 3, ToAmp = 5, ToLfo3Rate = 15 };

struct Matrix : ModMatrix {
    Matrix() { setControlRate(1000.0f); }
    void set(int32_t row, int32_t field, float value) {
        const int32_t parameter = row * Row::fieldCount + field;
        setParameter(parameter, value, getParameterType(parameter)->toStep(value));
    }
    void choose(int32_t row, int32_t field, int32_t step) {
        const int32_t parameter = row * Row::fieldCount + field;
        setParameter(parameter, getParameterType(parameter)->fromStep(step), step);
    }
};

}  // namespace

TEST(ModMatrix, ShapesTheAmountForItsDestination) {
    Matrix matrix;
    const struct {
        int32_t destination;
        float most;
    } cases[] = {{ToPitch, 0.6931472f}, {ToCutoff, 7.6009f}, {ToAmp, 1.0f}, {ToLfo3Rate, 2.3025851f}};
    for (const auto& [destination, most] : cases) {
        matrix.set(0, Row::Amount, 1.0f);
        matrix.choose(0, Row::Destination, destination);
        EXPECT_FLOAT_EQ(matrix.getRow(0).shapedAmount, most) << destination;
        matrix.set(0, Row::Amount, 0.0f);
        EXPECT_FLOAT_EQ(matrix.getRow(0).shapedAmount, -most) << destination;
        matrix.set(0, Row::Amount, 0.5f);
        EXPECT_EQ(matrix.getRow(0).shapedAmount, 0.0f) << destination;
    }
}

TEST(ModMatrix, CountsRowsUpToTheLastDestination) {
    Matrix matrix;
    for (int32_t row : {0, 1, 3, 9}) matrix.choose(row, Row::Destination, ToPitch);
    EXPECT_EQ(matrix.getActiveRows(), 10);
    matrix.choose(9, Row::Destination, Off);
    EXPECT_EQ(matrix.getActiveRows(), 4);
    const int32_t changes = matrix.getChangeCount();
    matrix.choose(3, Row::Destination, Off);
    EXPECT_EQ(matrix.getActiveRows(), 2);
    EXPECT_NE(matrix.getChangeCount(), changes);
}

TEST(ModMatrix, ChoosesHowARowIsEvaluated) {
    const struct {
        int32_t destination, source, via, code;
    } cases[] = {{ToPitch, Lfo1, Off, 0},         {ToPitch, Lfo1, Velocity, 0},
                 {ToPitch, Lfo1, Row::Scale, 35}, {ToAmp, Lfo1, Off, 1},
                 {ToAmp, Velocity, Off, 2},       {ToAmp, PitchBend, Off, 0},
                 {ToAmp, Velocity, Lfo1, 1},      {ToAmp, Pitch, Lfo1, 1},
                 {ToAmp, Lfo1, Row::Scale, 547},  {ToAmp, Velocity, Row::Scale, 291}};
    for (const auto& [destination, source, via, code] : cases) {
        Matrix matrix;
        matrix.choose(0, Row::Source, source);
        matrix.choose(0, Row::Via, via);
        matrix.choose(0, Row::Destination, destination);
        EXPECT_EQ(matrix.getRow(0).evaluationCode, code) << destination << " " << source << " " << via;
    }
}

TEST(ModMatrix, ShowsTheViaParameterInTheTermsOfItsFunction) {
    const struct {
        int32_t via;
        float value;
        const char* text;
    } cases[] = {{Off, 1.0f, "+100.0"},        {Row::Scale, 1.0f, "10.00"}, {Row::CrossFade, 0.0f, "1/2"},
                 {Row::Quantize, 0.0f, "2"},   {Row::Quantize, 1.0f, "32"}, {Row::FadeIn, 0.99f, "inf"},
                 {Row::PeakHold, 0.5f, "1.00"}};
    for (const auto& [via, value, text] : cases) {
        Matrix matrix;
        matrix.choose(3, Row::Via, via);
        EXPECT_EQ(matrix.getParameterType(3 * Row::fieldCount + Row::ViaParameter)->formatValue(value), text);
    }
}

TEST(ModMatrix, TurnsTimesIntoSteps) {
    const Matrix matrix;
    EXPECT_FLOAT_EQ(matrix.timeToStep(0.0f), 0.1f);
    EXPECT_NEAR(matrix.timeToStep(0.5f), 0.001f, 1e-7);
    EXPECT_EQ(matrix.timeToStep(1.0f), 0.0f);
    EXPECT_EQ(matrix.rateToStep(0.995f), 0.0f);
    EXPECT_NEAR(matrix.rateToStep(0.0f), 1.0f, 1e-6);
    EXPECT_FLOAT_EQ(matrix.rateToStep(0.5f), matrix.timeToStep(0.5f));
}

TEST(ModMatrixSlot, MovesItsDestination) {
    const float none = -9.0f;  // without a via
    const struct {
        const char* name;
        int32_t code;
        float viaParameter, source, via, amount, destination, expected;
    } cases[] = {
        {"plain", 0, 0.5f, 0.5f, none, 0.5f, 1.0f, 1.25f},
        {"via at full influence", 0, 1.0f, 0.5f, 0.5f, 1.0f, 0.0f, 0.25f},
        {"via takes away", 0, 0.0f, 0.5f, 1.0f, 1.0f, 0.0f, 0.0f},
        {"amp, bipolar", 1, 0.5f, -1.0f, none, 0.5f, 1.0f, 0.0f},
        {"amp, unipolar", 2, 0.5f, 1.0f, none, -0.5f, 1.0f, 0.5f},
        {"amp, linear", 3, 0.5f, 0.5f, 1.0f, 1.0f, 2.0f, 1.5f},
        {"amp, quadratic", 4, 0.5f, 0.5f, 1.0f, 1.0f, 2.0f, 0.5f},
        {"switch off", 33, 0.5f, -0.1f, none, 0.5f, 1.0f, 1.0f},
        {"switch on", 33, 0.5f, 0.1f, none, 0.5f, 1.0f, 1.5f},
        {"switch x", 512 + 33, 0.5f, -0.1f, none, 0.75f, 2.0f, 0.5f},
        {"offset", 34, 0.75f, 0.25f, none, 1.0f, 0.0f, 0.75f},
        {"offset x, negative", 256 + 34, 0.75f, 0.25f, none, -0.5f, 1.0f, 0.625f},
        {"scale", 35, 1.0f, 0.5f, none, 1.0f, 0.0f, 5.0f},
        {"clip +", 36, 0.75f, 0.9f, none, 1.0f, 0.0f, 0.5f},
        {"clip -", 37, 0.75f, 0.1f, none, 1.0f, 0.0f, 0.5f},
        {"drive", 38, 1.0f, -0.5f, none, 1.0f, 0.0f, -1.0f},
        {"wrap inside", 39, 0.0f, 0.5f, none, 1.0f, 0.0f, 0.5f},
        {"wrap outside", 39, 0.0f, 1.25f, none, 1.0f, 0.0f, 0.75f},
        {"wrap x stops at 1", 256 + 39, 0.0f, 1.0f, none, -0.5f, 1.0f, 0.5f},
        {"x-fade at its centre", 40, 3.0f / 19.0f, 0.5f, none, 1.0f, 0.0f, 1.0f},
        {"x-fade far off", 40, 3.0f / 19.0f, 1.0f, none, 1.0f, 0.0f, 0.0f},
        {"curve, hard", 41, 1.0f, 0.5f, none, 1.0f, 0.0f, 0.875f},
        {"curve, soft", 41, 0.0f, 0.5f, none, 1.0f, 0.0f, 0.125f},
        {"exp", 42, 1.0f, 1.0f, none, 1.0f, 0.0f, 9.0f},
        {"exp x", 256 + 42, 1.0f, 1.0f, none, 0.5f, 1.0f, 5.5f},
        {"quantize in two, low", 43, 0.0f, 0.2f, none, 1.0f, 0.0f, 1.0f},
        {"quantize in two, high", 43, 0.0f, -0.2f, none, 1.0f, 0.0f, -1.0f},
    };
    const Matrix matrix;
    for (const auto& test : cases) {
        float destination = test.destination;
        ModMatrixSlot slot;
        slot.setup(matrix, &test.source, test.via == none ? nullptr : &test.via, test.viaParameter,
                   &destination, test.amount, test.code);
        slot.evaluate();
        EXPECT_NEAR(destination, test.expected, 1e-4) << test.name;
    }
}

TEST(ModMatrixSlot, RemembersWhileItsFunctionStays) {
    const Matrix matrix;
    float source = 1.0f;
    float destination = 0.0f;
    ModMatrixSlot slot;
    const auto run = [&](int32_t code, float viaParameter, int ticks) {
        slot.setup(matrix, &source, nullptr, viaParameter, &destination, 1.0f, code);
        for (int i = 0; i < ticks; ++i) {
            destination = 0.0f;
            slot.evaluate();
        }
        return destination;
    };
    // 0.5 stands for 1 s, that is 1000 ticks.
    EXPECT_NEAR(run(Row::FadeIn, 0.5f, 500), 0.25f, 0.001);
    EXPECT_NEAR(run(Row::FadeIn, 0.5f, 500), 1.0f, 0.001) << "goes on";
    slot.clear();
    EXPECT_NEAR(run(Row::FadeIn, 0.5f, 500), 0.25f, 0.001) << "starts over";
    EXPECT_NEAR(run(Row::FadeOut, 0.5f, 500), 0.25f, 0.001);

    EXPECT_EQ(run(Row::SampleAndHold, 0.5f, 1), 1.0f);
    EXPECT_EQ(run(Row::Lag, 0.5f, 1), 1.0f);
    source = 0.0f;
    EXPECT_NEAR(run(Row::Lag, 0.5f, 500), 0.5f, 0.001);
    source = 1.0f;
    EXPECT_EQ(run(Row::PeakHold, 1.0f, 1), 1.0f);
    source = 0.0f;
    EXPECT_EQ(run(Row::PeakHold, 1.0f, 500), 1.0f);
    EXPECT_EQ(run(Row::SampleAndHold, 0.5f, 1), 0.0f);
    source = 1.0f;
    EXPECT_EQ(run(Row::SampleAndHold, 0.5f, 900), 0.0f);
    EXPECT_EQ(run(Row::SampleAndHold, 0.5f, 200), 1.0f);
}

TEST(ModMatrixSlot, FadesAFactorInFromOne) {
    const Matrix matrix;
    const float source = 0.2f;
    float destination = 0.0f;
    ModMatrixSlot slot;
    slot.setup(matrix, &source, nullptr, 0.5f, &destination, 1.0f, 256 + Row::FadeIn);  // in 1000 ticks
    for (const auto& [ticks, factor] : {std::pair{1, 1.0f}, {499, 0.8f}, {600, 0.2f}}) {
        for (int i = 0; i < ticks; ++i) {
            destination = 1.0f;
            slot.evaluate();
        }
        EXPECT_NEAR(destination, factor, 0.001f) << ticks;
    }
}
