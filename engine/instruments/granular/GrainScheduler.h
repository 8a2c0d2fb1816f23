#pragma once

#include "engine/instruments/granular/ModulationTargetHandler.h"

namespace Zel::H3M::Granular {

// The cloud of grains of one voice. In Classic mode they start at intervals and overlap. In Oscillator mode
// there is one, which begins anew after each 1024 frames of the sample. Audio thread.
class GrainScheduler {
public:
    // What new grains take from their voice.
    struct Origin {
        const ModulationTargetHandler& modulation;
        int32_t key;
        float pitchRatio;  // of glide and bend
        float position;    // smoothed, 0 to 1
    };

    explicit GrainScheduler(const SharedState& shared) : shared(shared) {}

    void start(const Origin& origin);
    void clear();  // ends all grains; the next one is due at once
    void renderGrains(const Origin& origin, float* left, float* right, int32_t frames);  // adds

private:
    static constexpr size_t mostGrains = 127;
    static constexpr int32_t never = -1;

    struct Grain {
        double windowPosition, windowIncrement;
        double samplePosition, pitchIncrement;  // frames; a float would detune late in a long sample
        float gainLeft, gainRight;
        int32_t remaining;  // output samples, in Classic mode
        bool oscillatorMode;
    };

    void spawnGrain(const Origin& origin);
    Grain drawGrain(const Origin& origin) const;
    float drawPosition(const Origin& origin) const;
    double drawPitchIncrement(const Origin& origin) const;
    int32_t nextInterval(const Origin& origin) const;

    bool renderGrain(Grain& grain, const Origin& origin, float* left, float* right, int32_t frames) const;
    template <bool isStereo>
    void addGrain(Grain& grain, float* left, float* right, int32_t frames) const;

    const SharedState& shared;
    std::array<Grain, mostGrains> grains{};
    size_t grainCount = 0;
    int32_t spawnCountdown = 0;  // samples until the next grain, or never
};

}  // namespace Zel::H3M::Granular
