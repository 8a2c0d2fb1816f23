#pragma once

#include "engine/core/kxDSP.h"
#include "engine/voices/H3Voice.h"

namespace Zel::H3M::Piano {

// What a voice reads of its instrument.
struct Controls {
    float operator[](int32_t parameter) const { return instrument.getParameter(parameter); }
    // Per sample, for a decay whose rate per second has this natural logarithm.
    float decayFactor(float logOfRate) const;

    const kxDSP& instrument;
    float sampleRate;
    float bendRatio;
    float volume;
};

// A struck tine in front of an electrostatic and an electromagnetic pickup. The pickups distort the more the
// wider it swings, so that velocity sets the tone. A bell partial and hammer noise colour the attack. Audio
// thread.
class Voice : public H3Voice {
public:
    void start(const H3Event& note, const Controls& controls);
    void release(const Controls& controls);
    // Adds to both channels, and returns whether the voice still sounds.
    bool render(const Controls& controls, float* left, float* right, int32_t frames);

private:
    // The level of the attack: a peak that decays to 1, or a ramp up to it.
    struct Hammer {
        void start(float velocity, const Controls& controls);
        float next();

        bool isHard = true;
        float level = 1.0f;
        float peakFactor = 1.0f;
        float rampStep = 0.0f;
    };

    struct Pickups {
        void start(int32_t key, const Controls& controls);
        float read(float displacement, float quadrature);  // the tine now and a quarter cycle earlier
        float clip(float x) const;

        float height = 0.0f;
        float distance = 1.0f;
        float staticWeight = 0.0f, magneticWeight = 0.0f;
        float staticDc = 0.0f, magneticDc = 0.0f;
        float clipGain = 1.0f, clipMakeup = 1.0f;
    };

    struct Bell {
        void start(int32_t key, const Controls& controls);
        float incrementAt(float bend) const { return (bend * keytrack + 1.0f - keytrack) * increment; }
        float next(float bend);

        bool isActive = false;
        float phase = 0.0f;  // -1 to 1
        float increment = 0.0f;
        float keytrack = 0.0f;
        float amplitude = 1.0f;
        float decayFactor = 1.0f;
        float dryLevel = 0.0f, pickupLevel = 0.0f;
    };

    // Low-passed stereo noise, which darkens as it fades. Its level changes at random 20 times a second.
    struct Noise {
        void start(int32_t key, const Controls& controls);
        void drawLevel();
        float advance();  // returns the gain of `left` and `right`

        bool isActive = false;
        float level = 0.0f;
        float envelope = 1.0f, decayFactor = 1.0f;
        float attack = 0.0f, attackStep = 0.0f;
        float coefficient = 0.0f;
        float left = 0.0f, right = 0.0f;
        float randomness = 0.0f, randomLevel = 1.0f;
        float randomPhase = 0.0f, randomStep = 0.0f;
    };

    struct Motion;

    float heldDecayFactor(const Controls& controls) const;
    void move(const Controls& controls, Motion& motion, int32_t frames);
    void pickUp(const Motion& motion, float* left, float* right, int32_t frames);

    Hammer hammer;
    Pickups pickups;
    Bell bell;
    Noise noise;

    float phase = 0.5f;  // of the tine, -1 to 1
    float increment = 0.0f;
    float amplitude = 0.0f;
    float decayFactor = 1.0f;
    float bend = 1.0f;  // smoothed
    float velocityGain = 1.0f;
    float gain = 0.0f;  // smoothed
};

}  // namespace Zel::H3M::Piano
