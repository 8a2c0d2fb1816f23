#pragma once

#include <array>
#include <cstdint>

#include "fixed_block_fx/EffectDescriptor.h"
#include "fixed_block_fx/common/Block.h"
#include "fixed_block_fx/common/Numeric.h"

namespace Zel::FixedBlock {

// The base of every effect: its parameter values, and defaults for what it may leave out. Nothing is virtual:
// `describe` calls the functions of the derived type, which adds
//
//     void reset();                      // clears the audio history; snapParams follows
//     void process(StereoBlock& block);
//
// All members need a start value, except the rings of delay lines, which init must not touch.
struct Effect {
    static constexpr bool synced = false;  // whether the effect reads syncBlock
    static constexpr size_t maxParameters = 12;
    using Values = std::array<float, maxParameters>;

    // Runs when a parameter has been converted into paramTarget, and may turn that into what the audio needs.
    // During init it runs before the first reset.
    void updateParam(int32_t index) {}

    // Runs when paramCurrent has jumped to paramTarget, and ends the effect's own transitions.
    void snapParams() {}

    // Moves a current value one block towards its target, and returns it.
    float smooth(int32_t index, float pole = blockSmoothing) {
        return paramCurrent[index] = smoothTowards(paramCurrent[index], paramTarget[index], pole);
    }

    Values paramValue = {};    // the settings, unclamped
    Values paramMod = {};      // their offsets, in halves of the range
    Values paramTarget = {};   // converted
    Values paramCurrent = {};  // smoothed
    const SyncBlock* syncBlock = nullptr;
};

// Adds the offset to a setting, clamps and scales it, and converts it by its unit. A non-finite offset counts
// as 0. Percents become fractions, times samples, decibels factors (UnitFilterGain: less 1), and a frequency
// its position on the scale of filters/FrequencyScale.h.
float convertParameterUnits(const EffectParameter& parameter, int32_t setting, float offset);

}  // namespace Zel::FixedBlock
