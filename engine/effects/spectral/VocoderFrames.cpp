/*
 * Plays two overlapping frames that take turns: while one fades out, the other fades in. Each
 * collects voice and carrier sample by sample and plays its last result from the same buffer. When
 * a frame is full, the voice is analysed and the whole carrier is filtered in one go, so the work
 * comes in bursts, every half frame.
 */
#include "engine/effects/spectral/VocoderFrames.h"

#include <cmath>
#include <numbers>

#include "engine/blocks/filters/LinearPrediction.h"

namespace Zel::H3M {

VocoderFrames::VocoderFrames() {
    for (int32_t i = 0; i < frameSize; ++i)
        window[i] = float(0.5 - 0.5 * std::cos(2.0 * std::numbers::pi * (i + 1) / (frameSize + 1)));
    throat.setup(reflections.data(), order, &gain, 1);
    clear();
}

void VocoderFrames::clear() {
    frames[0] = frames[1] = Frame{};
    frames[1].position = frameSize / 2;
}

float VocoderFrames::process(float voice, float carrier, float level, float stretch) {
    const float weight = window[frames[0].position];
    // Taking the rest to 1 instead of a second window value makes the two weights add up exactly.
    return playFrame(frames[0], voice, carrier, weight, level, stretch) +
           playFrame(frames[1], voice, carrier, 1.0f - weight, level, stretch);
}

float VocoderFrames::playFrame(Frame& frame, float voice, float carrier, float weight, float level,
                               float stretch) {
    // The old result has to be read before the new carrier sample takes its place.
    const float sound = weight * frame.carrier[frame.position];
    frame.carrier[frame.position] = carrier;
    frame.voice[frame.position] = weight * voice;
    if (++frame.position == frameSize) {
        lpcFrame(frame, level, stretch);
        frame.position = 0;
    }
    return sound;
}

void VocoderFrames::lpcFrame(Frame& frame, float level, float stretch) {
    const float* voice = frame.voice.data();
    int32_t length = frameSize;
    gain = 28.0f * level;
    if (std::fabs(stretch - 1.0f) > 0.001f) {
        const float step = 1.0f / stretch;
        length = 0;
        // Stops before the last sample, as the interpolation reads one further. A stretch of 2
        // gives 1438 samples; the buffer holds 1440, so 2 is about the limit.
        for (float position = 0.0f; position < float(frameSize - 1); position += step) {
            const auto i = int32_t(position);
            stretched[length++] = voice[i] + (voice[i + 1] - voice[i]) * (position - float(i));
        }
        voice = stretched.data();
        gain *= step;
    }
    gain *= lpcFromSignal(reflections.data(), order, voice, length);
    // Both frames share this filter, so it would otherwise ring on from the other one.
    throat.clear();
    throat.process(frame.carrier.data(), frameSize, 1);
}

}  // namespace Zel::H3M
