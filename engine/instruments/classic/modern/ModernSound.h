#pragma once

#include "engine/blocks/oscillators/AnalogOscillator.h"
#include "engine/instruments/classic/modern/ModernFilters.h"
#include "engine/instruments/classic/modern/ModernGlide.h"
#include "engine/instruments/classic/modern/ModernModulation.h"
#include "engine/instruments/common/MixerDrive.h"

namespace Zel::H3M::Modern {

// All that one voice of a ModernAnalogV2 computes. With its oscillator models and delay lines it is far too
// large for the voice pool, so the instrument owns ten and lends them to its voices. Audio thread.
//
//     oscillators, subs, ring, noise, feedback -> mixer -> two filters -> post mix -> amplifier
class Sound {
public:
    struct Start {
        Modulation::Note note;
        float fine;           // semitones
        bool glides;          // from the instrument's glide origin
        int32_t unisonIndex;  // from 1; 0 without unison
        float delayShare;     // of the unison delay
    };

    void start(Shared& shared, const Start& start, const SongPlace& song);
    // Adds to both buffers, at most longestSlice frames, and returns the last of them.
    Frame render(Shared& shared, const SongPlace& song, bool isHeld, float* left, float* right,
                 int32_t frames);
    float getGain() const { return gain[0] + gain[1]; }  // of the amplifier

    Modulation modulation;
    Glide glide;

private:
    struct Oscillator {
        OscillatorModelBank models;
        AnalogOscillator core{models};
        float hz = 0.0f;
        bool wide = false;
    };

    // What each filter has beside its kernel.
    struct FilterControl {
        int32_t input = 0;
        size_t envelope = Source::Env1;
        float cutoff = 0.0f;  // 0..1, smoothed
        float smoothing = 0.0f;
        Frame output{};  // of the latest frame
    };

    // The mixer's sources, in the order of Level, their mix, and the post source, up to a control tick.
    struct Run {
        Frame channels[Level::Feedback][VoiceLaws::controlPeriod];
        Frame mix[VoiceLaws::controlPeriod];
        Frame post[VoiceLaws::controlPeriod];
    };

    void startOscillator(const Shared& shared, size_t number);
    void startFilters(const Shared& shared);

    void beginBlock(const Shared& shared);
    void tick(Shared& shared, const SongPlace& song, int32_t frame, bool isHeld);
    void tickOscillators(const Shared& shared);
    void tickGains();
    void tickFilters(const Shared& shared);
    float followCutoff(const Values& values, size_t number);
    void aimLevels(const Shared& shared);

    bool isMixed(size_t channel) const { return levels[channel] != 0.0f || levelSteps[channel] != 0.0f; }
    bool isHeard(size_t channel) const;
    void renderSources(Run& run, int32_t frames, bool synced);
    void mixSources(Run& run, int32_t frames);
    Frame renderFeedback();
    Frame filterFrame(const Run& run, int32_t i, bool hasFeedback, bool drivesPostMix);
    Frame renderRun(const Values& values, float* left, float* right, int32_t frames);
    Frame drive(Frame x, float inputGain);

    // Fixed for the note.
    int32_t unisonIndex = 0;
    bool stereoNoise = false;
    float ringRightSign = 1.0f;
    float feedbackSign = 1.0f;
    int32_t feedbackSource = 0;
    int32_t postSource = 0;

    int32_t silentFrames = 0;  // what is left of the unison delay
    int32_t framesToTick = 0;
    bool isFirstTick = true;
    float periods[2] = {};  // of the oscillators since the start

    Levels levels{};
    Levels levelSteps{};
    bool levelsMove = false;
    Frame channelGains[Level::Post] = {};  // pan and modulation
    Frame gain{};
    Frame gainStep{};

    Biquad feedbackHighpass;
    float feedbackHighpassPosition = 0.0f;
    OversampledClipper feedbackClipper;
    MixerDrive drives[2];
    FilterControl filters[2];
    Frame postMix{};  // of the latest frame
    Filter2 filter2;
    Filter1 filter1;
    Oscillator oscillators[2];
};

}  // namespace Zel::H3M::Modern
