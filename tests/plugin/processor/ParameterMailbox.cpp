#include "plugin/processor/ParameterMailbox.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

using Zel::ParameterMailbox;

namespace {

using Log = std::vector<std::pair<int, float>>;

Log deliver(ParameterMailbox& mailbox) {
    Log log;
    mailbox.deliver([&](int32_t index, float value) { log.emplace_back(index, value); });
    return log;
}

}  // namespace

TEST(ParameterMailbox, DeliversTheNewestValuesInTheOrderOfIndices) {
    ParameterMailbox mailbox(200);
    for (const int index : {150, 3, 64}) mailbox.post(index, 0.25f);
    mailbox.post(3, 0.5f);
    EXPECT_EQ(mailbox.get(3), 0.5f);
    EXPECT_EQ(deliver(mailbox), (Log{{3, 0.5f}, {64, 0.25f}, {150, 0.25f}}));
    EXPECT_EQ(deliver(mailbox), Log{});
}

TEST(ParameterMailbox, AStateArrivesWholeAndNewerValuesFollowIt) {
    ParameterMailbox mailbox(3);
    for (const int index : {0, 1, 2}) mailbox.post(index, 0.25f);
    mailbox.postState({0.5f, 0.5f, 0.5f}, [](int32_t index, float) { return index == 1; });
    mailbox.post(0, 0.75f);
    EXPECT_EQ(mailbox.get(2), 0.5f);
    EXPECT_EQ(deliver(mailbox), (Log{{0, 0.5f}, {1, 0.5f}, {2, 0.5f}, {0, 0.75f}, {1, 0.25f}}));
    EXPECT_EQ(deliver(mailbox), Log{});
}

TEST(ParameterMailbox, AStateAndAValueThatComeDuringADeliveryKeepTheirOrder) {
    ParameterMailbox mailbox(200);
    mailbox.post(0, 0.25f);
    int delivered = 0;
    mailbox.deliver([&](int32_t, float) {
        if (delivered++ > 0) return;
        mailbox.postState(std::vector<float>(200, 0.5f), [](int32_t, float) { return false; });
        mailbox.post(150, 0.75f);
    });
    EXPECT_EQ(delivered, 1);
    const Log log = deliver(mailbox);
    ASSERT_EQ(log.size(), 201u);
    EXPECT_EQ(log[0], std::pair(0, 0.5f));  // although the value before it was delivered last
    EXPECT_EQ(log[150], std::pair(150, 0.5f));
    EXPECT_EQ(log[200], std::pair(150, 0.75f));
}

TEST(ParameterMailbox, WhatTheEngineChangesIsReadBackUnlessANewValueWaits) {
    ParameterMailbox mailbox(4);
    mailbox.post(0, 0.5f);
    // As when the choice of an effect resets its values, and rounds the choice itself.
    mailbox.deliver([&](int32_t, float) {
        for (const int index : {0, 1, 2}) mailbox.engineSet(index);
    });
    mailbox.post(2, 0.75f);
    Log changes;
    mailbox.fetchChanges([](int32_t) { return 0.125f; },
                         [&](int32_t index) { changes.emplace_back(index, mailbox.get(index)); });
    EXPECT_EQ(changes, (Log{{1, 0.125f}}));
    EXPECT_EQ(mailbox.get(0), 0.5f);
    EXPECT_EQ(deliver(mailbox), (Log{{2, 0.75f}}));
}

TEST(ParameterMailboxThreads, NoLastValueIsEverLost) {
    constexpr int count = 100, rounds = 2000;
    ParameterMailbox mailbox(count);
    std::vector<std::atomic<float>> engine(count);
    std::atomic<int> hosts = 2;
    const auto set = [&](int32_t index, float value) {
        engine[size_t(index)] = value;
        mailbox.engineSet(index);
    };
    std::thread audio([&] {
        while (hosts > 0) mailbox.deliver(set);
    });
    const auto post = [&](int first) {
        for (int round = 1; round <= rounds; ++round)
            for (int index = first; index < count; index += 2) mailbox.post(index, float(round) / rounds);
        --hosts;
    };
    std::thread host(post, 0), editor(post, 1);
    while (hosts > 0) {
        mailbox.fetchChanges([&](int32_t index) { return engine[size_t(index)].load(); }, [](int32_t) {});
        mailbox.postState(std::vector<float>(count), [](int32_t, float) { return true; });
    }
    audio.join();
    host.join();
    editor.join();
    mailbox.deliver(set);
    for (int index = 0; index < count; ++index) {
        EXPECT_EQ(engine[size_t(index)], 1.0f);
        EXPECT_EQ(mailbox.get(index), 1.0f);
    }
}
