#pragma once

#include "engine/instruments/classic/organ/Tonewheels.h"
#include "engine/instruments/common/ReplaceableContent.h"
#include "engine/midi/HeldNotes.h"
#include "engine/voices/Instrument.h"

namespace Zel::H3M {

// A drawbar organ that plays a bank of recorded tonewheels. All wheels turn all the time, and keys only
// connect them; a bend down brakes them. It is silent until its "Content" names a bank.
class TonewheelOrgan final : public Instrument {
public:
    static constexpr int32_t drawbarCount = 9;  // the first parameters
    enum Parameter : int32_t { Leakage = drawbarCount, KeyClick, Content, parameterCount };

    TonewheelOrgan(kxDSP_Parent* owner, H3ProcessContext* context);

    // Message thread.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;

    void setParameter(int32_t index, float value) override;  // audio thread

private:
    bool play(const H3Event& event) override;
    void render(const AudioSlice& slice) override;
    void adoptBank();
    Tonewheels::Weights computeWeights() const;

    ReplaceableContent bankFile;

    // Audio thread.
    const H3ContentItem* playedFile = nullptr;
    std::optional<TonewheelBank> bank;  // a view of that file
    Tonewheels wheels;
    HeldNotes heldKeys;
    bool weightsAreStale = true;
    float bendRatio = 1.0f;
};

}  // namespace Zel::H3M
