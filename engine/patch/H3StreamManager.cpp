/*
 * Lends buffers to the patches for one block at a time. inputStage() has to come first: it stores
 * the block's frames and offset, clears the host's outputs and points the buses at them. Patches
 * then fetch buses and add to them, while each bus's usage records how many channels are in play.
 * outputStage() ends the block by folding channels without a host channel into left and right.
 * Sends and the Master aux input are cleared only when first fetched in a block.
 */
#include "engine/patch/H3StreamManager.h"

#include <algorithm>
#include <bit>
#include <cassert>
#include <cmath>

namespace Zel::H3M {

namespace {

constexpr int8_t none = -1;  // ends an input layout; in an output layout: no host channel
// The layout counts this channel, but the host doesn't feed it, so it reads from the silent
// buffer.
constexpr int8_t silence = -2;

// Host channel of each channel, by the host's number of input channels.
constexpr int8_t inputLayouts[][Channel::count + 1] = {
    {none},
    {0, none},
    {0, 1, none},
    {0, 2, silence, silence, 1, none},
    {0, 1, 2, 3, none},
    {0, 2, 3, 4, 1, none},
    {0, 2, 3, 4, 1, 5, none},
    {0, 4, 5, 6, 2, silence, 1, 3, none},
    {0, 4, 5, 6, 2, 7, 1, 3, none},
};

// Host channel of each channel of the main output, by the number of its host channels.
constexpr int8_t outputLayouts[][Channel::count] = {
    {0, 1, 0, 1, none, none, 0, 1}, {0, 2, 0, 2, 1, none, 0, 2}, {0, 1, 2, 3, none, none, 0, 1},
    {0, 2, 3, 4, 1, none, 0, 2},    {0, 2, 3, 4, 1, 5, 0, 2},    {0, 4, 5, 6, 2, none, 1, 3},
    {0, 4, 5, 6, 2, 7, 1, 3},
};

// Two copies at 0.7071 carry the power of one at full level: 0.5 + 0.5 = 1.
constexpr float centreGain = 0.70710671f;
constexpr float lfeGain = 0.1f;

}  // namespace

void H3StreamManager::prepare(int32_t newBlockSize, int32_t newInputLayout, int32_t newOutputCount) {
    blockSize = newBlockSize;
    inputLayout = std::clamp(newInputLayout, 0, 8);
    outputCount = std::max(newOutputCount, 0);
    // Between 2 and 8, as the output layouts need. Six inputs and eight outputs give a main output
    // of six channels and one further pair; six inputs and two outputs give plain stereo.
    mainChannels = std::max(std::min(inputLayout, outputCount), 2);
    // Only the centre and LFE need memory here, for layouts without a host channel for them.
    // inputStage() points the others at the host's channels.
    for (Bus& bus : outputs) allocateChannels(bus, Channel::centre, Channel::lfe);
    for (Bus& bus : sends) allocateChannels(bus, 0, Channel::count - 1);
    for (Bus& bus : work) allocateChannels(bus, 0, Channel::count - 1);
    if (inputLayout > 0) allocateChannels(finiteInputs, 0, Channel::count - 1);
    silent.setSize(blockSize, 0, true);
    missing.setSize(blockSize, 0, true);
}

void H3StreamManager::allocateChannels(Bus& bus, int32_t first, int32_t last) {
    // The spare samples keep channels apart in the processor's cache, whose sets repeat every 4096 bytes.
    const int32_t stride = blockSize + 16;
    bus.memory.setSize(stride * (last - first + 1), 0, true);
    for (int32_t channel = first; channel <= last; ++channel)
        bus.channels[channel] = bus.memory.get() + stride * (channel - first);
    bus.usage = 0;
}

void H3StreamManager::clear(float* channel) const {
    std::fill_n(channel + offset, frames, 0.0f);
}

float* H3StreamManager::clearHostChannel(int32_t channel) {
    // Channels that the host lacks or passes as null share one scratch buffer, so that callers can
    // write without checking.
    float* samples = channel < outputCount ? hostOutputs[channel] : nullptr;
    if (!samples) samples = missing.get();
    clear(samples);
    return samples;
}

void H3StreamManager::inputStage(float** newInputs, float** newOutputs, int32_t newFrames,
                                 int32_t newOffset) {
    assert(newOffset + newFrames <= blockSize);
    hostInputs = newInputs;
    hostOutputs = newOutputs;
    frames = newFrames;
    offset = newOffset;
    for (Bus& bus : sends) bus.usage = 0;
    work[2].usage = 0;

    Bus& main = outputs[0];
    float* host[Channel::count];
    for (int32_t channel = 0; channel < mainChannels; ++channel) host[channel] = clearHostChannel(channel);
    for (int32_t channel = 0; channel < Channel::count; ++channel) {
        // Several channels may share a host channel: in stereo the surround channels point at the
        // front ones and are mixed there simply by being added.
        const int8_t hostChannel = outputLayouts[mainChannels - 2][channel];
        if (hostChannel != none) main.channels[channel] = host[hostChannel];
    }
    main.usage = mainChannels;

    activeOutputs = requestedOutputs.load(std::memory_order_relaxed);
    // Visits the set bits from the lowest up, without bit 0, the main output. With six main
    // channels, output 2 starts at host channel 6 + 2 x 1 = 8.
    for (uint32_t others = activeOutputs & ~1u; others; others &= others - 1) {
        const int32_t number = std::countr_zero(others);
        const int32_t hostChannel = mainChannels + 2 * (number - 1);
        float** channels = outputs[number].channels;
        channels[Channel::left] = channels[Channel::leftSurround] = channels[Channel::extraLeft] =
            clearHostChannel(hostChannel);
        channels[Channel::right] = channels[Channel::rightSurround] = channels[Channel::extraRight] =
            clearHostChannel(hostChannel + 1);
        outputs[number].usage = 0;
    }
    // Comes after the loop, so that the pairs' host channels are still cleared and stay silent
    // while their sound goes to the main output.
    if (auxFold.load(std::memory_order_relaxed)) activeOutputs = 1;
}

void H3StreamManager::outputStage() {
    Bus& main = outputs[0];
    if (mainChannels == 2) {
        if (main.usage > Channel::centre) fold(main, Channel::centre, centreGain);
        if (main.usage > Channel::lfe) fold(main, Channel::lfe, lfeGain);
    } else {
        const int8_t* layout = outputLayouts[mainChannels - 2];
        // Surround goes by the layout instead of the usage: seven channels lack only the LFE, four
        // lack the centre too.
        if (layout[Channel::lfe] == none) fold(main, Channel::lfe, lfeGain);
        if (layout[Channel::centre] == none) fold(main, Channel::centre, centreGain);
    }
    for (uint32_t others = activeOutputs & ~1u; others; others &= others - 1) {
        Bus& bus = outputs[std::countr_zero(others)];
        if (bus.usage > Channel::centre) fold(bus, Channel::centre, centreGain);
        // Below eight channels the LFE is dropped.
        if (bus.usage > Channel::lfe) fold(bus, Channel::lfe, bus.usage == Channel::count ? lfeGain : 0.0f);
    }
}

void H3StreamManager::fold(Bus& bus, int32_t channel, float gain) {
    const float* source = bus.channels[channel] + offset;
    float* left = bus.channels[Channel::left] + offset;
    float* right = bus.channels[Channel::right] + offset;
    for (int32_t i = 0; i < frames; ++i) left[i] += gain * source[i];
    for (int32_t i = 0; i < frames; ++i) right[i] += gain * source[i];
    // getBusBuffers() doesn't clear the centre and LFE, so they must be left at zero for the next
    // block. This is also why a fold with gain 0 isn't pointless.
    clear(bus.channels[channel]);
}

// What was written into a bus that nobody read is gone in the next block.
float** H3StreamManager::open(Bus& bus, int32_t channels) {
    // If two channels are open and a patch asks for six, only channels 2 to 5 are cleared. What
    // other patches have added in this block stays.
    for (; bus.usage < channels; ++bus.usage) clear(bus.channels[bus.usage]);
    return bus.channels;
}

float** H3StreamManager::getBusBuffers(int32_t number, int32_t channels) {
    if (number == 0 && getMasterAux()) return open(work[2], channels);
    // The range is tested before the shift, which is undefined for 32 and more. Whatever fails, -1
    // included, ends at the main output.
    const bool own = number > 0 && number < outputBusCount && (activeOutputs >> number & 1);
    Bus& bus = outputs[own ? number : 0];
    bus.usage = std::max(bus.usage, channels);
    return bus.channels;
}

float** H3StreamManager::getSendBus(int32_t index, int32_t channels) {
    return open(sends[index], channels);
}

// Returns the channel, or a sanitised copy in `spare`: the host's memory isn't ours to write.
float* H3StreamManager::makeFinite(float* hostChannel, float* spare) const {
    const float *first = hostChannel + offset, *last = first + frames;
    if (std::all_of(first, last, [](float x) { return std::isfinite(x); })) return hostChannel;
    std::transform(first, last, spare + offset, [](float x) { return std::isfinite(x) ? x : 0.0f; });
    return spare;
}

float** H3StreamManager::getInputChannels(int32_t* count) {
    const int8_t* layout = inputLayouts[inputLayout];
    // The count includes silent channels: a host with three inputs gives five, of which 2 and 3
    // are silent. The tables have one entry more than there are channels, so that eight still end
    // with none.
    for (*count = 0; layout[*count] != none; ++*count) {
        float* samples = hostInputs && layout[*count] != silence ? hostInputs[layout[*count]] : nullptr;
        inputs[*count] = samples ? makeFinite(samples, finiteInputs.channels[*count]) : silent.get();
    }
    return *count ? inputs : nullptr;
}

void H3StreamManager::setOutputBusActive(int32_t hostChannel, bool on) {
    if (hostChannel < mainChannels) return;
    // With a stereo main output, host channels 4 and 5 both give output 2. The change is heard
    // from the next inputStage() on.
    const int32_t number = (hostChannel - mainChannels) / 2 + 1;
    if (number >= outputBusCount) return;
    if (on)
        requestedOutputs.fetch_or(1u << number, std::memory_order_relaxed);
    else
        requestedOutputs.fetch_and(~(1u << number), std::memory_order_relaxed);
}

}  // namespace Zel::H3M
