#pragma once

#include "engine/samples/SampleMap.h"
#include "engine/samples/SamplePlayer.h"
#include "engine/voices/H3Voice.h"

namespace Zel::H3M {

inline bool isSampleMap(H3ContentItem& item) {
    return item.asSampleMap() != nullptr;
}

// A voice that plays a zone of a sample map, which has to stay loaded for as long.
template <class Base>
struct SampledVoice : Base {
    static bool isPlayedBy(const H3Voice* voices, const H3ContentItem* item) {
        for (; voices; voices = voices->userNext)
            if (static_cast<const SampledVoice*>(voices)->map == item) return true;
        return false;
    }

    const H3ContentItem* map = nullptr;
    SamplePlayer player;
};

}  // namespace Zel::H3M
