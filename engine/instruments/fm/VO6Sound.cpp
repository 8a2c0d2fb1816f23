// The FM instrument's signal path from its voices through the buses and effects to the output.
#include <algorithm>
#include <cmath>

#include "engine/instruments/fm/ChunkKernel.h"
#include "engine/instruments/fm/VO6.h"

namespace Zel::H3M::VO6 {

void VO6::notify(uint32_t flags, double value) {
    for (EffectSlot& slot : slots) slot.notify(flags, value);
}

VO6::Buses VO6::getBuses() {
    Buses buses;
    for (size_t i = 0; i < buses.size(); ++i) buses[i] = buffers[i].get();
    return buses;
}

// The voices play into the buses, which finish left empty.
void VO6::render(const AudioSlice& slice) {
    int32_t flags = ProcessFlag::outputSilent;
    FmInstrument::render({nullptr, getBuses().data(), &flags, slice.played, slice.frames});
    if (!(flags & ProcessFlag::outputSilent)) soundingBuses |= 1;  // where voices that were cut off fade
}

// The effects run on whole blocks.
void VO6::finish(const AudioSlice& block) {
    Buses buses = getBuses();
    float* const* const spare = &buses[2 * busCount];
    const int32_t frames = block.frames;

    bool sounds = false;
    for (int32_t bus = 0; bus < busCount; ++bus) {
        float** const own = &buses[size_t(2 * bus)];
        const bool busSounds = slots[bus].process(own, spare, frames, soundingBuses >> bus & 1);
        sounds |= busSounds;
        if (bus == 0 || !busSounds) continue;
        for (size_t channel = 0; channel < 2; ++channel)
            for (int32_t i = 0; i < frames; ++i) buses[channel][i] += own[channel][i];
    }
    for (int32_t slot = busCount; slot < slotCount; ++slot)
        sounds = slots[slot].process(buses.data(), spare, frames, sounds);

    if (sounds) {
        addToOutputs(block);
        block.setSounding();
    } else {
        level = levelTarget;
    }
    for (size_t i = 0; i < 2 * busCount; ++i) std::fill_n(buses[i], frames, 0.0f);
    soundingBuses = 0;
}

void VO6::addToOutputs(const AudioSlice& block) {
    constexpr float seconds = 0.005f;  // smooths the small steps in which the parameter comes
    const float coefficient = std::min(context->inverseSampleRate / seconds, 1.0f);
    float gain = level;
    for (int32_t channel = 0; channel < 2; ++channel) {
        const float* const source = buffers[channel].get();
        float* const output = block.outputs[channel] + block.offset;
        if (level == levelTarget) {
            for (int32_t i = 0; i < block.frames; ++i) output[i] += source[i] * gain;
            continue;
        }
        gain = level;
        for (int32_t i = 0; i < block.frames; ++i) {
            gain += (levelTarget - gain) * coefficient;
            output[i] += source[i] * gain;
        }
    }
    level = std::fabs(levelTarget - gain) < 1e-6f ? levelTarget : gain;
}

uint32_t VO6::mix(std::span<FmVoice* const> group, OperatorBank::Sound* sounds, int32_t frames,
                  float* const* buses) {
    // Where a filtered channel goes. Without a gain it is not heard on that side.
    struct Route {
        Voice* voice;
        const LinearRamp* gains[2];
        int32_t bus;
    };
    constexpr size_t most = groupSize * (carrierCount + 2);
    VoiceFilter::Channel channels[most];
    Route routes[most];
    size_t count = 0;
    alignas(32) float sampleSounds[groupSize][2][OperatorBank::longestChunk];

    for (size_t i = 0; i < group.size(); ++i) {
        auto& voice = *static_cast<Voice*>(group[i]);
        voice.lastLeft = voice.lastRight = 0.0f;
        for (int32_t index = 0; index < carrierCount; ++index) {
            if (!(settings.algorithm->carriers >> index & 1) || !voice.operators.sounded(index)) continue;
            channels[count] = {sounds[i][index], &voice.memories[index], &voice.filter};
            const LinearRamp* const gains = voice.gains[index];
            routes[count++] = {&voice, {&gains[0], &gains[1]}, operatorBuses[index]};
        }
        if (!voice.playsSample()) continue;
        float* const left = sampleSounds[i][0];
        float* const right = sampleSounds[i][1];
        for (int32_t frame = 0; frame < frames; ++frame) {
            voice.sample.advance();
            left[frame] = voice.sample.left();
            right[frame] = voice.sample.right();
        }
        channels[count] = {left, &voice.memories[carrierCount], &voice.filter};
        routes[count++] = {&voice, {&voice.sampleGain, nullptr}, sampleBus};
        channels[count] = {right, &voice.memories[carrierCount + 1], &voice.filter};
        routes[count++] = {&voice, {nullptr, &voice.sampleGain}, sampleBus};
    }
    VoiceFilter::process({channels, count}, filterMode, frames);

    uint32_t playedBuses = 0;
    runChunkKernel(frames, [&](auto, int32_t frames) {
        for (size_t i = 0; i < count; ++i) {
            const auto& [voice, gains, bus] = routes[i];
            const float* const source = channels[i].samples;
            playedBuses |= 1u << bus;
            for (int32_t side = 0; side < 2; ++side) {
                if (!gains[side]) continue;
                const LinearRamp gain = *gains[side];
                float* const output = buses[2 * bus + side];
                for (int32_t frame = 0; frame < frames; ++frame)
                    output[frame] += source[frame] * gain.at(frame);
                (side == 0 ? voice->lastLeft : voice->lastRight) += source[frames - 1] * gain.at(frames - 1);
            }
        }
    });
    for (FmVoice* const voice : group) static_cast<Voice*>(voice)->advance(frames);
    return playedBuses;
}

}  // namespace Zel::H3M::VO6
