#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/patch/H3Patch.h"
#include "engine/util/Handover.h"

namespace Zel::H3M {

using PatchRef = std::unique_ptr<H3Patch, ReleaseDsp>;

// The patches that an instance plays, newest first. The message thread adds and removes them; the audio side
// adopts each change at the start of its next call, so that it never sees a deleted patch.
class ActivePatches {
public:
    // Message thread.
    H3Patch* add(PatchRef patch);
    // A patch fades out first unless it has to go now. False for one that isn't here.
    bool remove(H3Patch* patch, bool now);
    void idle();  // frees removed patches
    template <class Visit>
    void forEach(Visit&& visit) const {
        for (const auto& seat : seats.latest())
            if (seat->stage.load(std::memory_order_relaxed) == Stage::Playing) visit(*seat->patch);
    }

    // Audio.
    void adopt(const H3ProcessContext& context);
    void handleEvent(const MidiRecord& record, int32_t bus);
    void notify(uint32_t flags, double value);
    void process(float** buffers, int32_t frames, int32_t* flags, int32_t offset,
                 const H3ProcessContext& context);
    void skipFades();

    // Finds out in the next audio call whether any patch is soloed. Any.
    // release: pairs with the acquire in adopt.
    void updateSolo() { soloChanged.store(true, std::memory_order_release); }
    bool isAnySoloed() const { return anySoloed.load(std::memory_order_relaxed); }

private:
    enum class Stage : uint8_t { Playing, Leaving, Silent };
    struct Seat {
        explicit Seat(PatchRef patch) : patch(std::move(patch)) {}
        void process(float** buffers, int32_t frames, int32_t* flags, int32_t offset,
                     const H3ProcessContext& context);
        void silence();

        const PatchRef patch;
        // Leaving comes from the message thread, Silent from the audio side.
        std::atomic<Stage> stage = Stage::Playing;
        H3Patch::Turn turn = {};  // in this block; audio
        bool started = false;     // knows the tempo and whether the transport runs; audio
        int32_t fadedFrames = 0;  // since it is leaving; audio
    };
    using Seats = std::vector<std::shared_ptr<Seat>>;

    void welcome(Seat& seat, const H3ProcessContext& context);
    void applySolo();

    Handover<Seats> seats{std::make_unique<Seats>()};
    std::atomic<bool> soloChanged = false;
    std::atomic<bool> anySoloed = false;
};

}  // namespace Zel::H3M
