#pragma once

#include "engine/core/H3Event.h"
#include "engine/instruments/drums/DrumNoises.h"
#include "engine/instruments/drums/DrumRenderCache.h"
#include "engine/instruments/drums/DrumSettings.h"
#include "engine/voices/H3Voice.h"

namespace Zel::H3M {

enum class DrumVoiceMode {
    Record,      // synthesizes to the output and into the cache
    Live,        // to the output only
    RecordOnly,  // into the cache only
    Playback,    // plays the cache
};

// One hit of the drum synthesizer: the sum of its modules, each with an envelope, or the recording of an
// equal hit. It can be copied, so that a hit which is choked finishes its recording unheard. Audio.
class DrumVoice : public H3Voice {
public:
    // What all hits of an instrument share. It outlives them.
    struct Sources {
        const DrumSettings* settings;
        const DrumNoises* noises;  // null leaves only the membranes
        DrumRenderCache* cache;
    };

    void start(const H3Event& noteOn, const Sources& sources, DrumVoiceMode mode, float pitchRatio);
    void holdEndlessly() { isHoldEndless = true; }  // the second kick, until endHold
    void endHold() { isHoldEndless = false; }
    void glideTo(float pitchRatio, int32_t key);
    void release();
    void choke();
    void kill();

    // Adds to the buffers, which a RecordOnly voice doesn't have. Returns false when the hit has ended.
    bool render(float* left, float* right, int32_t frames);

    DrumVoiceMode mode = DrumVoiceMode::Live;
    int32_t glideKey = -1;  // that it has glided to
    bool held = true;
    bool wasRendered = false;  // before that, it can be cut off without a fade

private:
    static constexpr int32_t chunkSize = 64;
    struct Chunk {
        float left[chunkSize], right[chunkSize];
    };
    struct Envelope : DrumSettings::Envelope {
        float level = 0.0f;  // 0 for a module that is off or has ended
        bool tailSwitched = false;
    };

    void startModules(const DrumNoises* noises, float pitchRatio);
    void endAs(int32_t newState, float newPlaybackDecay);

    bool playBack(float* left, float* right, int32_t frames);
    void mix(const Chunk& sum, float* left, float* right, int32_t frames);
    bool synthesize(Chunk& sum, int32_t frames);
    void renderModule(Drum::Module module, Chunk& sound, int32_t frames);
    void renderLayer(Drum::Module module, Chunk& sound, int32_t frames);
    void renderTones(Chunk& sound, int32_t frames);
    int64_t framesOfHold(Drum::Module module) const;
    void applyEnvelope(Drum::Module module, Chunk& sound, int32_t frames);
    bool squelch(Drum::Module module);

    const DrumSettings* settings = nullptr;
    DrumRenderCache* cache = nullptr;
    float gain = 0.0f;
    int64_t framesPlayed = 0;
    bool isHoldEndless = false;

    int32_t playbackPosition = 0, playbackLength = 0;
    float playbackGain = 1.0f, playbackDecay = 1.0f;

    Envelope envelopes[Drum::moduleCount];
    float tonesAmplitude = 1.0f;  // falls linearly
    KickModel kick = {};
    Kick9Model kick9 = {};
    ModalModel modal[2] = {};
    NoiseGrainModel grain[2] = {};
    SampleLayerModel layer[3] = {};
    ThreeToneModel tones = {};
};

}  // namespace Zel::H3M
