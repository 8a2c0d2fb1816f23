#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/content/content.h"
#include "engine/instruments/drums/models/DrumSampleReader.h"

namespace Zel::H3M {

// The 44 samples that the drum synthesizer's modules play.
struct DrumNoises {
    // Null unless all files are there and have the form that the models rely on. Message thread.
    static std::unique_ptr<DrumNoises> load(content& manager, const std::string& folder);

    std::span<const int16_t> noiseBand;         // mono, around 100 Hz
    std::array<DrumSampleSet, 3> groupSamples;  // noise, an open hi-hat, a ride
    std::array<DrumSample, 7> cymbalSamples;
    std::vector<ContentRef> files;
};

}  // namespace Zel::H3M
