#pragma once

#include <cstdint>

namespace Zel::H3M {

class H3StreamManager;

// A patch's output stage: adds its sound, panned and scaled, to one output and to the four sends. Gains move
// in short ramps, so that changing them never clicks. Audio, or the message thread before the patch plays.
class H3SendAndOutput {
public:
    static constexpr int32_t sendCount = 4;

    // rampRate: share of a change that one sample covers. Gains start at their targets.
    void prepare(H3StreamManager* streams, float rampRate);

    // Levels and gains are linear.
    void setLevel(float newLevel);
    void setPan(float newPan);  // 0 left, 1 right
    void setMasterGain(float gain);
    void setOutputBus(int32_t bus) { chosenBus = bus; }  // 0 none, 1 to 32
    // beforeLevel: the send doesn't follow the patch's level.
    void setSend(int32_t index, bool on, bool beforeLevel, float level);

    // Locked, it bypasses the Master aux patch and plays to the main output, whatever bus is set: for
    // that patch itself.
    void lockOutput(bool locked);

    // Up to 8 channels; with none, gains only jump to their targets.
    void process(float** inputs, int32_t frames, int32_t offset, int32_t channels);

private:
    struct Gain {
        float current = 0.0f;
        float target = 0.0f;
    };
    struct Send {
        bool on = false;
        bool beforeLevel = false;
        float level = 0.0f;
        Gain gain;
    };
    enum Side : int32_t { left, right, centre, sideCount };

    void changeOutput(bool sounded);
    bool isFormerAudible() const;
    void finishRamps();
    void updateMainGains();
    void updateSend(Send& send);
    void playTo(int32_t bus, Gain* gains, float** inputs, int32_t frames, int32_t offset, int32_t channels);
    void mix(const float* input, float* output, int32_t frames, const Gain& gain) const;
    void advance(Gain& gain, int32_t frames) const;

    H3StreamManager* streams = nullptr;
    float rampRate = 1.0f;
    float level = 1.0f;
    float pan = 0.5f;
    float masterGain = 1.0f;
    int32_t outputBus = 0;
    int32_t chosenBus = 0;  // applies once the output before has faded
    bool outputLocked = false;
    bool masterAux = false;  // a Master aux patch processes the main output and applies the master gain
    Send sends[sendCount];
    Gain sides[sideCount];
    int32_t formerBus = 0;        // the output before this one
    Gain formerSides[sideCount];  // what fades there
    bool sounds = false;          // in the last block
};

// Raises a peak meter by looking at a few samples of a block.
void updatePeak(const float* samples, int32_t frames, float* peak);

}  // namespace Zel::H3M
