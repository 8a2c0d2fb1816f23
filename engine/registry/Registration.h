#pragma once

namespace Zel::H3M {

// Each folder of instruments and effects adds its types here, in its own Register.cpp.
void registerMidiParts();
void registerInstruments();
void registerDynamicsEffects();
void registerEqEffects();
void registerMixingEffects();
void registerSurroundEffects();
void registerToolEffects();
void registerModulationEffects();
void registerRhythmEffects();
void registerPitchEffects();
void registerSpectralEffects();
void registerDistortionEffects();
void registerCharacterEffects();
void registerChainEffects();
void registerDelayEffects();
void registerReverbEffects();

}  // namespace Zel::H3M
