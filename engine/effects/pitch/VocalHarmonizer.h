#pragma once

#include <array>
#include <atomic>

#include "engine/blocks/delay/CrossfadeDelayLine.h"
#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/ReadOut.h"
#include "engine/effects/pitch/AutoTuneVoice.h"
#include "engine/effects/pitch/VocalScales.h"
#include "engine/midi/CurrentOrLastTriad.h"

namespace Zel::H3M {

// Up to four singers who harmonize with the lead: at intervals of a key and scale, at fixed intervals or on a
// fixed note, each with a pan position, a delay and formants of its own.
class VocalHarmonizer final : public H3Effect, private AutoTuneVoiceUser {
public:
    VocalHarmonizer(kxDSP_Parent* owner, H3ProcessContext* context);

    // "gTxt": 16 characters with the chord that is played on the keys. "tune": how far a harmony still is
    // from its note, -1 to 1 for half a semitone. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void notify(uint32_t flags, double value) override;      // audio
    bool handleEvent(const H3Event& event) override;         // audio; patches send it none, an owner may
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override;
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    static constexpr int32_t voiceCount = 4;
    enum Parameter : int32_t {  // those that end in 1 stand for four, one for each voice
        Range,
        Key,
        Scale,
        TimeHumanize,
        TuneHumanize,
        Smooth,
        Reference,
        Sync,
        RootOctSplit,
        LeadVol,
        HarmVol,
        On1,
        Mode1 = On1 + voiceCount,
        Note1 = Mode1 + voiceCount,
        Vol1 = Note1 + voiceCount,
        Pan1 = Vol1 + voiceCount,
        Formant1 = Pan1 + voiceCount,
        Delay1 = Formant1 + voiceCount,
        EQOn = Delay1 + voiceCount,
        EQHigh,
        EQHighF,
        EQMid,
        EQMidF,
        EQLow,
        EQLowF,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    using VoiceRows = std::array<kxParameterInfo, voiceCount>;
    static VoiceRows variants(int32_t first, const kxParameterType* type);
    static const VoiceRows noteRows[3];  // by mode
    static const VoiceRows syncedDelayRows;

    enum class Mode { Scale, Chroma, Fixed };
    struct Harmony {
        AutoTuneVoice singer;
        CrossfadeDelayLine line;
        Mode mode = Mode::Scale;
        // Semitones from the lead; of a fixed note from three octaves below the reference.
        int32_t target = 0;
        PitchSlide slide;
        bool hasSung = false;
        float delay = 0.0f;  // samples
        BlockSmoother left, right;
    };
    struct Band {
        Biquad filter;
        BlockSmoother gain{1.0f};
        BlockSmoother frequency{1000.0f};
    };

    float correctPitch(int32_t voice, bool isVoiced, float hz, float milliseconds) override;
    void setVoiceParameter(int32_t voice, int32_t first, float value);
    void updateNote(int32_t voice);
    void updateVoiceGains(int32_t voice);
    void updateDelays();
    void moveBands();

    PitchTrackingInput input;
    Harmony harmonies[voiceCount];
    BlockSmoother leadLevel{1.0f}, harmonyLevel;

    int32_t key = 0, scale = 0;
    float reference = 440.0f;
    SlideTime slideTime;
    ReadOut shownDistance;

    Band bands[3];            // high, mid, low
    BlockSmoother equalised;  // 0 plain, 1 through the bands
    ControlTick bandTick;

    CurrentOrLastTriad chord;
    std::atomic<const char*> chordName;  // audio writes
    char shownChord[16] = {};            // message thread
};

}  // namespace Zel::H3M
