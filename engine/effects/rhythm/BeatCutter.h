#pragma once

#include <array>
#include <atomic>

#include "engine/blocks/delay/DelayRing.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/ReadOut.h"
#include "engine/effects/rhythm/BeatCutterVoice.h"
#include "engine/effects/rhythm/PatchGroove.h"

namespace Zel::H3M {

// Cuts the sound into slices on the beat and plays with them: it repeats and swaps slices, cuts them short,
// scratches and freezes them, at random or while a button is held.
class BeatCutter final : public H3Effect {
public:
    BeatCutter(kxDSP_Parent* owner, H3ProcessContext* context);

    // Steps: a byte for each slice, the weight of the random choices in it. 20: the slice that plays. Message
    // thread.
    bool setProperty(uint32_t property, const void* data, int32_t size) override;
    const void* getProperty(uint32_t property, int32_t* size) override;
    void idle() override;                                // message thread
    bool prepare(H3ProcessContext* context) override;    // message thread, audio stopped
    void notify(uint32_t flags, double value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    enum Parameter : int32_t {
        Speed,
        Repeat,
        RepeatNow,
        Reorder,
        ReorderNow,
        Gate,
        GateNow,
        GateTime,
        AutoPan,
        Scratch,
        ScratchNow,
        ScratchType,
        Freeze,
        FreezeNow,
        Rate,
        RandomRate,
        Sweep,
        RandomSweep,
        publicCount,
        Steps = publicCount,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    struct Grid {
        double sliceBeats;
        int32_t sliceCount;  // after which the weights start over
    };
    using Slice = BeatCutterVoice::Slice;

    Grid getGrid() const;
    float square(Parameter parameter) const { return getParameter(parameter) * getParameter(parameter); }
    bool isHeld(Parameter button) const { return getParameter(button) >= 0.5f; }
    float weightOf(int32_t slice) const {
        return float(weights[slice].load(std::memory_order_relaxed)) / 240.0f;
    }
    double gridOrigin() const;

    void startAfresh();  // with the slice in which the song now is
    void startSlice(double position);
    bool cutShort(float weight);
    int32_t chooseSource(float weight, const Grid& grid);
    int32_t chooseMotion(Slice& slice, float weight) const;
    float loopPeriod() const;  // samples
    BeatCutterVoice::Loop getLoop() const;
    void record(float left, float right);

    PatchGroove groove;
    DelayRing recording[2];  // the last four seconds
    BeatCutterVoice voices[2];
    int32_t active = 0;  // the voice of this slice; the other one fades out

    double nextStart = 0.0;  // beats
    int32_t nextSlice = 0;
    bool hasRepeated = false;
    float pan = 0.5f;  // 0 left, 1 right

    int64_t recorded = 0;                  // samples
    std::array<int64_t, 8> sliceStarts{};  // in recorded samples, a ring buffer
    int32_t sliceStartCount = 0;

    std::array<std::atomic<uint8_t>, 16> weights;  // weight of the random choices in each slice; 240 is all
    CountReadOut playing;                          // slice of the grid
};

}  // namespace Zel::H3M
