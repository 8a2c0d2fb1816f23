#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <string>

#include "engine/instruments/classic/scratcher/ScratchCurve.h"
#include "engine/instruments/common/ReplaceableContent.h"
#include "engine/util/Handover.h"
#include "engine/voices/Instrument.h"

namespace Zel::H3M {

// A turntable. Each key has a pattern that moves the record, a loaded sample, back and forth in the song's
// tempo and works the fader. One note plays at a time, and any note-off stops it.
class Scratcher final : public Instrument {
public:
    static constexpr int32_t slotCount = 128;                        // one for each key
    enum SlotText : int32_t { Position, Fade, Name, textsPerSlot };  // from FirstSlotText on, for each slot
    enum Parameter : int32_t {
        Level,
        Start,
        Speed,
        Pitch,
        VelPitch,
        Content,
        FirstSlotText,
        parameterCount = FirstSlotText + slotCount * int32_t(textsPerSlot)
    };

    // Properties for an editor in the same process.
    static constexpr uint32_t curveTable = 391;    // get: a CurveTable, valid until a curve is set
    static constexpr uint32_t replaceCurve = 392;  // set: a CurveRecord, whose curve is copied
    using CurveTable = std::array<std::array<const ScratchCurve*, 2>, slotCount>;
    struct CurveRecord {
        int32_t slot = 0;
        int32_t which = Position;             // or Fade
        const ScratchCurve* curve = nullptr;  // null empties the place
    };

    Scratcher(kxDSP_Parent* owner, H3ProcessContext* context);

    // Message thread.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;
    void idle() override;

private:
    struct Patterns {
        void set(int32_t slot, int32_t which, std::optional<ScratchCurve> curve);

        CurveTable table = {};
        std::shared_ptr<const ScratchCurve> owned[slotCount][2];
    };

    // A two-pole low-pass that closes as the record slows down, and a DC blocker.
    struct Cartridge {
        float process(float input, float coefficient, float dcCoefficient);

        float inner = 0.0f;
        float low = 0.0f;
        float dc = 0.0f;
    };

    struct Note {
        const Sample* sample = nullptr;
        const ScratchCurve* positionCurve = nullptr;
        const ScratchCurve* fadeCurve = nullptr;
        size_t positionCursor = 0;
        size_t fadeCursor = 0;
        double beats = 0.0;  // into the pattern; a float would leave the tempo
        float lastCurveValue = 0.0f;
        float framesPerSecond = 0.0f;  // at a slope of 1
        double frame = 0.0;            // of the sample
        float level = 0.0f;            // 0 when stopped
    };

    static std::unique_ptr<Patterns> defaultPatterns();
    bool setCurve(const CurveRecord& record);
    void publishCurve(int32_t slot, int32_t which, std::optional<ScratchCurve> curve);

    // Audio thread.
    bool play(const H3Event& event) override;
    void render(const AudioSlice& slice) override;
    void startNote(const H3Event& event);
    bool isSounding() const;
    float nextPositionStep();
    void renderNote(float* left, float* right, int32_t frames);

    // Message thread.
    std::string names[slotCount];
    std::string curveText;  // the last one returned by getProperty

    ReplaceableContent record;
    Handover<Patterns> patterns;                   // adopted between notes, so that a note keeps its curves
    std::atomic<bool> hasPattern[slotCount] = {};  // in the latest patterns; the message thread writes

    // Audio thread.
    Note note;
    Cartridge cartridges[2];
    float bendRatio = 1.0f;
    float gain = 0.0f;
};

}  // namespace Zel::H3M
