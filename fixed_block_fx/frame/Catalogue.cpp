/*
 * Lists the effects' descriptors in one array, where position is index, and takes the count from
 * its size. The entries are addresses of objects defined in the effects' own files, so they are
 * constants, and the table is filled before any constructor runs, whatever order those files
 * initialise in.
 */
#include "fixed_block_fx/frame/Catalogue.h"

#include <iterator>

using namespace Zel::FixedBlock;

// Callers write this block in front of a synced effect's object, so its 268 bytes are a layout
// shared with them.
static_assert(sizeof(SyncBlock) == 67 * sizeof(float));

// Callers may know an effect by its index, so a new one goes at the end.
const EffectDescriptor* const effectDescriptors[] = {
    &delayAnalog,      &delayAnalogSync,  &autopan,         &autopanSync,   &autoWah,
    &chorus4Voice,     &chorus2Voice,     &compressorOpto,  &compressorVca, &compressorVintage,
    &busCompressor,    &decimator,        &distortionFuzz,  &distortionAmp, &distortionOverdrive,
    &distortionCustom, &distortionGrimey, &transientShaper, &flanger,       &flanger2,
    &flangerSync,      &frequencyShifter, &hpFilter,        &hpFilterSweep, &hpFilterSync,
    &hpShelvingFilter, &delayHp,          &lpFilter,        &lpFilterSweep, &lpFilterSync,
    &lpShelvingFilter, &delayLp,          &drex60,          &drex3000,      &delayMultiTap,
    &peq4Band,         &peq2Band2Shelf,   &phaser1,         &phaser2,       &phaserSync,
    &delayPingPong,    &resampler,        &reverbSpacy,     &reverbLarge,   &reverbLarge2,
    &reverbInGate,     &reverbOutGate,    &reverbMedium,    &reverbSmall,   &delayMono,
    &delayMonoSync,    &delayStereo,      &delaySync,       &sp1200,        &sp1200Ring,
    &delayTapeSync,    &tremolo,          &tremoloSync,
};

const int32_t effectDescriptorCount = int32_t(std::size(effectDescriptors));
