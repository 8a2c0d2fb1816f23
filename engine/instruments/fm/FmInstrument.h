#pragma once

#include <bitset>
#include <cmath>
#include <span>

#include "engine/blocks/filters/DcBlocker.h"
#include "engine/blocks/smoothing/ParameterSmoothers.h"
#include "engine/instruments/fm/FmSettings.h"
#include "engine/instruments/fm/OperatorBank.h"
#include "engine/midi/NoteStack.h"
#include "engine/voices/DREXVoiceManagedDSP.h"

namespace Zel::H3M {

class H3Patch;
struct H3PatchSettings;

// What an FM instrument adds to a voice's operators at a control tick.
struct FmModulation {
    float semitones = 0.0f;
    Float4 levels = {};     // -1..1, of each operator
    float feedback = 0.0f;  // -1..1
};

// A note of an FM instrument.
struct FmVoice : H3Voice {
    OperatorBank operators;
    EnvelopeState envelopes[OperatorBank::operatorCount];
    Float4 envelopeLevels = {};
    Float4 keyOctaves = {};             // what key scaling adds to each operator's gain
    Float4 keyGains = broadcast(1.0f);  // the same as factors
    float velocity = 1.0f;              // 0..1
    float zoneGain = 1.0f;              // of the patch's key and velocity zones
    float pitch = 60.0f;                // semitones, as MIDI counts them
    float glide = 0.0f;                 // semitones that it is still away from there
    float glideStep = 0.0f;             // taken off at each control tick
    float keyPressure = 0.0f;           // 0..1, follows its target
    float keyPressureTarget = 0.0f;
    FmModulation modulation;
    float cyclesPerSample = 0.0f;  // of the note, with its glide, bend and modulation
    bool neededSteps = false;      // at the last control tick
};

// What the FM instruments share: how notes, pedal, bends and glides reach their voices, how these sound, and
// how parameters move without a click. Instruments add their own parameters, modulation and mix.
class FmInstrument : public DREXVoiceManagedDSP {
public:
    static constexpr int32_t mostParameters = 256;

    bool prepare(H3ProcessContext* context) override;
    void setParameter(int32_t index, float value) override;  // audio
    void resetParametersToDefaults() override;               // while no audio runs
    bool setProperty(uint32_t code, const void* data, int32_t size) override;

    using DREXVoiceManagedDSP::stealVoice;
    void stealVoice(H3Voice* voice, Declick* target) override;  // lets it fade. Audio

protected:
    enum PlayMode : int32_t { Poly, Mono, Legato };
    // Each is smoothed. Bend is in semitones, BendWheel from -1 to 1, the others from 0 to 1.
    enum ControlSource : int32_t { Bend, BendWheel, ModWheel, Pressure, Expression, controllerCount };

    static constexpr int32_t tickFrames = OperatorBank::longestChunk;  // from one control tick to the next
    // Voices that are rendered together, in SIMD lanes.
    static constexpr size_t groupSize = OperatorBank::mostVoices;
    static constexpr int32_t voiceTag = 60;
    static constexpr float voiceGain = 0.16f;  // leaves room for eight loud notes
    static constexpr int32_t mostBuses = 3;    // stereo outputs that voices may play into

    FmInstrument(kxDSP_Parent* owner, H3ProcessContext* context, int32_t parameterCount);
    // Sends the values of all parameters to applyParameter. For the constructors of instruments.
    void applyParameters();

    // The rest runs on the audio side. frames: how long ramps are to take, 0 at the start of a note.

    // A continuous parameter arrives here in small steps; one that moves
    // voices abruptly while they are silent.
    virtual void applyParameter(int32_t index, float value) = 0;
    virtual FmVoice* createVoice() = 0;
    virtual bool isPedalForVolume() const { return true; }  // the expression pedal
    virtual void tickModulation() {}                        // once for all voices, before they are updated
    virtual void startModulation(FmVoice& voice, bool firstNote) {}
    virtual void releaseModulation(FmVoice& voice) {}
    virtual void advanceModulation(FmVoice& voice) {}           // by one control tick
    virtual void modulate(FmVoice& voice, int32_t frames) = 0;  // may write voice.modulation
    virtual bool isSounding(const FmVoice& voice) const;
    // Adds a group of voices to the left and right of each bus. sounds: what the operators of each put out.
    // Returns a bit for each bus that it played into.
    virtual uint32_t mix(std::span<FmVoice* const> group, OperatorBank::Sound* sounds, int32_t frames,
                         float* const* buses) = 0;

    void render(const AudioSlice& slice) override;

    float getController(int32_t controller) const { return controllers.get(controller); }
    // The gain of a voice's whole output.
    float outputGain(const FmVoice& voice) const {
        return voiceGain * voice.zoneGain * switchGain * pedalGain;
    }
    float ticksPerSecond() const { return context->sampleRate / float(tickFrames); }
    // The share of its distance that a value covers in a control tick when it takes this long for 63 % of it.
    float perTick(float seconds) const { return 1.0f - std::exp(-1.0f / (seconds * ticksPerSecond())); }

    FmSettings settings;
    const H3PatchSettings* patchSettings = nullptr;
    H3Patch* const patch;
    int32_t playMode = Poly;
    int32_t polyphony = 16;
    float glideSeconds = 0.0f;
    float pedalGain = 1.0f;      // of the expression pedal, updated at each control tick and note
    uint32_t soundingBuses = 0;  // a bit for each that got sound since the instrument last cleared them

private:
    bool play(const H3Event& event) final;
    bool renderChunk(float** outputs, int32_t frames, int32_t offset);
    bool addWithoutDc(uint32_t playedBuses, float* const* buses, float** outputs, int32_t frames,
                      int32_t offset);
    void tick();
    void moveSwitches();
    void advanceVoice(FmVoice& voice);
    void updateVoice(FmVoice& voice, int32_t frames);
    void updatePitch(FmVoice& voice);
    void updateOperators(FmVoice& voice, int32_t frames);
    float limitPartials(FmVoice& voice, Float4 frequencies, Float4& gains, float feedback);
    float highestPartial(int32_t steps) const;

    bool isMono() const;
    void noteOn(const H3Event& event);
    void startNote(const H3Event& event, float glideFrom, bool overlaps);
    void continueWith(FmVoice& voice, const H3Event& event);
    void noteOff(uint8_t key);
    void releaseVoice(FmVoice& voice);
    void releaseAllNotes();
    void setPedal(bool down);
    bool control(uint8_t controller, uint8_t value);
    void setController(int32_t controller, float value);
    void updatePedalGain();
    void makeRoom(const H3Event& event);
    float glideTicks(bool overlaps) const;

    ParameterSmoothers parameters;
    ParameterSmoothers controllers{controllerCount};
    int32_t framesToTick = 0;
    int32_t steps = 1;             // of the operators in each frame
    float pressureFollow = 1.0f;   // of a key's pressure, per tick
    float shortestGlideTicks = 1;  // in which what follows the key gets there without a click
    DcBlocker dcBlockers[mostBuses][2];

    // Switches such as the algorithm change while the voices are faded out for an instant.
    int32_t switchTicks = 8;                      // that the fade takes
    std::bitset<mostParameters> waitingSwitches;  // parameters
    int32_t switchFade = 0;                       // ticks from full gain, up to switchTicks
    float switchGain = 1.0f;

    NoteStack heldNotes;
    bool pedal = false;
    float lastPitch = -1.0f;  // of the last note; below 0 when there was none
};

}  // namespace Zel::H3M
