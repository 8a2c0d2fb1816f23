#include "engine/instance/ActivePatches.h"

#include <algorithm>

namespace Zel::H3M {

namespace {
constexpr float fadeSeconds = 0.2f;  // until a muted patch is below -50 dB
}

H3Patch* ActivePatches::add(PatchRef patch) {
    H3Patch* added = patch.get();
    auto next = std::make_unique<Seats>(seats.latest());
    next->insert(next->begin(), std::make_shared<Seat>(std::move(patch)));
    seats.publish(std::move(next));
    return added;
}

bool ActivePatches::remove(H3Patch* patch, bool now) {
    const Seats& latest = seats.latest();
    const auto place =
        std::find_if(latest.begin(), latest.end(), [&](auto& seat) { return seat->patch.get() == patch; });
    if (place == latest.end()) return false;
    if (now) {
        auto next = std::make_unique<Seats>(latest);
        next->erase(next->begin() + (place - latest.begin()));
        seats.publish(std::move(next));
    } else {
        Stage expected = Stage::Playing;
        if (!(*place)->stage.compare_exchange_strong(expected, Stage::Leaving, std::memory_order_relaxed))
            return false;
        patch->postParameter(PatchParameter::Mute, 1.0f);
        patch->postParameter(PatchParameter::Disabled, 1.0f);
    }
    updateSolo();
    return true;
}

void ActivePatches::idle() {
    for (const auto& seat : Seats(seats.latest()))
        if (seat->stage.load(std::memory_order_relaxed) == Stage::Silent) remove(seat->patch.get(), true);
    seats.collect();
}

void ActivePatches::adopt(const H3ProcessContext& context) {
    seats.adopt([&](const Seats& previous) {
        const Seats& current = seats.get();
        for (const auto& seat : previous)
            if (std::find(current.begin(), current.end(), seat) == current.end())
                seat->patch->releaseVoices();
        for (const auto& seat : current)
            if (!seat->started) welcome(*seat, context);
        updateSolo();
    });
    if (soloChanged.load(std::memory_order_relaxed) && soloChanged.exchange(false, std::memory_order_acquire))
        applySolo();
}

void ActivePatches::welcome(Seat& seat, const H3ProcessContext& context) {
    // It may have changed while the patch was on its way.
    seat.patch->setParameter(PatchParameter::SoloActive, isAnySoloed() ? 1.0f : 0.0f);
    constexpr uint32_t always = Transport::jumped | Transport::tempoChanged | Transport::meterChanged;
    seat.patch->notify(context.playing ? always | Transport::started : always, 0.0);
    seat.started = true;
}

void ActivePatches::applySolo() {
    const Seats& current = seats.get();
    const bool soloed = std::any_of(current.begin(), current.end(), [](const auto& seat) {
        return seat->stage.load(std::memory_order_relaxed) == Stage::Playing &&
               seat->patch->getParameter(PatchParameter::Solo) >= 0.5f;
    });
    if (soloed == isAnySoloed()) return;
    anySoloed.store(soloed, std::memory_order_relaxed);
    for (const auto& seat : current)
        seat->patch->setParameter(PatchParameter::SoloActive, soloed ? 1.0f : 0.0f);
}

void ActivePatches::handleEvent(const MidiRecord& record, int32_t bus) {
    for (const auto& seat : seats.get())
        if (seat->stage.load(std::memory_order_relaxed) == Stage::Playing)
            seat->patch->handleEventForBus(record, bus);
}

void ActivePatches::notify(uint32_t flags, double value) {
    for (const auto& seat : seats.get()) seat->patch->notify(flags, value);
}

void ActivePatches::process(float** buffers, int32_t frames, int32_t* flags, int32_t offset,
                            const H3ProcessContext& context) {
    for (const auto& seat : seats.get())
        if (seat->stage.load(std::memory_order_relaxed) != Stage::Silent)
            seat->turn = seat->patch->beginBlock();
    for (const auto turn :
         {H3Patch::Turn::Ordinary, H3Patch::Turn::SendEffects, H3Patch::Turn::MasterEffects})
        for (const auto& seat : seats.get())
            if (seat->turn == turn) seat->process(buffers, frames, flags, offset, context);
}

void ActivePatches::Seat::process(float** buffers, int32_t frames, int32_t* flags, int32_t offset,
                                  const H3ProcessContext& context) {
    const Stage now = stage.load(std::memory_order_relaxed);
    if (now == Stage::Silent) return;
    if (now == Stage::Leaving && fadedFrames == 0) patch->setParameter(PatchParameter::Mute, 1.0f);
    patch->process(buffers, buffers, frames, flags, offset);
    if (now == Stage::Playing) return;
    fadedFrames += frames;
    if (float(fadedFrames) >= fadeSeconds * context.sampleRate) silence();
}

// What it shares with others is free from here on, however long it takes the message thread to remove it.
void ActivePatches::Seat::silence() {
    patch->releaseVoices();
    stage.store(Stage::Silent, std::memory_order_relaxed);
}

void ActivePatches::skipFades() {
    for (const auto& seat : seats.get())
        if (seat->stage.load(std::memory_order_relaxed) == Stage::Leaving) seat->silence();
}

}  // namespace Zel::H3M
