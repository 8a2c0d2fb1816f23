#include "engine/instruments/common/ReplaceableContent.h"

#include <utility>

#include "engine/content/content.h"
#include "engine/patch/H3Patch.h"
#include "engine/util/StringProperty.h"

namespace Zel::H3M {

content* contentManagerOf(kxDSP_Parent* owner) {
    const H3Patch* patch = H3Patch::fromOwner(owner);
    return patch ? patch->getContentManager() : nullptr;
}

ReplaceableContent::ReplaceableContent(kxDSP_Parent* owner, Check isPlayable)
    : manager(contentManagerOf(owner)), isPlayable(isPlayable) {}

bool ReplaceableContent::load(const void* path, int32_t size) {
    std::string text;
    setStringProperty(text, path, size);
    if (!manager || text.empty()) return false;
    ContentRef item = manager->load(text, true);
    if (!item || !isPlayable(*item)) {
        missing = std::move(text);
        return false;
    }
    missing.clear();
    if (item == latest) return true;
    // The new file is published first, so that no note can start on one that is already queued.
    published.store(item.get(), std::memory_order_release);  // pairs with the acquire in current
    replaced.push(std::exchange(latest, std::move(item)));
    return true;
}

const void* ReplaceableContent::getPath(int32_t* size) const {
    *size = 0;
    if (!missing.empty()) return getStringProperty(missing, size);
    return latest ? getStringProperty(latest->getPath(), size) : nullptr;
}

}  // namespace Zel::H3M
