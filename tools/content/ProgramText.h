#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

// Programs are written as text. Each line sets parameters to the values that they display:
//     # Comments have lines of their own.
//     Algorithm = 5
//     Op1: Ratio = 1, Level = 100 %, Decay = 2.50 s
//     FxM1: Type = StereoReverb, Time = 1.99 s, Mix = 20 %
// A parameter is known by its key. What stands before a colon begins the keys of its line; the values of an
// effect go by the names that the effect gives them. What isn't named has its default.
namespace ProgramText {

// Gives a plug-in that is prepared the sound of the text. Returns what is wrong with the text, line by line.
juce::StringArray apply(const juce::String& text, juce::AudioPluginInstance& plugin);

}  // namespace ProgramText
