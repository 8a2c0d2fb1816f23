// Every effect of the registry at work: with its content, in a song that plays, and with its default settings
// except where it rests at them.
#include <algorithm>
#include <map>
#include <vector>

#include "benchmarks/Row.h"
#include "engine/registry/DspRegistry.h"
#include "tests/support/TypeContent.h"
#include "tools/host/EngineHost.h"

using namespace Zel::H3M;

namespace {

// These only analyse, or play through a bus of their own.
constexpr std::string_view meters[] = {"AudioRecorder", "ChordDisplay", "H3Part", "Metronome",
                                       "Oscilloscope"};

// The sections of the multi-effects: every effect that has one of these keys gets 1 for it.
constexpr const char* sections[] = {
    "DistMasterDrive", "EQDepth", "VibDepth",  "VolDepth", "NoiseDepth", "DigitalDepth", "VibOn",  "DistOn",
    "DigitalOn",       "NoiseOn", "VolOn",     "EQOn",     "DriveOn",    "Mod1On",       "Mod2On", "PitchOn",
    "DelOn",           "RevOn",   "EnvFdbkOn", "EnvMixOn", "WetEQOn",    "CompOn"};

using Settings = std::vector<std::pair<const char*, float>>;
const Settings sixBands = {{"LowCutIn", 1.0f},    {"LowGain", 0.7f},  {"LowMidGain", 0.3f},
                           {"HighMidGain", 0.7f}, {"HighGain", 0.3f}, {"HighCutIn", 1.0f}};
const std::map<std::string_view, Settings> settingsOfType = {
    {"ChannelRouter", {{"OutL", 0.333f}, {"OutR", 0.167f}}},
    {"DJPlatter", {{"On", 1.0f}, {"Beats", 1.0f}}},
    {"Enhancer", {{"LowGain", 0.5f}, {"HighGain", 0.5f}, {"Harmonics", 0.5f}}},
    {"Gain", {{"Vol", 0.6f}}},
    {"Gate", {{"Thresh", 0.95f}, {"Hold", 0.0f}, {"KeyFilter", 1.0f}}},
    {"JunoChorus", {{"Mode1Param", 1.0f}}},
    {"Metronome", {{"On", 1.0f}}},
    {"NoiseGate", {{"Thresh", 1.0f}, {"DenoiseFilter", 1.0f}}},
    {"ParametricEQ", sixBands},
    {"ProfiledEQ", {{"EQProfile", 0.5f}}},
    {"Quillo", {{"QuilloLow", 0.7f}, {"QuilloHi", 0.7f}}},
    {"StereoPanTrim", {{"PanL", 0.25f}, {"PanR", 0.75f}}},
    {"StereoWidth", {{"Width", 0.7f}, {"Low", 0.3f}, {"High", 0.7f}, {"Delay", 0.3f}}},
    {"SurroundPan", {{"Rotate", 0.6f}, {"Auto", 1.0f}}},
    {"SurroundParametricEQ", sixBands},
    {"ThreeBandEQ", {{"LowGain", 0.7f}, {"MidGain", 0.3f}, {"HighGain", 0.7f}}},
    {"Transient", {{"Attack", 0.8f}, {"Sustain", 0.3f}}},
};

void putToWork(kxDSP& effect, std::string_view type) {
    for (const char* key : sections) effect.setParameter(effect.findParameter(key, 0), 1.0f);
    if (const auto found = settingsOfType.find(type); found != settingsOfType.end())
        for (const auto& [key, value] : found->second)
            effect.setParameter(effect.findParameter(key, 0), value);
    effect.prepare(nullptr);
    effect.notify(Transport::started, 0.0);
    if (type == "Harmonizer")
        for (const int32_t key : {48, 55, 60, 64}) effect.handleEvent(H3Event::noteOn(key, 100));
}

void playEffect(Measurement& row, const DspTypeEntry& entry) {
    EngineHost host(Measurement::sampleRate, 2, KYT9_BUILT_CONTENT);
    host.setPlaying(true);
    kxDSP& effect = *host.addPatch("<H3Patch>" + partWithContent(entry.name) + "</H3Patch>")->getPartDsp(0);
    putToWork(effect, entry.name);
    const std::string_view type = entry.name;
    const bool isSurround = type.find("Surround") != type.npos;
    const bool needsOverload = type == "SafetyLimiter";
    std::vector<float> others(6 * 512);
    row.mustChangeSound = std::ranges::find(meters, type) == std::end(meters);
    row.play([&](float* left, float* right, int32_t frames) {
        float* buffers[8] = {left, right};
        for (int32_t i = 0; i < 6; ++i) buffers[2 + i] = others.data() + 512 * i;
        for (int32_t i = 2; isSurround && i < 6; ++i) std::copy_n(buffers[i % 2], frames, buffers[i]);
        for (int32_t i = 0; needsOverload && i < frames; ++i) left[i] *= 4.0f;
        int32_t flags = isSurround ? ProcessFlag::sixChannels : 0;
        effect.process(buffers, buffers, frames, &flags, 0);
        host.context.advance(frames);
    });
}

const bool registered = [] {
    for (const DspTypeEntry& entry : dspTypeList())
        if (entry.kind == DspKind::Effect || entry.kind == DspKind::EventEffect)
            Row(std::string("effects/") + entry.name, [&entry](auto& row) { playEffect(row, entry); });
    return true;
}();

}  // namespace
