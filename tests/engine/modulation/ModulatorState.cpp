#include "engine/modulation/ModulatorState.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <vector>

#include "engine/core/Codes.h"
#include "engine/modulation/ModulatorParams.h"
#include "engine/parameters/kxParameterType.h"

using namespace Zel::H3M;

namespace {

using Point = ModulatorShape::Point;

struct Modulator : ModulatorParams {
    H3ProcessContext context;

    // 1000 control ticks a second, free running at 1 Hz.
    Modulator() {
        prepare(1000.0f, &context);
        for (const auto& [parameter, value] :
             {std::pair{On, 1.0f}, {Rate, 0.5f}, {Delay, 0.0f}, {Fade, 0.0f}})
            setParameter(parameter, value);
    }
    void setShape(std::vector<Point> points, uint8_t loopStart, uint8_t loopEnd) {
        const std::vector<uint8_t> data = dataOf(points, loopStart, loopEnd);
        setData(data.data(), int32_t(data.size()));
    }
    static std::vector<uint8_t> dataOf(const std::vector<Point>& points, uint8_t loopStart, uint8_t loopEnd) {
        std::vector<uint8_t> data{1, 0, 33, uint8_t(points.size()), loopStart, loopEnd, 0, 0};
        data.resize(8 + points.size() * sizeof(Point));
        std::memcpy(data.data() + 8, points.data(), points.size() * sizeof(Point));
        return data;
    }
    std::vector<uint8_t> stored() const {
        int32_t size = 0;
        const auto* data = static_cast<const uint8_t*>(getData(&size));
        return {data, data + size};
    }
};

float after(ModulatorState& state, int ticks) {
    float output = 0.0f;
    for (int i = 0; i < ticks; ++i) output = state.tick();
    return output;
}

const std::vector<Point> fivePoints = {
    {0.0f, 0.0f}, {0.25f, 1.0f}, {0.5f, -1.0f}, {0.75f, 0.5f}, {1.0f, 0.0f}};

}  // namespace

TEST(ModulatorState, DrawsTheShapeAsRampsOrSteps) {
    Modulator modulator;
    modulator.setParameter(Modulator::Trig, 1.0f);
    const struct {
        int ticks;
        float ramp, step;
    } cases[] = {{0, 0.0f, 0.0f},   {125, 0.5f, 0.0f},   {375, 0.5f, 1.0f},
                 {500, 0.0f, 1.0f}, {875, -0.5f, -1.0f}, {1125, 0.5f, 0.0f}};
    for (const bool stepped : {false, true}) {
        modulator.setParameter(Modulator::Mode, stepped);
        for (const auto& [ticks, ramp, step] : cases) {
            ModulatorState state;
            const float first = state.start(modulator, true);
            EXPECT_NEAR(ticks ? after(state, ticks) : first, stepped ? step : ramp, 0.001) << ticks;
        }
    }
}

TEST(ModulatorState, StartsWhereItsTriggerSays) {
    Modulator modulator;
    modulator.context.setSampleRate(48000.0f);
    modulator.setParameter(Modulator::Rate, 0.5f);
    for (int i = 0; i < 3; ++i)
        modulator.advanceClock(6000, 0.125);  // the clock lags a block: a quarter of a cycle
    ModulatorState state;
    EXPECT_NEAR(state.start(modulator, true), 1.0f, 1e-4) << "free";
    modulator.setParameter(Modulator::Trig, 1.0f);
    EXPECT_EQ(state.start(modulator, false), 0.0f) << "every note";
    modulator.setParameter(Modulator::Trig, 0.5f);
    EXPECT_NEAR(state.start(modulator, false), 1.0f, 1e-4) << "later note";
    EXPECT_EQ(state.start(modulator, true), 0.0f) << "first note";

    modulator.setParameter(Modulator::Trig, 0.0f);
    modulator.setParameter(Modulator::Sync, 1.0f);
    modulator.setParameter(Modulator::Rate, 0.6f);  // one cycle a beat
    modulator.advanceClock(64, -100.75);
    EXPECT_NEAR(state.start(modulator, true), 1.0f, 1e-4) << "song position";
    modulator.setShape(fivePoints, 1, 4);
    EXPECT_EQ(state.start(modulator, true), 0.0f) << "points before the loop";
}

TEST(ModulatorState, FollowsTheTempoWhileSynced) {
    Modulator modulator;
    modulator.setParameter(Modulator::Trig, 1.0f);
    modulator.setParameter(Modulator::Sync, 1.0f);
    modulator.setParameter(Modulator::Rate, 0.6f);
    EXPECT_EQ(modulator.getRateType()->formatValue(0.6f), "4");
    modulator.context.setTempo(60.0);
    modulator.notify(Transport::tempoChanged);
    ModulatorState state;
    state.start(modulator, true);
    EXPECT_NEAR(after(state, 250), 1.0f, 0.01);
}

