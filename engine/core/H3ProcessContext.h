#pragma once

#include <cstdint>

namespace Zel::H3M {

// The timing and format that an engine instance shares with everything in it. Written by the embedding
// processor, between blocks on the audio thread or while audio is stopped.
struct H3ProcessContext {
    float sampleRate = 44100.0f;
    float inverseSampleRate = 1.0f / 44100.0f;
    int32_t blockSize = 4096;  // most frames that one process call may ask for
    int32_t inputChannels = 2;
    int32_t outputChannels = 2;   // all that the host passes, those of further output pairs included
    double position = 0.0;        // beats (quarter notes)
    double positionOrigin = 0.0;  // beats; objects measure from here
    double beatsPerBar = 4.0;
    double tempo = 120.0;         // beats per minute
    double beatsPerSample = 0.0;  // 0 until the first setSampleRate or setTempo
    double samplesPerBeat = 0.0;
    bool playing = false;

    void setSampleRate(float rate);
    bool setTempo(double beatsPerMinute);  // returns whether it changed
    void advance(int32_t frames) { position += frames * beatsPerSample; }

private:
    void updateBeatRates();
};

}  // namespace Zel::H3M
