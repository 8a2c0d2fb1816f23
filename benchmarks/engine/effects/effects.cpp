// Every effect of the registry with its default settings, but turned up where it rests at them, and with all
// its parts on.
#include "benchmarks/Measure.h"
#include "engine/core/kxDSP.h"
#include "engine/registry/DspRegistry.h"

using namespace Zel::H3M;

namespace {

void playEffect(benchmark::State& state, const DspTypeEntry& entry) {
    H3ProcessContext context;
    context.setSampleRate(44100.0f);
    kxDSP_Parent owner;
    kxDSP* effect = entry.factory(&owner, &context);
    for (const char* key :
         {"DistMasterDrive", "EQDepth",  "VibDepth",  "VolDepth", "NoiseDepth", "DigitalDepth",
          "VibOn",           "DistOn",   "DigitalOn", "NoiseOn",  "VolOn",      "EQOn",
          "DriveOn",         "Mod1On",   "Mod2On",    "PitchOn",  "DelOn",      "RevOn",
          "EnvFdbkOn",       "EnvMixOn", "WetEQOn",   "CompOn"}) {
        const int32_t index = effect->findParameter(key, 0);
        if (index >= 0) effect->setParameter(index, 1.0f);
    }
    effect->prepare(&context);
    float silence[6][512];  // on the other channels
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        std::memset(silence, 0, sizeof silence);
        float* buffers[8] = {left,       right,      silence[0], silence[1],
                             silence[2], silence[3], silence[4], silence[5]};
        int32_t flags = 0;
        effect->process(buffers, buffers, frames, &flags, 0);
    });
    effect->release();
}

const bool registered = [] {
    for (const DspTypeEntry& entry : dspTypeList())
        if (entry.kind == DspKind::Effect || entry.kind == DspKind::EventEffect)
            benchmark::RegisterBenchmark(entry.name, [&entry](auto& state) { playEffect(state, entry); });
    return true;
}();

}  // namespace
