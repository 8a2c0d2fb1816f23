// The whole interface of the fixed-block effects, for C11 and C++. Every effect processes blocks of 64
// interleaved stereo frames at 44100 Hz, in place, in memory that the caller owns.
//
// Nothing here allocates, locks or throws. One instance belongs to one thread at a time, and different
// instances may run on different threads.
#pragma once

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

// An instance: stateSize bytes with any content, aligned to 8 bytes. They must not move after init.
typedef struct EffectState EffectState;

// What a setting means, after it has been clamped and scaled.
enum EffectUnit {
    UnitEmpty = 0,  // an entry that only holds its index
    UnitPercent = 2,
    UnitWetShare = 3,  // in percent
    UnitMilliseconds = 4,
    UnitFilterGain = 6,  // in dB
    UnitSwitch = 7,
    UnitDivision = 10,   // a note division of the SyncBlock
    UnitFrequency = 11,  // 0.02 Hz * 1102500 ^ (setting / 65535)
    UnitFraction = 12,   // in hundredths
    UnitGain = 13,       // in dB
};

typedef struct EffectParameter {
    const char* name;  // "" for an empty entry
    int32_t kind;      // an EffectUnit; bit 15 is ignored
    int32_t page;      // 0 or 1
    int32_t slot;      // a hint for the layout of the caller's controls
    int32_t defaultValue;
    int32_t minimum;
    int32_t maximum;
    float scale;  // multiplies the clamped setting
} EffectParameter;

// The tempo as a synced effect sees it. The caller decides which note value each division from 1 to 15 stands
// for, fills the block before init and updates it before each process. Division d has the index d - 1.
typedef struct SyncBlock {
    float unusedHead[2];
    float divisionPhase[15];  // in cycles, of an LFO whose period is the division
    float unusedMiddle[33];
    float divisionLength[15];  // in samples
    float unusedTail[2];
} SyncBlock;

typedef struct EffectDescriptor {
    const char* name;
    const EffectParameter* parameters;
    int32_t parameterCount;
    int32_t pageCount;
    const char* const* pageNames;  // the one entry "." when pageCount is 0
    uint64_t stateSize;

    // Returns the setting as it was stored, or 0 for an index outside the table.
    int32_t (*getParam)(EffectState* state, int32_t index);
    // Stores any setting; it is clamped where it is used. Returns 0, or -1 for an index outside the table. An
    // effect without parameters always returns 0.
    int32_t (*setParam)(EffectState* state, int32_t index, int32_t setting);
    // Makes a silent instance with the default settings. Returns 0.
    int32_t (*init)(EffectState* state);
    // Clears the audio history and ends all smoothing; settings and their offsets stay. "DREX60", "DREX3000"
    // and the last smoother of "Chorus 2-voice" ring on. A NaN or infinity in the input may stay in the
    // history until then. Returns 0.
    int32_t (*reset)(EffectState* state);
    // Ends all smoothing, so that the next block starts at the settings.
    void (*snapParams)(EffectState* state);
    // Processes 128 floats: left, right, left, right and so on. The second argument is ignored.
    void (*process)(EffectState* state, void* unused, float* frames);
    // Adds an offset to a setting, in halves of its range. Returns as setParam does.
    int32_t (*setParamMod)(EffectState* state, int32_t index, float offset);
    // Ends an instance, before its memory is freed.
    void (*destroy)(EffectState* state);
    // Returns null unless the effect follows the tempo. It alone may be called before init.
    SyncBlock* (*getSyncBlock)(EffectState* state);
} EffectDescriptor;

extern const EffectDescriptor* const effectDescriptors[];
extern const int32_t effectDescriptorCount;

// Poles of the smoothing that all instances share: 0, at which changes are immediate, up to but excluding 1.
// Set them only while no instance runs.
extern float blockSmoothing;   // most parameters, once a block
extern float sampleSmoothing;  // some delay times and the frequency shift, once a sample
extern float driveSmoothing;   // the drive of the distortions, once a block

#ifdef __cplusplus
}
#endif
