/*
 * Declares the effects' descriptors so that Catalogue.cpp can take their addresses. The
 * definitions need the extern too: a constexpr variable in a namespace is otherwise visible in its
 * own file only. A file that defines a descriptor must therefore see its declaration first, which
 * Describe.h brings in by including this header.
 */
#pragma once

#include "fixed_block_fx/EffectDescriptor.h"

namespace Zel::FixedBlock {

// Each descriptor is defined at the end of its effect's file, and listed in Catalogue.cpp.

// delays/
extern const EffectDescriptor delayMono, delayMonoSync, delayStereo, delaySync, delayPingPong;
// The order here is free, unlike that of the table: delayMono comes first in this header but has
// index 49 there.
extern const EffectDescriptor delayMultiTap, delayAnalog, delayAnalogSync, delayTapeSync, delayHp, delayLp;

// modulation/
extern const EffectDescriptor autopan, autopanSync, tremolo, tremoloSync, autoWah, chorus4Voice, chorus2Voice;
extern const EffectDescriptor flanger, flanger2, flangerSync, phaser1, phaser2, phaserSync;

// dynamics/
extern const EffectDescriptor compressorOpto, compressorVca, compressorVintage, busCompressor;
extern const EffectDescriptor transientShaper;

// distortion/
extern const EffectDescriptor distortionFuzz, distortionOverdrive, distortionAmp, distortionCustom;
extern const EffectDescriptor distortionGrimey;

// eq/
extern const EffectDescriptor hpFilter, lpFilter, hpShelvingFilter, lpShelvingFilter;
extern const EffectDescriptor hpFilterSweep, lpFilterSweep, hpFilterSync, lpFilterSync;
extern const EffectDescriptor peq4Band, peq2Band2Shelf;

// lofi/
extern const EffectDescriptor decimator, sp1200Ring, resampler, frequencyShifter, drex60, drex3000, sp1200;

// reverbs/
extern const EffectDescriptor reverbLarge, reverbMedium, reverbSmall, reverbSpacy;
extern const EffectDescriptor reverbLarge2, reverbInGate, reverbOutGate;

}  // namespace Zel::FixedBlock
