#include "tools/host/ChannelHosts.h"

#include <algorithm>

void ChannelHosts::setTiming(double beatsPerMinute, double beatsPerBar) {
    for (const auto& [channel, host] : hosts) host->setTiming(beatsPerMinute, beatsPerBar);
}

void ChannelHosts::setPlaying(bool playing) {
    for (const auto& [channel, host] : hosts) host->setPlaying(playing);
}

void ChannelHosts::send(uint8_t status, uint8_t data1, uint8_t data2, int offset) {
    const auto found = hosts.find(status & 0x0F);
    if (found != hosts.end()) found->second->send(status, data1, data2, offset);
}

void ChannelHosts::render(float* left, float* right, int frames) {
    std::fill_n(left, frames, 0.0f);
    std::fill_n(right, frames, 0.0f);
    hostLeft.resize(size_t(frames));
    hostRight.resize(size_t(frames));
    for (const auto& [channel, host] : hosts) {
        host->render(hostLeft.data(), hostRight.data(), frames);
        std::transform(left, left + frames, hostLeft.begin(), left, std::plus());
        std::transform(right, right + frames, hostRight.begin(), right, std::plus());
    }
}
