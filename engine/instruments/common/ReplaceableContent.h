#pragma once

#include <atomic>
#include <cstdint>
#include <string>

#include "engine/content/H3ContentQueue.h"

namespace Zel::H3M {

class kxDSP_Parent;

content* contentManagerOf(kxDSP_Parent* owner);  // null unless the owner is a patch

// The file behind an instrument's "Content", which may be replaced while the instrument plays. A replaced
// file stays loaded until the audio thread has finished with it, and is freed on the message thread.
class ReplaceableContent {
public:
    using Check = bool (*)(H3ContentItem& item);  // whether the instrument can play the item

    // Files come from the content manager of the owner. Without a patch as owner, nothing loads.
    ReplaceableContent(kxDSP_Parent* owner, Check isPlayable);

    // The two halves of the text property. A path that is empty, can't be read or fails the check returns
    // false, and what was loaded plays on. The path is still kept, so that a patch that is saved while a disk
    // is missing finds its file later. Message thread.
    bool load(const void* path, int32_t size);
    const void* getPath(int32_t* size) const;

    // The file for new notes, or null. It stays valid until releaseReplaced is called once it is no longer in
    // use. Audio thread.
    H3ContentItem* current() const {
        return published.load(std::memory_order_acquire);  // pairs with the release in load
    }
    // Releases replaced files, oldest first, up to one for which isInUse(const H3ContentItem*) returns true.
    // Audio thread, once a block.
    template <class IsInUse>
    void releaseReplaced(IsInUse&& isInUse) {
        while (const H3ContentItem* item = replaced.front()) {
            // A file that has been loaded again has a second reference.
            if (item != current() && isInUse(item)) return;
            replaced.pop(manager);
        }
    }

private:
    content* const manager;
    const Check isPlayable;
    ContentRef latest;                                // message thread
    std::string missing;                              // the last path, if it failed; message thread
    std::atomic<H3ContentItem*> published = nullptr;  // the message thread writes
    H3ContentQueue replaced;
};

}  // namespace Zel::H3M
