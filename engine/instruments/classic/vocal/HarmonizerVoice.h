#pragma once

#include <span>

#include "engine/core/H3Event.h"
#include "engine/voices/H3Voice.h"

namespace Zel::H3M {

// Plays the Harmonizer's input at the pitch of one key. Grains follow each other at that pitch; each starts a
// whole number of input periods after the last, and reads the input backwards. Audio thread.
class HarmonizerVoice : public H3Voice {
public:
    struct Frame {
        float left = 0.0f;
        float right = 0.0f;
    };

    struct Source {
        std::span<const Frame> ring;  // older frames lie at higher indices
        int32_t newest = 0;           // index of the block's last frame
        float period = 1.0f;          // frames
        float bendRatio = 1.0f;
        float formantSemitones = 0.0f;
        float keyToFormant = 0.0f;  // 0 to 1
    };

    void start(const H3Event& note, int32_t newest, float sampleRate);
    void release() {
        state = VoiceState::releasing;
        gainTarget = 0.0f;
    }
    // Adds to both channels, and returns whether the voice still sounds.
    bool render(const Source& source, float* left, float* right, int32_t frames);

private:
    struct Head {
        Frame readTwice(std::span<const Frame> ring, float step);  // the sum of both

        int32_t index = 0;
        float fraction = 0.0f;
    };

    void beginGrain(const Source& source, int32_t writeIndex);

    float pitchRatio = 1.0f;
    float grainPhase = 0.0f;  // 0 to 1: the crossfade between the two heads
    Head fadingOut;
    Head fadingIn;
    Head grainStart;
    Frame emphasised;
    float gain = 0.0f;
    float gainTarget = 0.0f;
    float gainRate = 0.0f;  // per sample
};

}  // namespace Zel::H3M
