#pragma once

#include <atomic>

#include "engine/instruments/drums/DrumKit.h"
#include "engine/instruments/drums/DrumVoice.h"
#include "engine/util/Handover.h"
#include "engine/voices/DREXVoiceManagedDSP.h"

namespace Zel::H3M {

class H3Patch;

// The drum synthesizer: one drum at a time, chosen by Instrument and Model. That choice names a kit in the
// content folder, which sets the hidden parameters of ten modules and leads eight macro knobs to them. Each
// hit chokes the one before it, and a hit that equals the last one is played from a recording.
//
// The audio side asks for a kit, idle reads it, and the audio side adopts it. Until the first one is there,
// notes are ignored.
class DrumSynth final : public DREXVoiceManagedDSP {
public:
    using Voice = DrumVoice;

    enum PropertyCode : uint32_t {
        hiddenValuesChanged = 283,  // get: one byte, whether they have since it was last asked for
        contentRoot = 284,          // set: as Property::contentFolder
        restoreBegins = 285,        // set: the next kit keeps the knobs and the velocity settings
        reloadOnRestore = 286,      // set: a Model that is restored loads its kit
        firstMacroName = 1040,      // get: text, for each macro
        pitchText = 1050,           // get: text, if the kit has a pitch
    };

    DrumSynth(kxDSP_Parent* owner, H3ProcessContext* context);

    // Message thread; the audio side sends the codes that begin and end a restore.
    bool prepare(H3ProcessContext* context) override;
    void idle() override;
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;

    // Any thread.
    bool hasDynamicParameterInfo(int32_t index) const override;
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

    // Audio.
    void setParameter(int32_t index, float value) override;
    void releaseVoices() override;
    using DREXVoiceManagedDSP::stealVoice;
    void stealVoice(H3Voice* voice, Declick* target) override;

private:
    struct alignas(8) KitRequest {
        bool operator==(const KitRequest&) const = default;

        uint32_t serial = 0;  // distinguishes a new request from an earlier one for the same kit
        int16_t instrument = 0, model = 0;
    };
    struct LoadedKit {
        KitRequest request;
        DrumKit kit;
    };

    int32_t getStep(int32_t index) const {
        return getParameterInfo(index)->type->toStep(getParameter(index));
    }
    bool isOn(int32_t index) const { return getParameter(index) > 0.5f; }

    // Parameters and kits, in DrumSynth.cpp.
    void setContentRoot(const void* text, int32_t size);
    void loadNoises();
    ShortText describePitch(int32_t index) const;
    void switchInstrument();
    void requestKit();
    void adoptKit();
    void loadKit(const DrumKit& kit, bool keepsKnobs);
    void applyMacro(int32_t macro, float knob);
    void applyMacros();
    void endDocument();

    // Notes, in DrumNotes.cpp.
    bool play(const H3Event& event) override;
    void render(const AudioSlice& slice) override;
    void updateSettings() override { settings.update(*this, context->sampleRate); }
    void noteOn(const H3Event& event);
    void noteOff(int32_t key);
    void endNotes(int32_t controller);
    void applyVelocityToMacro(int32_t velocity);
    bool glides() const;
    bool glideHeldVoice(const H3Event& event, float pitchRatio);
    void startHit(const H3Event& event, float pitchRatio);
    void choke(Voice& voice, int32_t recorderTag);
    void handOverRecording(Voice& voice, int32_t recorderTag);
    void renderRecorder(int32_t frames);

    H3Patch* const patch;

    // Message thread.
    std::string root;
    bool areNoisesDue = false;
    bool isKitDue = false;                               // the chosen one, from a new root
    std::vector<std::unique_ptr<DrumNoises>> noiseSets;  // voices may still play an earlier one
    ShortText shownPitch;
    bool shownHiddenChanged = false;

    // Between the threads. Only `noises` orders other memory.
    std::atomic<const DrumNoises*> noises = nullptr;  // the message thread writes
    Handover<LoadedKit> kits{std::make_unique<LoadedKit>()};
    // The audio side writes the next three.
    std::atomic<KitRequest> wantedKit = KitRequest{.serial = 1};
    std::atomic<uint32_t> macrosWithTargets = 0;  // a bit for each
    std::atomic<int32_t> pitchParameter = 0;

    std::atomic<bool> hiddenChanged = false, displayChanged = false;
    std::atomic<bool> restoring = false, reloadsOnRestore = false;

    // Audio.
    std::array<DrumMacro, Drum::macroCount> macros;
    KitRequest playingKit;     // its serial is 0 before the first
    bool hasOwnKnobs = false;  // not those that a kit still has to set
    bool readsDocument = false;
    int32_t velo2Target = 0;  // a macro, from 1; 0 for none
    bool isHoldEndless = false;
    DrumSettings settings;

    DrumRenderCache cache;
    Voice recorderVoice;  // finishes the recording of a hit that was cut short
    bool recorderRuns = false;
    const DrumNoises* lastNoises = nullptr;
    int32_t lastSemitones = -1, lastVelocity = -1;
    int32_t lastGlideKey = -1;  // while it is held, other keys don't strike
};

}  // namespace Zel::H3M
