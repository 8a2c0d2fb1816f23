#pragma once

#include <cstdint>

#include "engine/util/Relaxed.h"

namespace Zel::H3M {

// The format and timing that an engine instance shares with everything in it.
struct H3ProcessContext {
    // The format is written while audio is stopped.
    float sampleRate = 44100.0f;
    float inverseSampleRate = 1.0f / 44100.0f;
    int32_t blockSize = 4096;  // most frames that one process call may ask for
    int32_t inputChannels = 2;
    int32_t outputChannels = 2;  // all that the host passes, those of further output pairs included

    // The audio side writes the timing. The message thread reads it when it builds a part while others play;
    // such a part is notified of tempo and meter when the audio side adopts it.
    Relaxed<double> position{0.0};        // beats (quarter notes)
    Relaxed<double> positionOrigin{0.0};  // beats; objects measure from here
    Relaxed<double> beatsPerBar{4.0};
    Relaxed<double> tempo{120.0};         // beats per minute
    Relaxed<double> beatsPerSample{0.0};  // 0 until the first setSampleRate or setTempo
    Relaxed<double> samplesPerBeat{0.0};
    Relaxed<bool> playing{false};

    void setSampleRate(float rate);
    // What a host reports; values that aren't finite are ignored. They return whether the value changed.
    bool setTempo(double beatsPerMinute);  // from 1 to 5000, or 0 for a song that stands
    bool setBeatsPerBar(double beats);
    bool setPosition(double beats);  // measured from the start of the song
    void advance(int32_t frames) { position += frames * beatsPerSample; }

private:
    void updateBeatRates();
};

}  // namespace Zel::H3M
