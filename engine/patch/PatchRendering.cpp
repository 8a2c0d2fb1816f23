// How the parts of a patch sound together.
#include <algorithm>
#include <cmath>

#include "engine/patch/H3StreamManager.h"
#include "engine/patch/PatchPlayer.h"

namespace Zel::H3M {

namespace {

constexpr int32_t layoutFlags(int32_t channels) {
    if (channels >= 7) return ProcessFlag::eightChannels;
    if (channels == 6) return ProcessFlag::sixChannels;
    if (channels == 5) return ProcessFlag::fiveChannels;
    return channels >= 3 ? ProcessFlag::fourChannels : 0;
}

// Which of the three meters a channel shows in: left, right or centre.
constexpr int32_t meterOf(int32_t channel) {
    return channel == Channel::centre || channel == Channel::lfe ? 2 : channel % 2;
}

void raise(std::atomic<float>& peak, float value) {
    float old = peak.load(std::memory_order_relaxed);
    while (value > old && !peak.compare_exchange_weak(old, value, std::memory_order_relaxed)) {
    }
}

}  // namespace

PatchPlayer::Turn PatchPlayer::beginBlock() {
    AudioCall call(*this);
    if (auxRole == None) return Turn::Ordinary;
    if (auxRole != Master) return Turn::SendEffects;
    claimMasterAux(true);  // before the others play
    return Turn::MasterEffects;
}

void PatchPlayer::process(float** inputs, float** outputs, int32_t frames, int32_t*, int32_t offset) {
    AudioCall call(*this);
    if (frames < 1 || !streamManager) return;
    syncNewParts();
    latestOffset = 0;

    int32_t flags = ProcessFlag::inputSilent | ProcessFlag::outputSilent | ProcessFlag::outputsInvalid;
    float** buffers = outputs;
    int32_t inputChannels = 0;
    bypassed = kxDSP::getParameter(PatchParameter::BypassAllFX) >= 0.5f || (auxRole != None && muted);
    if (auxRole != None) {
        buffers = openAuxBus(frames, offset, &inputChannels);
        if (inputChannels > 0) flags = (flags & ~ProcessFlag::inputSilent) | layoutFlags(inputChannels);
    } else {
        for (ModulatorParams& modulator : modulators)
            modulator.advanceClock(frames, context->position - context->positionOrigin);
    }

    soloSeen = false;
    const H3PartTree& parts = playing();
    for (auto* entry = parts.data(); entry != parts.data() + parts.size(); entry = entry->nextSibling())
        processPart(buffers, frames, &flags, offset, *entry);
    anySoloed.store(soloSeen, std::memory_order_relaxed);
    bridgeCut(buffers, frames, &flags, offset);

    const int32_t channels = flags & ProcessFlag::outputSilent ? 0 : channelCount(flags);
    output.process(buffers, frames, offset, channels);
    for (int32_t channel = 0; channel < channels; ++channel) {
        float peak = 0.0f;
        updatePeak(buffers[channel] + offset, frames, &peak);
        raise(peaks[meterOf(channel)], peak);
    }
    // The next patch, or the next block, finds the buffers empty.
    for (int32_t channel = 0; channel < std::max(channels, inputChannels); ++channel)
        std::fill_n(buffers[channel] + offset, frames, 0.0f);
}

PatchPlayer::Peaks PatchPlayer::takePeaks() {
    const auto take = [](std::atomic<float>& peak) { return peak.exchange(0.0f, std::memory_order_relaxed); };
    return {take(peaks[0]), take(peaks[1]), take(peaks[2])};
}

// Declicks the jump in the output when a part was taken out.
void PatchPlayer::bridgeCut(float** buffers, int32_t frames, int32_t* flags, int32_t offset) {
    if (std::exchange(cutDue, false))
        cut = {lastOutput[0] - buffers[0][offset], lastOutput[1] - buffers[1][offset]};
    if (cut.apply(buffers[0] + offset, buffers[1] + offset, frames, 0.99f))
        *flags &= ~ProcessFlag::outputSilent;
    for (int32_t channel = 0; channel < 2; ++channel)
        lastOutput[channel] = buffers[channel][offset + frames - 1];
}

// The bus that this patch renders effects for; a send bus at the level of the aux input. Two channels at
// least, which are empty when nobody has played into them.
float** PatchPlayer::openAuxBus(int32_t frames, int32_t offset, int32_t* channels) {
    if (auxRole == Master) {
        claimMasterAux(true);  // a former master patch gives it up when it leaves
        *channels = streamManager->getMasterAuxUsage();
        return streamManager->getBusBuffers(0, std::max(*channels, 2));
    }
    const int32_t send = auxRole - FirstSend;
    *channels = streamManager->getSendBusUsage(send);
    float** const buffers = streamManager->getSendBus(send, std::max(*channels, 2));
    const float start = auxSend.current;
    const float step = std::abs(auxSend.target - start) < 0.001f ? 0.0f : (auxSend.target - start) * fadeStep;
    auxSend.current = step == 0.0f ? auxSend.target : start + step * float(frames);
    if (step == 0.0f && auxSend.current == 1.0f) return buffers;
    for (int32_t channel = 0; channel < *channels; ++channel) {
        float* samples = buffers[channel] + offset;
        const float gain = step == 0.0f ? auxSend.current : start;
        for (int32_t i = 0; i < frames; ++i) samples[i] *= gain + float(i) * step;
    }
    return buffers;
}

void PatchPlayer::processPart(float** buffers, int32_t frames, int32_t* flags, int32_t offset,
                              const H3PartTreeEntry& entry) {
    using State = H3PartSlot::State;
    H3PartSlot& slot = *entry.part;
    bool silenced = slot.muted;
    if (slot.kind == DspKind::Instrument) {
        if (slot.soloed) {
            soloSeen = true;
            anySoloed.store(true, std::memory_order_relaxed);
        }
        silenced |= anySoloed && !slot.soloed;
    }
    silenced |= slot.kind == DspKind::Effect && bypassed;

    if (slot.kind == DspKind::MidiPart) {
        // It makes no sound of its own that would need a crossfade.
        if (silenced && (slot.state == State::Playing || slot.state == State::Fading))
            giveToMessageThread(slot);
        if (!silenced && slot.state == State::Ready) slot.state = State::Playing;
        if (slot.state != State::Playing) {
            for (auto* child = entry.firstChild(); child != entry.nextSibling(); child = child->nextSibling())
                processPart(buffers, frames, flags, offset, *child);
            return;
        }
    } else if (!silenced && slot.state == State::Ready) {
        slot.fade = 1.0f;
        slot.state = State::Fading;
    } else if (silenced && slot.state == State::Playing) {
        slot.fade = 0.0f;
        slot.state = State::Fading;
    }

    if (slot.state == State::Playing)
        render(slot, buffers, frames, flags, offset);
    else if (slot.state == State::Fading)
        renderFading(slot, buffers, frames, flags, offset, silenced ? 1.0f : 0.0f);
    else if (!(*flags & ProcessFlag::inputSilent))
        *flags &= ~ProcessFlag::outputSilent;  // the input passes through
    if (!(*flags & ProcessFlag::outputSilent)) *flags &= ~ProcessFlag::inputSilent;
}

void PatchPlayer::render(H3PartSlot& slot, float** buffers, int32_t frames, int32_t* flags, int32_t offset) {
    const double position = context->position;  // some parts leave it advanced
    slot.dsp->process(buffers, buffers, frames, flags, offset);
    context->position = position;
    *flags &= ~ProcessFlag::outputsInvalid;
}

// Crossfades between the part and its input. end: the share of the latter to arrive at.
void PatchPlayer::renderFading(H3PartSlot& slot, float** buffers, int32_t frames, int32_t* flags,
                               int32_t offset, float end) {
    const bool isDrySilent = *flags & ProcessFlag::inputSilent;
    const int32_t dryLayout = *flags & ProcessFlag::layoutMask;
    const int32_t dryChannels = channelCount(dryLayout);
    float** dry = streamManager->getWorkBus(1);
    for (int32_t channel = 0; channel < dryChannels; ++channel)
        std::copy_n(buffers[channel] + offset, frames, dry[channel] + offset);
    render(slot, buffers, frames, flags, offset);
    if (!isDrySilent) *flags = (*flags & ~ProcessFlag::outputSilent) | dryLayout;

    const float start = slot.fade;
    const float fullStep = std::abs(end - start) / float(frames);
    const float step = std::copysign(std::min(fadeStep, fullStep), end - start);
    const int32_t channels = channelCount(*flags);
    for (int32_t channel = 0; channel < channels; ++channel) {
        float* wet = buffers[channel] + offset;
        if (channel < dryChannels) {
            const float* source = dry[channel] + offset;
            for (int32_t i = 0; i < frames; ++i) wet[i] += (source[i] - wet[i]) * (start + float(i) * step);
        } else {
            for (int32_t i = 0; i < frames; ++i) wet[i] *= 1.0f - (start + float(i) * step);
        }
    }
    slot.fade = start + float(frames) * step;
    if (end == 0.0f && slot.fade < 0.001f) slot.state = H3PartSlot::State::Playing;
    if (end == 1.0f && slot.fade > 0.999f) giveToMessageThread(slot);
}

// A silent part is reset by the message thread, and plays again after that.
void PatchPlayer::giveToMessageThread(H3PartSlot& slot) {
    slot.dsp->releaseVoices();
    slot.state = H3PartSlot::State::Resetting;
    partsAway = true;
    slot.awaitsReset.store(true, std::memory_order_release);  // pairs with the acquire in idle
}

void PatchPlayer::releaseVoices() {
    AudioCall call(*this);
    for (const H3PartTreeEntry& entry : playing())
        if (entry.part->isHere()) entry.part->dsp->releaseVoices();
    claimMasterAux(false);
}

}  // namespace Zel::H3M
