#pragma once

#include <atomic>
#include <cstdint>

#include "engine/core/Codes.h"
#include "engine/core/H3AudioBuffer.h"

namespace Zel::H3M {

// The buses that all patches of an instance share: 32 host outputs (the main one and up to 31 stereo pairs),
// four sends and the buffers that patches work in. It maps the engine's channel order (see Channel) onto the
// host's channels.
//
// A bus is eight channel pointers, valid for the block's frames from its
// offset on. Audio, except where noted.
class H3StreamManager final {
public:
    static constexpr int32_t outputBusCount = 32;
    static constexpr int32_t sendBusCount = 4;

    // inputLayout: the host's input channels, up to 8; more than two ask for surround. outputCount: all
    // channels that the host passes, those of further pairs included. Message thread, audio stopped.
    void prepare(int32_t blockSize, int32_t inputLayout, int32_t outputCount);

    // Clears the host's outputs: they share no memory with its inputs.
    void inputStage(float** hostInputs, float** hostOutputs, int32_t frames, int32_t offset);
    // Downmixes channels that the host lacks, such as the centre in stereo, to the left and right.
    void outputStage();

    // Where to add this many channels to play through an output. Outputs that the host has switched off play
    // through the main one. While a Master aux patch is active the main one is routed to it; -1 bypasses it.
    float** getBusBuffers(int32_t bus, int32_t channels);
    // Where to add this many channels to send 0 to 3.
    float** getSendBus(int32_t index, int32_t channels);
    // How many channels were added in this block.
    int32_t getSendBusUsage(int32_t index) const { return sends[index].usage; }
    int32_t getMasterAuxUsage() const { return masterAuxBus().usage; }

    // Null without inputs. NaNs and infinities of the host are silenced: they would stay in every feedback
    // loop.
    float** getInputChannels(int32_t* count);
    // 0: patches process on it, 1: the dry copy of a part's crossfade, 2: the Master aux patch's input.
    float** getWorkBus(int32_t index) { return work[index].channels; }

    void setMasterAux(bool on) { masterAux.store(on, std::memory_order_relaxed); }  // any
    bool getMasterAux() const { return masterAux.load(std::memory_order_relaxed); }
    // Plays every output through the main one. Any.
    void setAuxFold(bool on) { auxFold.store(on, std::memory_order_relaxed); }
    // Switches the output that starts at a host channel. Message thread.
    void setOutputBusActive(int32_t hostChannel, bool on);

private:
    struct Bus {
        float* channels[Channel::count] = {};
        H3AudioBuffer memory;  // of the channels that aren't the host's
        int32_t usage = 0;     // channels written in this block
    };

    void allocateChannels(Bus& bus, int32_t first, int32_t last);
    float* clearHostChannel(int32_t channel);
    void clear(float* channel) const;
    float* makeFinite(float* hostChannel, float* spare) const;
    void fold(Bus& bus, int32_t channel, float gain);
    float** open(Bus& bus, int32_t channels);
    const Bus& masterAuxBus() const { return work[2]; }

    int32_t blockSize = 0;
    int32_t inputLayout = 0;
    int32_t outputCount = 0;
    int32_t mainChannels = 2;  // above 2 in surround
    int32_t frames = 0;        // of the current block, from offset on
    int32_t offset = 0;
    float** hostInputs = nullptr;
    float** hostOutputs = nullptr;

    Bus outputs[outputBusCount];  // 0 is the main one
    Bus sends[sendBusCount];
    Bus work[3];
    Bus finiteInputs;  // stands in for host channels with non-finite samples
    H3AudioBuffer silent;
    H3AudioBuffer missing;  // takes what is written to host channels that don't exist
    float* inputs[Channel::count] = {};

    // Bit n: output n plays through host channels of its own. Latched once a block, so that it holds for all
    // of it.
    uint32_t activeOutputs = 1;
    std::atomic<uint32_t> requestedOutputs = 1;
    std::atomic<bool> auxFold = false;
    std::atomic<bool> masterAux = false;
};

}  // namespace Zel::H3M
