#pragma once

#include <algorithm>
#include <initializer_list>
#include <memory>
#include <string_view>
#include <utility>

#include "engine/core/kxDSP.h"
#include "tests/support/Signals.h"

// The buffers of a process call: frames of a sound from `start` on, and silence on its missing channels.
class ChannelBuffers {
public:
    ChannelBuffers(Stereo& sound, size_t start, size_t frames) : others(frames * 6) {
        add(sound.left.data() + start);
        add(sound.right.data() + start);
        fill(frames);
    }
    ChannelBuffers(Surround& sound, size_t start, size_t frames) : others(frames * 2) {
        for (std::vector<float>& channel : sound) add(channel.data() + start);
        fill(frames);
    }
    ChannelBuffers(const ChannelBuffers&) = delete;
    operator float**() { return channels; }

private:
    void add(float* channel) { channels[count++] = channel; }
    void fill(size_t frames) {
        for (float* silence = others.data(); count < 8; silence += frames) add(silence);
    }

    std::vector<float> others;
    float* channels[8];
    int32_t count = 0;
};

// An effect of the registry on a bench of its own: prepared, set by keys, played in place block by block.
// Nothing that it calls for the audio thread may allocate or lock.
class EffectOnBench {
public:
    using Settings = std::initializer_list<std::pair<const char*, float>>;

    explicit EffectOnBench(std::string_view type, Settings settings = {}, float sampleRate = 44100.0f,
                           int32_t blockSize = 512);

    EffectOnBench(const EffectOnBench&) = delete;

    void set(const char* key, float value);
    void setParameter(int32_t index, float value);
    bool send(const Zel::H3M::H3Event& event);
    void notify(uint32_t transport, double value = 0.0);
    float get(const char* key) const;
    std::string text(const char* key) const;  // as displayed
    // Float meters and read-outs.
    float meter(uint32_t code);

    // Renders in blocks of the context's size, and moves the song on.
    Stereo render(Stereo sound) {
        play(sound, sound.size(), 0);
        return sound;
    }
    Surround render(Surround sound, int32_t layout = Zel::H3M::ProcessFlag::sixChannels) {
        play(sound, sound[0].size(), layout);
        return sound;
    }
    Stereo renderSilence(size_t frames) { return render(Stereo(frames)); }
    // Renders one block that is marked as silent; returns whether the effect says that its tail is over.
    bool tailIsOver();

    Zel::H3M::H3ProcessContext context;
    int32_t flags = 0;  // of the last block
    Zel::H3M::kxDSP* operator->() { return dsp.get(); }

private:
    template <class Sound>
    void play(Sound& sound, size_t length, int32_t layout) {
        for (size_t start = 0; start < length; start += size_t(context.blockSize)) {
            const size_t frames = std::min(length - start, size_t(context.blockSize));
            ChannelBuffers buffers(sound, start, frames);
            flags = layout;
            playBlock(buffers, int32_t(frames));
        }
    }
    void playBlock(float** buffers, int32_t frames);

    struct Release {
        void operator()(Zel::H3M::kxDSP* object) const { object->release(); }
    };
    Zel::H3M::kxDSP_Parent owner;  // no patch
    std::unique_ptr<Zel::H3M::kxDSP, Release> dsp;
};

inline EffectOnBench makeEffect(std::string_view type, EffectOnBench::Settings settings = {},
                                float sampleRate = 44100.0f) {
    return EffectOnBench(type, settings, sampleRate);
}

// Gain at one frequency once the effect has settled, for a quiet sine on both sides, left output.
double gainInDb(EffectOnBench& effect, double hz, float amplitude = 0.1f);
