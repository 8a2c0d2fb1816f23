// Every effect of the registry with its default settings, but turned up where it rests
// at them, and with all its parts on.
#include <vector>

#include "benchmarks/Row.h"
#include "engine/core/kxDSP.h"
#include "engine/registry/DspRegistry.h"

using namespace Zel::H3M;

namespace {

void playEffect(Measurement& row, const DspTypeEntry& entry) {
    H3ProcessContext context;
    context.setSampleRate(Measurement::sampleRate);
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
    std::vector<float> silence(6 * 512);  // surround effects hear it on the other channels
    row.play([&](float* left, float* right, int32_t frames) {
        float* buffers[8] = {left, right};
        for (int32_t i = 0; i < 6; ++i) buffers[2 + i] = silence.data() + 512 * i;
        int32_t flags = 0;
        effect->process(buffers, buffers, frames, &flags, 0);
    });
    effect->release();
}

const bool registered = [] {
    for (const DspTypeEntry& entry : dspTypeList())
        if (entry.kind == DspKind::Effect || entry.kind == DspKind::EventEffect)
            Row(std::string("effects/") + entry.name, [&entry](auto& row) { playEffect(row, entry); });
    return true;
}();

}  // namespace
