// The voices of the FM instruments.
#include "benchmarks/Row.h"
#include "engine/instruments/fm/OperatorBank.h"
#include "engine/patch/H3Patch.h"
#include "tools/host/EngineHost.h"

using namespace Zel::H3M;

namespace {

// Four voices of the algorithm in which each operator modulates the next.
void playOperators(Measurement& row, float feedback) {
    row.units = 4;
    OperatorBank voices[4];
    OperatorBank* banks[4];
    for (int32_t voice = 0; voice < 4; ++voice) {
        banks[voice] = &voices[voice];
        for (int32_t index = 0; index < OperatorBank::operatorCount; ++index) {
            voices[voice].setFrequency(index, 0.00125f * float(voice + 1) * float(index + 1));
            voices[voice].setGain(index, 0.25f, 0);
        }
        voices[voice].setFeedback(feedback, 0);
    }
    row.play([&](float* left, float*, int32_t frames) {
        OperatorBank::Sound sounds[4];
        for (int32_t start = 0; start < frames; start += OperatorBank::longestChunk) {
            OperatorBank::render(banks, fmAlgorithms[0], 4, OperatorBank::longestChunk, sounds);
            for (int32_t i = 0; i < OperatorBank::longestChunk; ++i)
                left[start + i] = sounds[0][0][i] + sounds[1][0][i] + sounds[2][0][i] + sounds[3][0][i];
        }
    });
}
const Row withoutFeedback("blocks/OperatorBank, 4 voices",
                          [](Measurement& row) { playOperators(row, 0.0f); });
const Row withFeedback("blocks/OperatorBank, 4 voices with feedback",
                       [](Measurement& row) { playOperators(row, 0.5f); });

// Held notes of the large instrument, without the engine around it.
void playNotes(Measurement& row, const char* parameters, int32_t voices) {
    row.units = voices;
    EngineHost host;
    H3Patch* patch = host.addPatch(std::string("<H3Patch><H3Part Type=\"VO6\"><Polyphony>32</Polyphony>") +
                                   parameters + "</H3Part></H3Patch>");
    kxDSP* const instrument = patch->getPartDsp(0);
    for (int32_t voice = 0; voice < voices; ++voice)
        instrument->handleEvent(H3Event::noteOn(40 + voice, 100));
    row.play([&](float* left, float* right, int32_t frames) {
        float* buffers[8] = {left, right};
        int32_t flags = ProcessFlag::inputSilent | ProcessFlag::outputSilent;
        instrument->process(buffers, buffers, frames, &flags, 0);
    });
}

constexpr const char* simple = "<Op1Sustain>1</Op1Sustain>";
constexpr const char* full =
    "<Op1Sustain>1</Op1Sustain><Op3Level>0.5</Op3Level><Op4Level>0.5</Op4Level><Feedback>0.5</Feedback>"
    "<FiltMode>LP24</FiltMode><FiltCutoff>0.7</FiltCutoff>"
    "<Mod1Src>LFO 1</Mod1Src><Mod1Dest>Pitch</Mod1Dest><Mod1Depth>0.55</Mod1Depth>"
    "<Mod2Src>LFO 2</Mod2Src><Mod2Dest>Cutoff</Mod2Dest><Mod2Depth>0.55</Mod2Depth>";

const Row simpleVoices("voices/VO6, 16 simple ones", [](Measurement& row) { playNotes(row, simple, 16); });
const Row fullVoices("voices/VO6, 16 full ones", [](Measurement& row) { playNotes(row, full, 16); });
const Row fullVoice("voices/VO6, 1 full one", [](Measurement& row) { playNotes(row, full, 1); });

}  // namespace
