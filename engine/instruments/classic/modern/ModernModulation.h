#pragma once

#include "engine/instruments/classic/modern/ModernShared.h"

namespace Zel::H3M::Modern {

// Falls from its initial level to 0, and then curves away at one speed while the key is held and at another
// after it. Its times count control periods.
class SlopeEnvelope {
public:
    explicit SlopeEnvelope(float initialLevel = 0.0f) : value(std::abs(initialLevel) * initialLevel) {}
    void release();
    float tick(const Values& values);

private:
    enum class Stage { Attack, Held, Released };

    float curveAway(float knob, float periods);

    Stage stage = Stage::Attack;
    float phase = 0.0f;
    float value;
    float valueAtRelease = 0.0f;
};

// The envelopes and modulators of one voice, and what the matrices make of them. Audio thread.
class Modulation {
public:
    struct Note {
        int32_t key;  // as played
        int32_t transposedKey;
        int32_t velocity;
        uint32_t number;  // counts the instrument's notes; the voices of a unison share it
        bool isOnlyNote;
        const Modulation* previous;  // of the newest other voice; may be null
    };

    void start(Shared& shared, const Note& note, const SongPlace& song);
    void release(bool forced);
    // periods: of both oscillators since the start.
    void tick(Shared& shared, const SongPlace& song, int32_t frame, bool isHeld, const float (&periods)[2]);
    void moveToKey(int32_t newKey) { key = newKey; }

    bool hasEnded() const { return envelopes[1].hasEnded(); }
    bool isFadingOut() const { return envelopes[1].getStage() == EnvelopeStage::QuickRelease; }

    // As of the last tick.
    Sources sources{};
    Destinations destinations{};
    SmoothedValues smoothed{};

private:
    void startEnvelopes(Settings& settings, float keyPitch);
    void startModulators(Shared& shared, const Note& note, const SongPlace& song);
    void smooth(const Shared& shared);
    void copyControllers(const Performance& performance);
    void tickModulators(const Shared& shared, const SongPlace& song, int32_t frame);
    void resetDestinations(const Settings& settings);
    void applyRates(Shared& shared);
    void writeEnvelopeStarts(Settings& settings) const;
    void writeEnvelopeTimes(Settings& settings) const;

    EnvelopeState envelopes[3];
    SlopeEnvelope slope;
    Lfo lfos[2];
    StepModulator stepModulators[2];
    RandomModulator randomModulators[2];
    bool followsGlobalRandom[2] = {};

    int32_t key = 0;
    uint32_t noteNumber = 0;
    float velocityGain = 1.0f;
    float smoothing = 1.0f;  // coefficient at the control rate
    int64_t ticks = 0;
};

}  // namespace Zel::H3M::Modern
