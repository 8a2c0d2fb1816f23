// Drums that are struck five times a second: synthesized each time, from the cache, and not at all.
// And the block in which another kit is adopted.
#include "benchmarks/Row.h"
#include "engine/instruments/drums/DrumParameters.h"
#include "engine/patch/H3Patch.h"
#include "tools/host/EngineHost.h"

using namespace Zel::H3M;

namespace {

// Another key for each hit keeps it out of the cache.
void playDrum(Measurement& row, const std::string& instrument, const std::string& model, int32_t keyCount) {
    constexpr int32_t hitFrames = int32_t(Measurement::sampleRate) / 5, settleFrames = 20 * hitFrames;
    EngineHost host(Measurement::sampleRate, 2, KYT9_BUILT_CONTENT);
    host.addPatch(R"(<H3Patch><H3Part Type="DrumSynth"><Instrument>)" + instrument + "</Instrument><Model>" +
                  model + "</Model></H3Part></H3Patch>");
    std::vector<float> unheard(2 * settleFrames);
    host.instance.idle();
    host.send(0x90, 36, 100);
    host.send(0x80, 36, 0);
    host.render(unheard.data(), unheard.data() + settleFrames, settleFrames);

    int32_t position = 0, hits = 0;
    row.play([&](float* left, float* right, int32_t frames) {
        if (position <= 0 && keyCount > 0) {
            const auto key = uint8_t(36 + hits++ % keyCount);
            host.send(0x90, key, 100);
            host.send(0x80, key, 0);
            position += hitFrames;
        }
        position -= frames;
        float* outputs[] = {left, right};
        host.processBlock(outputs, frames);
    });
}

const Row kick("instruments/DrumSynth, a live kick",
               [](Measurement& row) { playDrum(row, "Kick", "Ninety", 2); });
const Row snare("instruments/DrumSynth, a live snare",
                [](Measurement& row) { playDrum(row, "Snare", "Ring", 2); });
const Row cached("instruments/DrumSynth, a snare from the cache",
                 [](Measurement& row) { playDrum(row, "Snare", "Ring", 1); });
const Row idle("instruments/DrumSynth, no voice",
               [](Measurement& row) { playDrum(row, "Snare", "Ring", 0); });

const Row adoptKit("instruments/DrumSynth, the block that adopts a kit", [](Measurement& row) {
    EngineHost host(Measurement::sampleRate, 2, KYT9_BUILT_CONTENT);
    H3Patch& patch = *host.addPatch(R"(<H3Patch><H3Part Type="DrumSynth"/></H3Patch>)");
    const kxParameterType& instruments = *patch.getPartParameterInfo(0, Drum::Instrument)->type;
    int32_t instrument = 0;
    const auto readNextKit = [&] {
        instrument = (instrument + 1) % Drum::instrumentCount;
        patch.setPartParameterByIndex(0, Drum::Instrument, instruments.fromStep(instrument));
        host.instance.idle();
    };
    float left[64], right[64];
    float* outputs[] = {left, right};
    row.call([&] { host.processBlock(outputs, 64); }, readNextKit);
});

}  // namespace
