#pragma once

#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

// A new object of a part's type, with which the message thread works out what values mean while it reads or
// saves a document. It belongs to a stand-in patch, so nothing that it sets there reaches the one that plays.
class PartCopy {
public:
    PartCopy(const H3Patch& original, const char* typeName)
        : standIn(original.owner, original.context, original.contentManager, original.getVoicePool(),
                  nullptr) {
        createDspByName(slot, typeName, &standIn, original.context);
    }

    H3PartSlot& getSlot() { return slot; }

private:
    H3Patch standIn;
    H3PartSlot slot;  // last: its object uses the stand-in until it is gone
};

}  // namespace Zel::H3M
