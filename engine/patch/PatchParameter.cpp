#include "engine/patch/PatchParameter.h"

#include "engine/core/Codes.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M::PatchParameter {

namespace {
const kxParameterTypeLin_dB sendLevel{0.0f};
const kxParameterTypeOff123 midiChannel{"OMNI", 0, 16};
const kxParameterTypeInt octave{-4, 4, "%+d", "oct"};
const kxParameterTypeInt transpose{-12, 12, "%+d", "semi", 12};
const kxParameterTypeInt masterTranspose{-24, 24, "%+d", "semi", 12};
const kxParameterTypeFloat fineTune{-100.0f, 100.0f, "%+.1f", "cents"};
const kxParameterTypeInt bendRange{0, 24};
const kxParameterTypeInt fadeWidth{0, 127, "%d", nullptr, 10};
const kxParameterTypeInt velocity{1, 127, "%d", nullptr, 10};
const kxParameterTypePower glideTime{0.0f, 1000.0f, 3.321928f, "%.0f", "%"};  // 100 % in the middle
const kxParameterTypeOff123 maxPoly{"Any", 0, 256, 10};
const kxParameterTypeInt voiceCount{1, 32};
const kxParameterTypeInt keyswitch{-1, 31, "%+d"};
const kxParameterTypeFloat bipolar{-100.0f, 100.0f, "%+.0f", "%"};
const kxParameterTypeLfoRate lfoRate{0.01f, 20.0f, "Hz"};
const kxParameterTypeLfoRate lfoTime{0.0f, 10.0f, "s"};
const kxParameterTypeModSourceMix sourceMix;
const kxParameterTypeString outputBus{
    "None|Out 1|Out 2|Out 3|Out 4|Out 5|Out 6|Out 7|Out 8|Out 9|Out 10|Out 11|Out 12|Out 13|Out 14|Out 15|"
    "Out 16|Out 17|Out 18|Out 19|Out 20|Out 21|Out 22|Out 23|Out 24|Out 25|Out 26|Out 27|Out 28|Out 29|"
    "Out 30|Out 31|Out 32"};
const kxParameterTypeString midiBus{"A|B|C|D|E|F|G|H|FX"};
const kxParameterTypeString liveTranspose{
    "-12  (C)|-11  (C#)|-10  (D)|-9  (D#)|-8  (E#)|-7  (F)|-6  (F#)|-5  (G)|-4  (G#)|-3  (A)|-2  (A#)|"
    "-1  (B)|0  (C)|+1  (C#)|+2  (D)|+3  (D#)|+4  (E#)|+5  (F)|+6  (F#)|+7  (G)|+8  (G#)|+9  (A)|+10  (A#)|"
    "+11  (B)|+12  (C)"};
const kxParameterTypeString monoMode{"-|Poly|Mono"};
const kxParameterTypeString glideMode{"-|Off|Legato|On"};
const kxParameterTypeString priority{"Low|Normal|High"};
const kxParameterTypeString lfoMode{"Ramp|Step"};
const kxParameterTypeString lfoTrigger{"Off|1st|On"};
const kxParameterTypeString lfoDestination{"-|Pitch|Cutoff|Reso|Amp|Pan"};
const kxParameterTypeString automationChannel{"-|A|B|C|D|E|F|G|H|I|J|K|L|M|N|O|P"};
const kxParameterTypeString auxEffectPatch{"-|Master|Send 1|Send 2|Send 3|Send 4"};
const kxParameterTypeString knobDisplay{"Value|Percent|Bipolar"};
const kxParameterTypeString uiGroup{"A|B|C|D|E|F|G|H"};
const kxParameterTypeString filterMode{
    "OFF|LP24|LP12|LP6|BP24|BP12|HP24|HP12|HQ LP24|HQ LP18|HQ LP12|HQ LP6|HQ BP24|HQ BP12|HQ HP24|HQ HP18|"
    "HQ HP12|HQ HP6|HQ BR24|HQ BR12|ECO LP6|Multiple"};
}  // namespace

