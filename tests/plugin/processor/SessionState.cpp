#include "plugin/processor/SessionState.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

using namespace Zel;

namespace {

LoadStatus statusOf(std::span<const uint8_t> bytes) {
    return readSessionState(bytes, "Kyt-9", "1.2.0.8").status;
}

}  // namespace

TEST(SessionState, ComesBackToTheLastBit) {
    SessionState state{7, "Ebene <1> & \"zwei\"", {}};
    std::mt19937 random(1);
    for (int i = 0; i < 500; ++i)
        state.values.emplace_back("Key" + std::to_string(i), std::uniform_real_distribution<float>()(random));
    state.values.emplace_back("Tiny", std::nextafter(0.0f, 1.0f));
    state.values.emplace_back("Last", std::nextafter(1.0f, 0.0f));

    const std::vector<uint8_t> bytes = writeSessionState(state, "Kyt-9", "1.2.0.8");
    const SessionStateResult read = readSessionState(bytes, "Kyt-9", "1.2.0.8");
    EXPECT_EQ(read.status, LoadStatus::Valid);
    EXPECT_EQ(read.state.program, state.program);
    EXPECT_EQ(read.state.presetName, state.presetName);
    EXPECT_EQ(read.state.values, state.values);
}

TEST(SessionState, RefusesWhatIsntItsOwn) {
    const SessionState state{0, "", {{"A", 0.5f}}};
    EXPECT_EQ(statusOf(writeSessionState(state, "Kyt-9", "1.2")), LoadStatus::Valid);
    EXPECT_EQ(statusOf(writeSessionState(state, "Kyt-8", "1.2.0.8")), LoadStatus::OtherPlugin);
    EXPECT_EQ(statusOf(writeSessionState(state, "Kyt-9", "1.2.0.9")), LoadStatus::NewerVersion);
    EXPECT_EQ(statusOf(writeSessionState(state, "Kyt-9", "1.10")), LoadStatus::NewerVersion);
    EXPECT_EQ(statusOf(writeSessionState(state, "Kyt-9", "")), LoadStatus::UnknownVersion);
    EXPECT_EQ(statusOf(writeSessionState({0, "", {{"A", 1.5f}}}, "Kyt-9", "1.2")), LoadStatus::InvalidData);
}

TEST(SessionState, RefusesWhatIsCutOrDamaged) {
    const std::vector<uint8_t> bytes =
        writeSessionState({3, "Name", {{"A", 0.5f}, {"B", 1}}}, "Kyt-9", "1.2");
    for (size_t size = 0; size < bytes.size(); ++size)
        EXPECT_NE(statusOf(std::span(bytes).first(size)), LoadStatus::Valid) << size;

    std::mt19937 random(2);
    for (int i = 0; i < 2000; ++i) {
        std::vector<uint8_t> damaged = bytes;
        for (int change = 0; change < 3; ++change) damaged[random() % damaged.size()] = uint8_t(random());
        statusOf(damaged);  // whatever it is: it ends, and reads nothing beyond the bytes
    }
}
