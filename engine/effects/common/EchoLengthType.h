#pragma once

#include <atomic>

#include "engine/blocks/modulators/SongTime.h"

namespace Zel::H3M {

// The note value of a synced echo. One that is too long at the song's tempo is halved until it fits, and so
// stays on the beat; behind its name the text shows what plays then: "8/4 = 4/4".
class EchoLengthType final : public NumberListType {
public:
    EchoLengthType() : NumberListType(echoLengths.type) {}

    bool setLongest(double beats);  // audio; returns whether any note value now plays or shows otherwise
    float getBeats(float x) const;  // that play

    ShortText formatUnit(float x) const override;

private:
    std::atomic<double> longest{1e9};  // beats; relaxed: texts may follow a little later
};

}  // namespace Zel::H3M
