#pragma once

#include "engine/voices/DREXVoiceManagedDSP.h"

namespace Zel::H3M {

// What the bass line, the electric piano and the two classic polysynths have in common.
class ClassicInstrument : public DREXVoiceManagedDSP {
public:
    // Set: a longer list of polyphonies, where there is one.
    static constexpr uint32_t moreVoices = code("MrVc");

    ClassicInstrument(kxDSP_Parent* owner, H3ProcessContext* context);

protected:
    // Whether a note-off is for this voice: bit 7 of its key names a serial instead.
    static bool addresses(const H3Event& noteOff, const H3Voice& voice) {
        return (noteOff.key & 0x80 ? voice.serial : voice.key) == (noteOff.key & 0x7F);
    }

    // A limit other than the last one cuts off all voices. Not while the voices are being walked.
    void limitVoices(int32_t newLimit);
    void setBendRanges(int32_t semitonesUp, int32_t semitonesDown);

    int32_t voiceLimit = 0;
};

}  // namespace Zel::H3M
