#pragma once

#include <map>
#include <memory>
#include <vector>

#include "tools/host/PluginHost.h"

// A plug-in for each MIDI channel, as a DAW has one for each track: the bends, the pedal and the volume of
// one channel leave the others alone. What is sent to a channel without a plug-in isn't played.
class ChannelHosts {
public:
    static constexpr int blockSize = PluginHost::blockSize;

    void add(int channel, std::unique_ptr<PluginHost> host) { hosts[channel] = std::move(host); }

    // As in PluginHost.
    void setTiming(double beatsPerMinute, double beatsPerBar);
    void setPlaying(bool playing);
    void send(uint8_t status, uint8_t data1, uint8_t data2, int offset = 0);
    void render(float* left, float* right, int frames);

private:
    std::map<int, std::unique_ptr<PluginHost>> hosts;
    std::vector<float> hostLeft, hostRight;
};
