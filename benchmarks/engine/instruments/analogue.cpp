// Held notes of the instruments that own their voices, at full polyphony and with all of their waves.
#include "benchmarks/Row.h"
#include "engine/patch/H3Patch.h"
#include "tools/host/EngineHost.h"

using namespace Zel::H3M;

namespace {

void playNotes(Measurement& row, const std::string& type, const std::string& parameters, int32_t voices) {
    row.units = voices;
    EngineHost host(48000.0f, 2, KYT9_BUILT_CONTENT);
    H3Patch* patch =
        host.addPatch("<H3Patch><H3Part Type=\"" + type + "\">" + parameters + "</H3Part></H3Patch>");
    kxDSP* const instrument = patch->getPartDsp(0);
    instrument->idle();  // loads samples
    for (int32_t voice = 0; voice < voices; ++voice)
        instrument->handleEvent(H3Event::noteOn(40 + voice, 100));
    row.play([&](float* left, float* right, int32_t frames) {
        float* buffers[8] = {left, right};
        int32_t flags = ProcessFlag::inputSilent | ProcessFlag::outputSilent;
        instrument->process(buffers, buffers, frames, &flags, 0);
    });
}

const std::string j106 =
    "<Polyphony>Poly</Polyphony><OscVoiceMode>UNISON</OscVoiceMode><Osc1Pulse>1</Osc1Pulse><SubOn>1</SubOn>"
    "<SubLevel>0.5</SubLevel><VcfCutoff>0.5</VcfCutoff><VcfReso>0.5</VcfReso><VcfLfoAmount>0.1</VcfLfoAmount>"
    "<ChorusMode1>1</ChorusMode1>";
const std::string obSynth =
    "<Polyphony>Poly</Polyphony><Osc2Mix>1</Osc2Mix><FltRez>0.5</FltRez>"
    "<VoiceLfoCutoffOnOff>1</VoiceLfoCutoffOnOff><VoiceLfoCutoffAmount>0.6</VoiceLfoCutoffAmount>"
    "<GlobalLfoOsc1PitchOnOff>1</GlobalLfoOsc1PitchOnOff><GlobalLfoOsc1PitchAmount>0.51</"
    "GlobalLfoOsc1PitchAmount>";
const std::string sh101 =
    "<OscPulse>1</OscPulse><SubLevel>1</SubLevel><VcfCutoff>0.5</VcfCutoff><VcfReso>0.5</VcfReso>"
    "<VcfModAmount>0.3</VcfModAmount>";
const std::string fmBassInMotion =
    "<HarmDist>0.5</HarmDist><DistSus>1</DistSus><NoiseLev>0.3</NoiseLev><FCutoff>0.6</FCutoff><LFOMW>0</"
    "LFOMW>"
    "<LFOHarmDep>0.3</LFOHarmDep><LFOFiltDep>0.3</LFOFiltDep>";
const std::string tenGrains =
    "<Polyphony>Poly</Polyphony><GrainLength>0.3</GrainLength><GrainInterval>0.097</GrainInterval>"
    "<GrainPosition>0.5</GrainPosition>";

const Row rows[] = {
    {"voices/DrexSynthDemo, 8",
     [](Measurement& row) { playNotes(row, "DrexSynthDemo", "<Polyphony>8</Polyphony>", 8); }},
    {"voices/J106, 32", [](Measurement& row) { playNotes(row, "J106", j106, 32); }},
    {"voices/OBSynth, 32", [](Measurement& row) { playNotes(row, "OBSynth", obSynth, 32); }},
    {"voices/OBSynth, 32 at x4",
     [](Measurement& row) { playNotes(row, "OBSynth", obSynth + "<Oversampling>x4</Oversampling>", 32); }},
    {"voices/SH101, 1", [](Measurement& row) { playNotes(row, "SH101", sh101, 1); }},
    {"voices/GranularSynth, 32 without grains",
     [](Measurement& row) {
         playNotes(row, "GranularSynth",
                   "<Polyphony>Poly</Polyphony><GrainInterval>1</GrainInterval><GrainLength>0</GrainLength>",
                   32);
     }},
    {"voices/GranularSynth, 32 of 10 grains",
     [](Measurement& row) { playNotes(row, "GranularSynth", tenGrains, 32); }},
    {"voices/FMBass, 6", [](Measurement& row) { playNotes(row, "FMBass", "", 6); }},
    {"voices/FMBass, 6 modulated", [](Measurement& row) { playNotes(row, "FMBass", fmBassInMotion, 6); }},
};

}  // namespace
