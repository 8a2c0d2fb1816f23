#pragma once

#include <array>
#include <cstdint>

namespace Zel::H3M {

// A resonant filter for up to eight channels. At high resonance it tracks its own level and damps itself, so
// that it never blows up. Audio thread.
class StateVariableFilter {
public:
    static constexpr int32_t maxChannels = 8;

    // The steep low-pass and band-pass go with tickTwoStage, the others with tick. Neither step fills the
    // state that GentleLowpass or SteepHighpass puts out: these two only choose the tuning and the second
    // output.
    enum Mode : int32_t {
        SteepLowpass,
        Lowpass,
        GentleLowpass,
        SteepBandpass,
        Bandpass,
        SteepHighpass,
        Highpass
    };

    void reset();  // silence and mode Lowpass; the tuning stays
    void setMode(Mode newMode);

    // Both run from 0 to 1. Call it again every
    // few samples while one of them moves, and now and then at high resonance.
    void setFrequencyAndResonance(float shareOfNyquist, float resonance);

    // One sample of one channel.
    float tick(int32_t channel, float x) {
        Channel& c = channels[channel];
        stepWithHigh(c, x);
        return 0.5f * c.*output;
    }

    // A run of the first two channels in place, in mode Highpass: as tick, but faster.
    void highpassStereo(float* left, float* right, int32_t frames) {
        Channel first = channels[0], second = channels[1];  // copies stay in registers
        for (int32_t i = 0; i < frames; ++i) {
            stepWithHigh(first, left[i]);
            stepWithHigh(second, right[i]);
            left[i] = 0.5f * first.high;
            right[i] = 0.5f * second.high;
        }
        channels[0] = first;
        channels[1] = second;
    }

    // One sample through a second stage that follows the first: for a signal at twice the rate.
    float tickTwoStage(int32_t channel, float x) {
        Channel& c = channels[channel];
        c.secondBand += limitedTuning * (c.low - c.secondLow - c.secondBand);
        c.secondLow += limitedTuning * c.secondBand;
        step(c, x);
        return 0.5f * c.*output;
    }

    // After a tick, at the same scale: the first stage's output in the steep modes, else the input.
    float getSecondOutput(int32_t channel) const { return 0.5f * channels[channel].*secondOutput; }

private:
    struct Channel {
        float previous = 0.0f;  // input, with an offset against denormals
        float low = 0.0f, band = 0.0f, high = 0.0f;
        float secondLow = 0.0f, secondBand = 0.0f;
        float gentleLow = 0.0f, secondHigh = 0.0f;
    };

    float step(Channel& c, float x) const {
        const float high = (x + c.previous - damping * c.band) - c.low;
        c.band += bandTuning * high;
        c.low += lowTuning * c.band;
        c.previous = x + 1e-8f;
        return high;
    }
    void stepWithHigh(Channel& c, float x) const { c.high += (step(c, x) - c.high) * (1.9f - limitedTuning); }
    float ringingEnergy() const;

    Mode mode = Lowpass;
    float Channel::* output = &Channel::low;
    float Channel::* secondOutput = &Channel::low;
    float follower = 1e-8f;  // least damping that the ringing needs
    float bandTuning = 0.0f, lowTuning = 0.0f;
    float limitedTuning = 0.0f;  // bandTuning up to 1
    float damping = 0.0f;
    std::array<Channel, maxChannels> channels;
};

}  // namespace Zel::H3M
