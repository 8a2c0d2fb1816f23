/*
 * Checks how host channels map to input, output, send and work buses, and what is mixed or
 * silenced on the way. A Host owns the channel memory; begin() runs the input stage on it, after
 * which bus pointers are compared with host channels by address. Tests that need the mixed result
 * write into a bus and then call outputStage(). Switches are set before begin(), since a change is
 * expected from that call on.
 */
#include "engine/patch/H3StreamManager.h"

#include <gtest/gtest.h>

#include <vector>

using namespace Zel::H3M;

namespace {

constexpr int32_t frames = 8;

// A host with this many output channels, each in its own memory.
struct Host {
    // The 9.0 fill makes memory that was not cleared stand out from silence. The pointers go into
    // the vectors' own storage, so `samples` must not be resized afterwards.
    explicit Host(int32_t outputs, int32_t inputLayout = 2)
        : samples(outputs, std::vector<float>(frames, 9.0f)) {
        for (auto& channel : samples) pointers.push_back(channel.data());
        streams.prepare(frames, inputLayout, outputs);
    }
    void begin() { streams.inputStage(pointers.data(), pointers.data(), frames, 0); }
    float* operator[](int32_t channel) { return pointers[channel]; }

    std::vector<std::vector<float>> samples;
    std::vector<float*> pointers;
    H3StreamManager streams;
};

}  // namespace

TEST(StreamManager, SwitchedOffOutputsPlayThroughTheMainOne) {
    Host host(12);
    host.begin();
    EXPECT_EQ(host.streams.getBusBuffers(5, 2)[0], host[0]);
    // Outputs are switched by channel number, not by bus number: bus 5 starts at channel 5 * 2 =
    // 10.
    host.streams.setOutputBusActive(10, true);
    host.streams.setOutputBusActive(2000, true);  // there is no such output
    host.begin();
    EXPECT_EQ(host.streams.getBusBuffers(5, 2)[0], host[10]);
    EXPECT_EQ(host.streams.getBusBuffers(5, 2)[1], host[11]);
    EXPECT_EQ(host[11][0], 0.0f);
    host.streams.setAuxFold(true);
    host[10][0] = 9.0f;
    host.begin();
    EXPECT_EQ(host.streams.getBusBuffers(5, 2)[1], host[1]);
    EXPECT_EQ(host[10][0], 0.0f) << "a folded output is silent";
}

TEST(StreamManager, DownmixesTheCentreToBothSidesInStereo) {
    Host host(6);
    host.streams.setOutputBusActive(2, true);
    for (const int32_t bus : {0, 1, 5}) {  // main, one of its own, one that is switched off
        host.begin();
        float** channels = host.streams.getBusBuffers(bus, 6);
        channels[Channel::centre][3] = 1.0f;
        channels[Channel::lfe][4] = 1.0f;
        host.streams.outputStage();
        float** played = &host.pointers[bus == 1 ? 2 : 0];
        // The centre goes to both sides at about 1/sqrt(2). The comparison is exact, so the
        // engine's gain must round to this very float.
        EXPECT_EQ(played[0][3], 0.70710671f) << bus;
        EXPECT_EQ(played[1][3], 0.70710671f) << bus;
        EXPECT_EQ(played[0][4], bus == 1 ? 0.0f : 0.1f) << bus;
        // A centre or LFE sample left in place could be mixed again in the next block.
        EXPECT_EQ(channels[Channel::centre][3], 0.0f) << bus;
        EXPECT_EQ(channels[Channel::lfe][4], 0.0f) << bus;
    }
}

TEST(StreamManager, RoutesTheMainOutputToTheMasterAux) {
    Host host(2);
    host.streams.setMasterAux(true);
    host.begin();
    EXPECT_EQ(host.streams.getBusBuffers(0, 4), host.streams.getWorkBus(2));
    EXPECT_EQ(host.streams.getMasterAuxUsage(), 4);
    EXPECT_EQ(host.streams.getBusBuffers(-1, 2)[0], host[0]);
}

TEST(StreamManager, ForgetsWhatNobodyRead) {
    Host host(2);
    host.begin();
    host.streams.getSendBus(1, 2)[1][5] = 1.0f;
    EXPECT_EQ(host.streams.getSendBusUsage(1), 2);
    EXPECT_EQ(host.streams.getSendBus(1, 2)[1][5], 1.0f);
    host.begin();
    EXPECT_EQ(host.streams.getSendBusUsage(1), 0);
    EXPECT_EQ(host.streams.getSendBus(1, 2)[1][5], 0.0f);
}

TEST(StreamManager, MapsTheHostsInputs) {
    Host host(5, 3);
    host.begin();
    int32_t count = 0;
    float** inputs = host.streams.getInputChannels(&count);
    EXPECT_EQ(count, 5);
    // Layout 3 yields five channels in another order: host channel 2 arrives at index 1 and
    // channel 1 at index 4, while indices 2 and 3 share a buffer.
    EXPECT_EQ(inputs[1], host[2]);
    EXPECT_EQ(inputs[2], inputs[3]);
    EXPECT_EQ(inputs[4], host[1]);
    host.streams.prepare(frames, 0, 2);
    EXPECT_EQ(host.streams.getInputChannels(&count), nullptr);
}

// Every channel of every bus can be written up to the end of the block, whatever the host offers.
TEST(StreamManager, WritesOnlyWhereTheHostHasChannels) {
    for (const int32_t outputs : {0, 1, 2, 3, 6, 7, 8})
        for (const int32_t inputs : {0, 2, 6, 8, 40}) {
            Host host(outputs, inputs);
            host.streams.setOutputBusActive(outputs, true);
            host.streams.setOutputBusActive(outputs + 2, true);
            host.begin();
            // Nothing is compared here; a bad pointer shows as a crash or in a memory checker.
            for (int32_t bus = -1; bus <= H3StreamManager::outputBusCount; ++bus) {
                float** channels = host.streams.getBusBuffers(bus, 8);
                for (int32_t channel = 0; channel < 8; ++channel) channels[channel][frames - 1] += 1.0f;
            }
            host.streams.outputStage();
        }
}
