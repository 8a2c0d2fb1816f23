#pragma once

#include "engine/content/H3ContentItem.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Adds a rotating loudspeaker that was measured: a recording holds its impulse response at each of many
// angles, one after the other, with a loop as long as one response. Without the recording it stays silent.
class ConvolutionLeslie final : public H3Effect {
public:
    ConvolutionLeslie(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio
    // Adds to what the outputs hold.

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    enum Parameter : int32_t { Speed, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    static constexpr int32_t longestResponse = 1024;

    void openRecording();
    float convolve(float x);

    ContentRef recording;
    const float* impulseResponses = nullptr;  // null without a recording
    int32_t responseCount = 0, responseLength = 0;

    float angle = 0.0f;                       // 0 up to responseCount
    float speed = 0.0f;                       // responses per sample
    float history[2 * longestResponse] = {};  // newest first, and all of it twice: any window is contiguous
    int32_t newest = 0;
};

}  // namespace Zel::H3M
