// Every instrument of the registry with its default settings, playing a chord of four notes every half
// second, and every MIDI part, switched on, with an instrument below it.
#include <vector>

#include "benchmarks/Row.h"
#include "engine/registry/DspRegistry.h"
#include "tests/support/TypeContent.h"
#include "tools/host/EngineHost.h"

using namespace Zel::H3M;

namespace {

void playChords(Measurement& row, const DspTypeEntry& entry) {
    constexpr int32_t chordFrames = int32_t(Measurement::sampleRate) / 2;
    EngineHost host(Measurement::sampleRate, 2, KYT9_BUILT_CONTENT);
    std::string part = partWithContent(entry.name);
    if (entry.kind == DspKind::MidiPart)
        part = std::string("<H3Part Type=\"") + entry.name +
               R"(" Children="1"><SeqOn>1</SeqOn></H3Part><H3Part Type="TestSynth"/>)";
    host.addPatch("<H3Patch>" + part + "</H3Patch>");
    const auto playChord = [&host] {
        for (const uint8_t key : {48, 55, 60, 64}) {
            host.send(0x80, key, 0);
            host.send(0x90, key, 100);
        }
    };
    // Some instruments build what they play in idle, which render calls and the measurement doesn't.
    std::vector<float> unheard(2 * chordFrames);
    playChord();
    host.render(unheard.data(), unheard.data() + chordFrames, chordFrames);

    int32_t position = 0;
    row.play([&](float* left, float* right, int32_t frames) {
        if (position <= 0) {
            playChord();
            position += chordFrames;
        }
        position -= frames;
        float* outputs[] = {left, right};
        host.processBlock(outputs, frames);
    });
}

const bool registered = [] {
    for (const DspTypeEntry& entry : dspTypeList())
        if (entry.kind == DspKind::Instrument || entry.kind == DspKind::MidiPart)
            Row(std::string("instruments/") + entry.name, [&entry](auto& row) { playChords(row, entry); });
    return true;
}();

}  // namespace
