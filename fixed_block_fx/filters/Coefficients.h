#pragma once

#include "fixed_block_fx/common/LookupTable.h"
#include "fixed_block_fx/filters/FilterState.h"

namespace Zel::FixedBlock {

// Coefficients by position on the frequency scale, filled when the library is loaded.
extern const LookupTable allpassTable;
extern const LookupTable onePoleLowTable;
extern const LookupTable onePoleHighTable;  // the pole of a first-order high-pass, negative above 11025 Hz
extern const LookupTable stageTable;
extern const LookupTable ladderTable;

// The pole of a one-pole low-pass that is 3 dB down at this frequency.
double onePoleFeedback(double radiansPerSample);

// The Q of a whole cascade, from 0.5 to 8.
inline float qualityOf(float resonance) {
    return resonance * 7.5f + 0.5f;
}

// Each of these turns a filter's cutoff and resonance into its coefficients, and leaves `dirty` alone.
void updateAllpassCoefficients(FilterState* filter);
void updateOnePoleLowCoefficients(FilterState* filter);
void updateOnePoleHighCoefficients(FilterState* filter);
void updateStageCoefficients1(FilterState* filter);
void updateStageCoefficients2(FilterState* filter);
void updateStageCoefficients3(FilterState* filter);
void updateStageCoefficients4(FilterState* filter);
void updateLadder4Coefficients(FilterState* filter);
void updateLadder3Coefficients(FilterState* filter);
void updateFormantACoefficients(FilterState* filter);
void updateFormantBCoefficients(FilterState* filter);
void updateFormant4Coefficients(FilterState* filter);

}  // namespace Zel::FixedBlock
