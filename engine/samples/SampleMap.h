#pragma once

#include <cstdint>

#include "engine/content/H3ContentItem.h"

namespace Zel::H3M {

// The keys and velocities that a sample plays for, and how it then sounds.
struct SampleZone {
    Sample* sample = nullptr;
    int32_t rootKey = 60;  // plays at the sample's own pitch; 0: every key does
    float tune = 0.0f;     // semitones
    float gain = 1.0f;
    int8_t lowKey = 0, highKey = 127;
    int8_t lowVelocity = 0, highVelocity = 127;

    bool holds(int32_t key, int32_t velocity) const {
        return lowKey <= key && key <= highKey && lowVelocity <= velocity && velocity <= highVelocity;
    }
};

// What an instrument picks the sample of each note from.
class SampleMap : public H3ContentItem {
public:
    using H3ContentItem::H3ContentItem;

    // The first zone that holds both, or null. Any thread.
    virtual const SampleZone* findZone(int32_t key, int32_t velocity) const = 0;
    SampleMap* asSampleMap() final { return this; }
};

}  // namespace Zel::H3M
