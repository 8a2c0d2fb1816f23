#pragma once

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/voices/H3VoiceUser.h"
#include "engine/voices/Instrument.h"

namespace Zel::H3M {

// The plainest instrument there is: a soft sine for each note, held until it is released. For trying out what
// surrounds an instrument.
class TestSynth final : public Instrument, public H3VoiceUser {
public:
    static constexpr uint32_t renderedBlocks = code("nRen");  // property: int32 count of processed blocks

    TestSynth(kxDSP_Parent* owner, H3ProcessContext* context);

    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;
    void releaseVoices() override;
    void setParameter(int32_t index, float value) override;

    void stealVoice(H3Voice* voice, Declick* declick) override;

private:
    struct Voice;

    bool play(const H3Event& event) override;
    void render(const AudioSlice& slice) override;
    void finish(const AudioSlice& block) override;
    void startVoice(const H3Event& event);

    BlockSmoother gain;
    int32_t blockCount = 0;
};

}  // namespace Zel::H3M