TEST(ModulatorState, WaitsAndFadesIn) {
    Modulator modulator;
    modulator.setShape({{0.0f, 1.0f}, {1.0f, 1.0f}}, 0, 1);
    modulator.setParameter(Modulator::Delay, 0.05f);
    const int delayTicks = 100;  // 0.1 s
    ModulatorState state;
    EXPECT_EQ(state.start(modulator, true), 0.0f);
    EXPECT_EQ(after(state, delayTicks - 1), 0.0f);
    EXPECT_EQ(after(state, 3), 1.0f);

    modulator.setParameter(Modulator::Delay, 0.0f);
    modulator.setParameter(Modulator::Fade, 0.05f);
    EXPECT_EQ(state.start(modulator, true), 0.0f);
    EXPECT_NEAR(after(state, 50), 0.5f, 0.01);

    modulator.setParameter(Modulator::On, 0.0f);
    state.refresh();
    EXPECT_EQ(state.tick(), 0.0f);
    modulator.setParameter(Modulator::On, 1.0f);
    state.refresh();
    EXPECT_EQ(state.tick(), 1.0f);
}

TEST(ModulatorState, LeavesTheLoopOnRelease) {
    Modulator modulator;
    modulator.setParameter(Modulator::Trig, 1.0f);
    modulator.setShape(fivePoints, 0, 2);
    ModulatorState state;
    state.start(modulator, true);
    EXPECT_NEAR(after(state, 750), 1.0f, 0.01);  // a loop of half a cycle
    state.release();
    EXPECT_EQ(state.tick(), 0.5f);
    EXPECT_EQ(after(state, 1000), 0.5f);
}

TEST(ModulatorState, SurvivesWhatShapesAndRatesCanDo) {
    const float infinity = std::numeric_limits<float>::infinity();
    Modulator modulator;
    const std::vector<Point> shapes[] = {
        {{0.0f, 0.0f}, {0.0f, 1.0f}, {0.0f, -1.0f}, {0.0f, 0.0f}},
        {{0.5f, 0.0f}, {0.5f, 1.0f}, {0.50000006f, -1.0f}, {0.50000006f, 0.0f}},
        fivePoints,
    };
    for (const auto& shape : shapes) {
        for (uint8_t loopStart = 0; loopStart < 4; ++loopStart) {
            for (uint8_t loopEnd = 0; loopEnd < 4; ++loopEnd) {
                modulator.setShape(shape, loopStart, loopEnd);
                ModulatorState state;
                state.start(modulator, true);
                for (float factor : {1.0f, 1e6f, infinity, std::nanf(""), 0.0f})
                    EXPECT_LE(std::abs(state.tick(factor)), 1.0f);
            }
        }
    }
}

TEST(ModulatorShape, IsStoredAsItCame) {
    Modulator modulator;
    const std::vector<uint8_t> triangle =
        Modulator::dataOf({{0.0f, 0.0f}, {0.25f, 1.0f}, {0.75f, -1.0f}, {1.0f, 0.0f}}, 0, 3);
    EXPECT_EQ(modulator.stored(), triangle);

    std::vector<uint8_t> data = Modulator::dataOf(fivePoints, 1, 3);
    modulator.setData(data.data(), int32_t(data.size()));
    EXPECT_EQ(modulator.stored(), data);

    std::vector<uint8_t> swapped = data;
    swapped[1] = 1;
    for (size_t i = 8; i < swapped.size(); i += 4) std::reverse(&swapped[i], &swapped[i] + 4);
    modulator.setData(triangle.data(), int32_t(triangle.size()));
    modulator.setData(swapped.data(), int32_t(swapped.size()));
    EXPECT_EQ(modulator.stored(), data);

    const float nan = std::nanf("");
    const std::vector<uint8_t> refused[] = {
        {},
        {data.begin(), data.end() - 1},
        Modulator::dataOf({{0.0f, 0.0f}}, 0, 0),
        Modulator::dataOf(std::vector<Point>(34), 0, 1),
        Modulator::dataOf(fivePoints, 5, 4),
        Modulator::dataOf(fivePoints, 0, 255),
        Modulator::dataOf({{0.0f, 0.0f}, {0.7f, 0.0f}, {0.6f, 0.0f}}, 0, 2),
        Modulator::dataOf({{0.0f, 0.0f}, {nan, 0.0f}, {1.0f, 0.0f}}, 0, 2),
        Modulator::dataOf({{0.0f, 0.0f}, {0.5f, nan}, {1.0f, 0.0f}}, 0, 2),
        Modulator::dataOf({{0.0f, 0.0f}, {1.5f, 0.0f}}, 0, 1),
    };
    for (const auto& bad : refused) {
        modulator.setData(data.data(), int32_t(data.size()));
        modulator.setData(bad.data(), int32_t(bad.size()));
        EXPECT_EQ(modulator.stored(), triangle) << "case " << &bad - refused;
    }
}
