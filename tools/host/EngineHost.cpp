#include "tools/host/EngineHost.h"

#include <algorithm>
#include <memory>

using namespace Zel::H3M;

namespace {

struct VoicePermit : kxObserver {
    int32_t notify(kxDSP*, int32_t code, int32_t, float, void* data, int32_t) override {
        if (code == ObserverCode::mayVoiceStart) *static_cast<int32_t*>(data) = 1;
        // A voice without a tag never reports its end.
        if (code == ObserverCode::voiceStarted && *static_cast<int32_t*>(data) != 0) ++voices;
        if (code == ObserverCode::voiceEnded && voices > 0) --voices;
        if (code == ObserverCode::voicesCleared) voices = 0;
        return 0;
    }

    int32_t voices = 0;  // audio side
};

H3ProcessContext contextFor(float sampleRate, int32_t outputChannels) {
    H3ProcessContext context{.blockSize = EngineHost::blockSize, .outputChannels = outputChannels};
    context.setSampleRate(sampleRate);
    return context;
}

}  // namespace

EngineHost::EngineHost(float sampleRate, int32_t outputChannels, std::string_view contentRoot)
    : context(contextFor(sampleRate, outputChannels)),
      contentManager(contentRoot.empty() ? createH3PathHandler()
                                         : std::make_unique<FolderPathHandler>(contentRoot)),
      instance(&context, &contentManager) {
    if (!contentRoot.empty())
        instance.setProperty(Property::contentFolder, contentRoot.data(), int32_t(contentRoot.size()));
    instance.prepare(&context);
}

H3Patch* EngineHost::addPatch(std::string_view state) {
    PatchRef patch = instance.loadPatchFromMemory(state);
    if (!patch) return nullptr;
    permitVoices(*patch);
    return instance.addPatch(std::move(patch));
}

void EngineHost::permitVoices(H3Patch& patch) {
    for (int32_t part = 0; part < patch.getPartCount(); ++part)
        if (kxDSP* dsp = patch.getPartDsp(part); !dsp->getObserver())
            dsp->setObserver(std::make_unique<VoicePermit>());
}

int32_t EngineHost::getReportedVoices(const kxDSP& part) {
    const auto* permit = dynamic_cast<const VoicePermit*>(part.getObserver());
    return permit ? permit->voices : 0;
}

void EngineHost::setTiming(double beatsPerMinute, double beatsPerBar) {
    if (context.setTempo(beatsPerMinute)) transport |= Transport::tempoChanged;
    if (context.setBeatsPerBar(beatsPerBar)) transport |= Transport::meterChanged;
}

void EngineHost::setPlaying(bool playing) {
    if (playing == context.playing) return;
    context.playing = playing;
    transport |= playing ? Transport::started : Transport::stopped;
}

void EngineHost::send(uint8_t status, uint8_t data1, uint8_t data2, int32_t offset) {
    instance.handleEvent(MidiRecord::at(offset, status, data1, data2));
}

void EngineHost::processBlock(float** outputs, int32_t frames) {
    if (transport) instance.notify(transport, 0.0);
    transport = 0;
    int32_t flags = ProcessFlag::inputSilent | ProcessFlag::outputSilent | ProcessFlag::outputsInvalid;
    instance.process(nullptr, outputs, frames, &flags, 0);
}

void EngineHost::render(float* left, float* right, int32_t frames) {
    while (frames > 0) {
        if (framesToIdle <= 0) {
            instance.idle();
            framesToIdle += int32_t(context.sampleRate / 20.0f);
        }
        const int32_t count = std::min(frames, blockSize);
        float* outputs[] = {left, right};
        processBlock(outputs, count);
        left += count;
        right += count;
        frames -= count;
        framesToIdle -= count;
    }
}
