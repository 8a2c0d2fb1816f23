#pragma once

#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/instruments/classic/modern/ModernSound.h"
#include "engine/instruments/classic/modern/ModernUpsampler.h"
#include "engine/instruments/classic/modern/ShapeFiles.h"
#include "engine/midi/NoteStack.h"
#include "engine/voices/H3VoiceUser.h"
#include "engine/voices/Instrument.h"

namespace Zel::H3M {

class StepSequencerV2;

// The largest subtractive instrument: two oscillators of twenty shapes, two filters and two modulation
// matrices, in up to ten voices with unison and glide. At 88.2, 96, 176.4 and 192 kHz it renders at 44.1 or
// 48 kHz and interpolates.
class ModernAnalogV2 final : public Instrument, public H3VoiceUser {
public:
    // Properties for the message thread. Like those of the sequencer, they return false even when accepted.
    enum : uint32_t {
        ContentRoot = 560,  // text
        StoreShape1,        // int32: a user slot from 0 to 7
        StoreShape2,
        Bank1,  // text
        Bank2,
    };
    // Properties for the audio thread, beside those that a StepSequencerV2 sends.
    static constexpr uint32_t killVoice = code("klVc");   // set, without data: the quietest one
    static constexpr uint32_t voiceCount = code("crVc");  // get: int32

    ModernAnalogV2(kxDSP_Parent* owner, H3ProcessContext* context);

    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;

    // Message thread.
    bool prepare(H3ProcessContext* context) override;  // audio stopped
    void idle() override;

    // Any thread.
    bool hasDynamicParameterInfo(int32_t index) const override;
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

    // Audio thread, as all below.
    void setParameter(int32_t index, float value) override;
    void releaseVoices() override;

private:
    static constexpr int32_t mostVoices = 10;

    // What started a voice: "Smart" unison takes its victims from these groups by turns.
    enum class StartKind { Single, FirstKey, LaterKey };

    struct Voice : H3Voice {
        Modern::Sound* sound = nullptr;
        StartKind startKind = StartKind::Single;
        bool leadsGlide = false;  // the next note glides from wherever this one is by then
    };

    // Parameters and properties
    int32_t stepOf(int32_t index) const { return shared.settings.values.step(index); }
    bool isOn(int32_t index) const { return shared.settings.values.isOn(index); }
    void configure();
    void passBendRange(int32_t index);
    void applyChangedStep(int32_t index);
    void restartGlobalModulators();
    void applyEdit(int32_t index, bool stepChanged);
    void takeShapes();
    void setFileProperty(uint32_t code, const void* data, int32_t size);
    void setSequencerTrack(uint32_t code, float value);
    void updateSequencerSmoothing();

    // Events
    bool play(const H3Event& event) override;
    bool noteOn(const H3Event& note);
    void noteOff(const H3Event& event);
    void returnToHeldNote(Voice& voice, const H3Event& heldNote);
    void control(int32_t controller, float value);
    void startSmartUnison(const H3Event& note, bool glides);
    int32_t releaseQuietest(int32_t wanted, bool byTurns);
    void startVoices(const H3Event& note, bool glides, int32_t wanted, StartKind kind);
    Voice* startVoice(const H3Event& note, bool glides, int32_t unisonIndex, float delayShare);
    void legatoTo(Voice& voice, const H3Event& note, bool glides);
    void releaseVoice(Voice& voice, bool forced);
    void cutAllVoices();

    // Rendering
    void render(const AudioSlice& slice) override;
    Modern::SongPlace hostPlace(int32_t hostFrame) const;
    Modern::SongPlace voicePlace(int32_t hostFrame) const;  // the linked sequencer's while that plays
    bool renderSlice(float* left, float* right, int32_t frames, int32_t hostFrame);
    bool renderUpsampled(float* left, float* right, int32_t frames, int32_t hostFrame);
    void runGlobalModulators(const Modern::SongPlace& song, int32_t frames);

    Modern::Shared shared;
    const std::unique_ptr<Modern::Sound[]> sounds = std::make_unique<Modern::Sound[]>(mostVoices);
    Modern::Upsampler upsamplers[2];
    ControlTick globalTick;
    bool restartsLfo[2] = {};  // of the modulators that run all the time
    bool restartsStepModulator[2] = {};

    NoteStack noteStack;
    uint32_t noteNumber = 0;

    const StepSequencerV2* sequencer = nullptr;
    float sequencerSmoothingHz[2] = {10000.0f, 10000.0f};

    Modern::ShapeFiles shapeFiles[2] = {{*this, Modern::Parameter::Mod1}, {*this, Modern::Parameter::Mod2}};
    std::string contentRoot;  // message thread
    bool isPrepared = false;  // by its patch, whose bend ranges it then sets
    bool isApplyingShape = false;
    std::atomic<bool> isLoadingDocument = false;  // orders nothing
};

}  // namespace Zel::H3M