const kxParameterInfo table[] = {
    {Mute, "Mute", 0, 0.0f, "Mute", &SharedTypes::onOff},
    {Solo, "Solo", 0, 0.0f, "Solo", &SharedTypes::onOff},
    {LevelTrim, "LevelTrim", 0, 0.5f, "Level Trim", &SharedTypes::levelTo12dB},
    {Level, "Level", 0, 0.7072f, "Level", &SharedTypes::levelTo6dB},
    {Pan, "Pan", 0, 0.5f, "Pan", &SharedTypes::pan},
    {OutputBus, "OutputBus", 0, 0.03f, "Output", &outputBus, nullptr, ParameterFlags::routing},
    {Send1On, "Send1On", 0, 1.0f, "Send 1", &SharedTypes::onOff},
    {Send1Pre, "Send1Pre", 0, 0.0f, "Send 1 Pre", &SharedTypes::onOff},
    {Send1Level, "Send1Level", 0, 0.0f, "Send 1 Level", &sendLevel},
    {Send2On, "Send2On", 0, 1.0f, "Send 2", &SharedTypes::onOff},
    {Send2Pre, "Send2Pre", 0, 0.0f, "Send 2 Pre", &SharedTypes::onOff},
    {Send2Level, "Send2Level", 0, 0.0f, "Send 2 Level", &sendLevel},
    {Send3On, "Send3On", 0, 1.0f, "Send 3", &SharedTypes::onOff},
    {Send3Pre, "Send3Pre", 0, 0.0f, "Send 3 Pre", &SharedTypes::onOff},
    {Send3Level, "Send3Level", 0, 0.0f, "Send 3 Level", &sendLevel},
    {Send4On, "Send4On", 0, 1.0f, "Send 4", &SharedTypes::onOff},
    {Send4Pre, "Send4Pre", 0, 0.0f, "Send 4 Pre", &SharedTypes::onOff},
    {Send4Level, "Send4Level", 0, 0.0f, "Send 4 Level", &sendLevel},
    {PartSends, "PartSends", 0, 1.0f, "Enable Part Sends", &SharedTypes::onOff},
    {PartOutputs, "PartOutputs", 0, 1.0f, "Enable Part Outputs", &SharedTypes::onOff},
    {MidiChannel, "MidiChannel", 0, 0.0f, "MIDI Channel", &midiChannel, nullptr, ParameterFlags::routing},
    {MidiBus, "MidiBus", 0, 0.0f, "MIDI Bus", &midiBus, nullptr, ParameterFlags::routing},
    {Octave, "Octave", 0, 0.5f, "Octave", &octave},
    {Transpose, "Transpose", 0, 0.5f, "Semitones", &transpose},
    {LiveTranspose, "LiveTranspose", 0, 0.5f, "Semitones", &liveTranspose},
    {FineTune, "FineTune", 0, 0.5f, "Fine Tune", &fineTune},
    {BendRangeUp, "BendRangeUp", 0, 0.1f, "Pitch Bend Up", &bendRange},
    {BendRangeDown, "BendRangeDown", 0, 0.1f, "Pitch Bend Down", &bendRange},
    {KeyLow, "KeyLow", 0, 0.0f, "Key Range Low", &SharedTypes::note, nullptr, ParameterFlags::routing},
    {KeyLowFade, "KeyLowFade", 0, 0.0f, "Key Fade Low", &fadeWidth, nullptr, ParameterFlags::routing},
    {KeyHigh, "KeyHigh", 0, 1.0f, "Key Range High", &SharedTypes::note, nullptr, ParameterFlags::routing},
    {KeyHighFade, "KeyHighFade", 0, 0.0f, "Key Fade High", &fadeWidth, nullptr, ParameterFlags::routing},
    {VelLow, "VelLow", 0, 0.0f, "Vel Range Low", &velocity, nullptr, ParameterFlags::routing},
    {VelLowFade, "VelLowFade", 0, 0.0f, "Vel Fade Low", &fadeWidth, nullptr, ParameterFlags::routing},
    {VelHigh, "VelHigh", 0, 1.0f, "Vel Range High", &velocity, nullptr, ParameterFlags::routing},
    {VelHighFade, "VelHighFade", 0, 0.0f, "Vel Fade High", &fadeWidth, nullptr, ParameterFlags::routing},
    {MonoMode, "MonoMode", 0, 0.0f, "Mono/Poly Mode", &monoMode},
    {GlideMode, "GlideMode", 0, 0.0f, "Glide Mode", &glideMode},
    {GlideTime, "GlideTime", 0, 0.5f, "Glide Time", &glideTime},
    {MaxPoly, "MaxPoly", 0, 1.0f, "Max Polyphony", &maxPoly},
    {Priority, "Priority", 0, 0.5f, "Priority", &priority},
    {Edit1, "Edit1", 0, 0.5f, "Smart Knob 1", &SharedTypes::percent},
    {Edit2, "Edit2", 0, 0.5f, "Smart Knob 2", &SharedTypes::percent},
    {Edit3, "Edit3", 0, 0.5f, "Smart Knob 3", &SharedTypes::percent},
    {Edit4, "Edit4", 0, 0.5f, "Smart Knob 4", &SharedTypes::percent},
    {Edit5, "Edit5", 0, 0.5f, "Smart Knob 5", &SharedTypes::percent},
    {Edit6, "Edit6", 0, 0.5f, "Smart Knob 6", &SharedTypes::percent},
    {Mod1On, "Mod1On", 0, 1.0f, "LFO1 On", &SharedTypes::onOff},
    {Mod1Mode, "Mod1Mode", 0, 0.0f, "LFO1 Mode", &lfoMode},
    {Mod1Sync, "Mod1Sync", 0, 0.0f, "LFO1 Sync", &SharedTypes::onOff},
    {Mod1Rate, "Mod1Rate", 0, 0.8004f, "LFO1 Rate", &lfoRate},
    {Mod1Trig, "Mod1Trig", 0, 0.0f, "LFO1 Key Trig", &lfoTrigger},
    {Mod1Delay, "Mod1Delay", 0, 0.0f, "LFO1 Delay", &lfoTime},
    {Mod1Fade, "Mod1Fade", 0, 0.0f, "LFO1 Fade", &lfoTime},
    {Mod1RandomRate, "Mod1RandomRate", 0, 0.0f, "LFO1 Random Rate", &SharedTypes::percent},
    {Mod1RandomDepth, "Mod1RandomDepth", 0, 0.0f, "LFO1 Random Depth", &SharedTypes::doublePercent},
    {Mod1RandomStart, "Mod1RandomStart", 0, 0.0f, "LFO1 Random Start", &SharedTypes::percent},
    {Mod1Source, "Mod1Source", 0, 0.5f, "LFO1 Source Mix", &sourceMix},
    {Mod1Dest, "Mod1Dest", 0, 0.2f, "LFO1 Dest", &lfoDestination},
    {Mod1Depth, "Mod1Depth", 0, 0.5f, "LFO1 Depth", &bipolar},
    {Mod2On, "Mod2On", 0, 1.0f, "LFO2 On", &SharedTypes::onOff},
    {Mod2Mode, "Mod2Mode", 0, 0.0f, "LFO2 Mode", &lfoMode},
    {Mod2Sync, "Mod2Sync", 0, 0.0f, "LFO2 Sync", &SharedTypes::onOff},
    {Mod2Rate, "Mod2Rate", 0, 0.5f, "LFO2 Rate", &lfoRate},
    {Mod2Trig, "Mod2Trig", 0, 0.0f, "LFO2 Key Trig", &lfoTrigger},
    {Mod2Delay, "Mod2Delay", 0, 0.0f, "LFO2 Delay", &lfoTime},
    {Mod2Fade, "Mod2Fade", 0, 0.0f, "LFO2 Fade", &lfoTime},
    {Mod2RandomRate, "Mod2RandomRate", 0, 0.0f, "LFO2 Random Rate", &SharedTypes::percent},
    {Mod2RandomDepth, "Mod2RandomDepth", 0, 0.0f, "LFO2 Random Depth", &SharedTypes::doublePercent},
    {Mod2RandomStart, "Mod2RandomStart", 0, 0.0f, "LFO2 Random Start", &SharedTypes::percent},
    {Mod2Source, "Mod2Source", 0, 0.5f, "LFO2 Source Mix", &sourceMix},
    {Mod2Dest, "Mod2Dest", 0, 0.4f, "LFO2 Dest", &lfoDestination},
    {Mod2Depth, "Mod2Depth", 0, 0.5f, "LFO2 Depth", &bipolar},
    {MasterVolume, "MasterVolume", 0, 0.5f, "Global Volume", &SharedTypes::levelTo12dB},
    {MasterTranspose, "MasterTranspose", 0, 0.5f, "Global Transpose", &masterTranspose},
    {MasterFineTune, "MasterFineTune", 0, 0.5f, "Global Fine Tune", &fineTune},
    {AutomationChannel, "AutomationChannel", 0, 0.0f, "Automation Channel", &automationChannel},
    {SendAllCCsToParts, "SendAllCCsToParts", 0, 0.0f, "Also Send Assigned CCs to Parts", &SharedTypes::onOff},
    {KeyswitchStartNote, "KeyswitchStartNote", 0, 0.1875f, "Keyswitch Start Note", &SharedTypes::note},
    {KeyswitchMidiEnable, "KeyswitchMidiEnable", 0, 1.0f, "Keyswitch MIDI Enable", &SharedTypes::onOff},
    {CurrentKeyswitch, "CurrentKeyswitch", 0, 0.0f, "Current Keyswitch", &keyswitch},
    {SoloSafe, "SoloSafe", 0, 0.0f, "Solo Safe", &SharedTypes::onOff},
    {AuxEffectPatch, "AuxEffectPatch", 0, 0.0f, "Patch Renders Aux FX", &auxEffectPatch},
    {AuxMasterSend, "AuxMasterSend", 0, 0.7072f, "Global Send Level", &SharedTypes::levelTo6dB},
    {BypassAllFX, "BypassAllFX", 0, 0.0f, "Disable All Effects", &SharedTypes::onOff},
    {Disabled, "Disabled", 0, 0.0f, "Disable Patch MIDI Input", &SharedTypes::onOff},
    {SoloActive, "SoloActive", 0, 0.0f, nullptr, nullptr},
    {Edit1Display, "Edit1Display", 0, 0.5f, "Smart Knob 1 Display", &knobDisplay},
    {Edit2Display, "Edit2Display", 0, 0.5f, "Smart Knob 2 Display", &knobDisplay},
    {Edit3Display, "Edit3Display", 0, 0.5f, "Smart Knob 3 Display", &knobDisplay},
    {Edit4Display, "Edit4Display", 0, 0.5f, "Smart Knob 4 Display", &knobDisplay},
    {Edit5Display, "Edit5Display", 0, 0.5f, "Smart Knob 5 Display", &knobDisplay},
    {Edit6Display, "Edit6Display", 0, 0.5f, "Smart Knob 6 Display", &knobDisplay},
    {MuteGroup1Poly, "MuteGroup1Poly", 0, 0.0f, "Mute Group 1 Polyphony", &voiceCount},
    {MuteGroup2Poly, "MuteGroup2Poly", 0, 0.0f, "Mute Group 2 Polyphony", &voiceCount},
    {MuteGroup3Poly, "MuteGroup3Poly", 0, 0.0f, "Mute Group 3 Polyphony", &voiceCount},
    {MuteGroup4Poly, "MuteGroup4Poly", 0, 0.0f, "Mute Group 4 Polyphony", &voiceCount},
    {MuteGroup5Poly, "MuteGroup5Poly", 0, 0.0f, "Mute Group 5 Polyphony", &voiceCount},
    {MuteGroup6Poly, "MuteGroup6Poly", 0, 0.0f, "Mute Group 6 Polyphony", &voiceCount},
    {MuteGroup7Poly, "MuteGroup7Poly", 0, 0.0f, "Mute Group 7 Polyphony", &voiceCount},
    {MuteGroup8Poly, "MuteGroup8Poly", 0, 0.0f, "Mute Group 8 Polyphony", &voiceCount},
    {Mod1Name, "Mod1Name", ParameterGroup::text, 0.0f, nullptr, nullptr},
    {Mod1Data, "Mod1Data", 0, 0.0f, nullptr, nullptr},
    {Mod2Name, "Mod2Name", ParameterGroup::text, 0.0f, nullptr, nullptr},
    {Mod2Data, "Mod2Data", 0, 0.0f, nullptr, nullptr},
    {Comment, "Comment", ParameterGroup::text, 0.0f, nullptr, nullptr},
    {Keywords, "Keywords", ParameterGroup::text, 0.0f, nullptr, nullptr},
    {Author, "Author", ParameterGroup::text, 0.0f, nullptr, nullptr},
    {Name, "Name", ParameterGroup::text, 0.0f, nullptr, nullptr},
    {MetaData, "MetaData", ParameterGroup::text, 0.0f, nullptr, nullptr},
    {LogoBitmap, "LogoBitmap", 0, 0.0f, nullptr, nullptr},
    {UiRef, "UiRef", ParameterGroup::text, 0.0f, nullptr, nullptr},
    {UiGroup, "UiGroup", 0, 0.0f, "UI Group", &uiGroup},
    {SFFiltMode, "SFFiltMode", 0, 1.0f, "Filter Mode", &filterMode},
    {SFCutoff, "SFCutoff", 0, 0.5f, "Cutoff", &bipolar},
    {SFReso, "SFReso", 0, 0.5f, "Resonance", &bipolar},
    {SFFiltEnvDepth, "SFFiltEnvDepth", 0, 0.5f, "Filter Env Depth", &bipolar},
    {SFFiltAttack, "SFFiltAttack", 0, 0.5f, "Filter Attack", &bipolar},
    {SFFiltHold, "SFFiltHold", 0, 0.5f, "Filter Hold", &bipolar},
    {SFFiltDecay, "SFFiltDecay", 0, 0.5f, "Filter Decay", &bipolar},
    {SFFiltSustain, "SFFiltSustain", 0, 0.5f, "Filter Sustain", &bipolar},
    {SFFiltRelease, "SFFiltRelease", 0, 0.5f, "Filter Release", &bipolar},
    {SFAmpAttack, "SFAmpAttack", 0, 0.5f, "Attack", &bipolar},
    {SFAmpHold, "SFAmpHold", 0, 0.5f, "Hold", &bipolar},
    {SFAmpDecay, "SFAmpDecay", 0, 0.5f, "Decay", &bipolar},
    {SFAmpSustain, "SFAmpSustain", 0, 0.5f, "Sustain", &bipolar},
    {SFAmpRelease, "SFAmpRelease", 0, 0.5f, "Release", &bipolar},
    {SFAmpVel, "SFAmpVel", 0, 0.5f, "Vel Sens", &bipolar},
    {SFPartParamTable, "SFPartParamTable", 0, 0.0f, nullptr, nullptr},
};

const kxParameterInfo partMute{PartSwitch::mute, "Mute/Bypass",       0,       0.0f,
                               "Mute/Bypass",    &SharedTypes::onOff, nullptr, ParameterFlags::character};
const kxParameterInfo partSolo{
    PartSwitch::solo, "Solo", 0, 0.0f, "Solo", &SharedTypes::onOff, nullptr, ParameterFlags::character};

}  // namespace Zel::H3M::PatchParameter
