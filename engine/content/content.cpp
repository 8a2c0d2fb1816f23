#include "engine/content/content.h"

#include <algorithm>

#include "engine/core/Log.h"

namespace Zel::H3M {

namespace {
constexpr int32_t largestPlainFile = 10'000'000;  // bytes
constexpr int32_t unloadDelay = 4;                // idle passes for which an unused item can still be revived
constexpr int32_t idleCallsPerReport = 50;
}  // namespace

void H3ContentItem::release() {
    content* const owner = manager;  // read first: once the count is down the item may go
    if (references.fetch_sub(1, std::memory_order_acq_rel) > 1) return;
    if (owner)
        owner->releasedCount.fetch_add(1,
                                       std::memory_order_release);  // pairs with the acquire in unloadUnused
    else
        delete this;
}

content::content() {
    h3DebugPrint(LogLevel::lifetimes, "content %p", static_cast<void*>(this));
}

content::~content() {
    h3DebugPrint(LogLevel::lifetimes, "~content %p", static_cast<void*>(this));
    freeRetiredNodes();
    delete retiredHead;
    while (!items.empty()) {  // newest first: a map goes before the samples that it holds
        h3DebugPrint(LogLevel::content, "  unload shared content: %s", items.front()->path.c_str());
        items.pop_front();
    }
}

ContentRef content::load(std::string_view text, bool share) {
    if (text.empty()) return nullptr;
    std::string path(text);
    std::replace(path.begin(), path.end(), '\\', '/');
    h3DebugPrint(LogLevel::content, "  content::load %s", path.c_str());
    if (isAbsolutePath(path)) pathHandler->resolvePath(path);
    if (H3ContentItem* item = findShared(path)) {
        h3DebugPrint(LogLevel::content, "    content already loaded - will be shared");
        return ContentRef(item);
    }
    const std::unique_ptr<H3File> file = pathHandler->openFile(path);
    if (!file) {
        h3DebugPrint(LogLevel::content, "Could not open file");
        return nullptr;
    }
    if (file->size() > largestPlainFile) {
        h3DebugPrint(LogLevel::content, "File is too big");
        return nullptr;
    }
    int32_t size = 0;
    std::unique_ptr<uint8_t[]> bytes = readFileBytes(*file, size, 0);
    if (!bytes) {
        h3DebugPrint(LogLevel::content, "Could not read file");
        return nullptr;
    }
    return addItem(std::make_unique<H3ContentItem>(std::move(path), std::move(bytes), uint32_t(size)), share);
}

// Gives one more reference to a listed item, reviving it when it was counting down.
H3ContentItem* content::findShared(std::string_view path) {
    for (const auto& item : items) {
        if (item->path != path) continue;
        int32_t count = item->references.load(std::memory_order_relaxed);
        while (count > -unloadDelay)
            if (item->references.compare_exchange_weak(count, std::max(count, 0) + 1,
                                                       std::memory_order_acq_rel))
                return item.get();
    }
    return nullptr;
}

ContentRef content::addItem(std::unique_ptr<H3ContentItem> item, bool share) {
    if (!share) return ContentRef(item.release());
    item->manager = this;
    totalBytes += item->size;
    items.push_front(std::move(item));
    return ContentRef(items.front().get());
}

void content::retireNode(ContentNode* node) {
    node->next.store(nullptr, std::memory_order_relaxed);
    retiredTail->next.store(node, std::memory_order_release);  // pairs with the acquire in freeRetiredNodes
    retiredTail = node;
}

void content::idle() {
    freeRetiredNodes();
    unloadUnused();
    if (++idleCount > idleCallsPerReport) {
        idleCount = 0;
        reportSize();
    }
}

void content::freeRetiredNodes() {
    while (ContentNode* node = retiredHead->next.load(std::memory_order_acquire)) {  // pairs with retireNode
        delete retiredHead;
        retiredHead = node;
        node->item.exchange(nullptr, std::memory_order_relaxed)->release();
    }
}

void content::unloadUnused() {
    const uint32_t released =
        releasedCount.load(std::memory_order_acquire);  // pairs with H3ContentItem::release
    if (released == settledCount) return;
    bool pending = false;
    for (auto before = items.before_begin(); std::next(before) != items.end();) {
        H3ContentItem& item = **std::next(before);
        // Only this thread revives an item without references, so its count can't rise meanwhile.
        if (item.references.load(std::memory_order_relaxed) < 1) {
            pending = true;
            if (item.references.fetch_sub(1, std::memory_order_acq_rel) - 1 < -unloadDelay) {
                h3DebugPrint(LogLevel::content, "  unload shared content: %s", item.path.c_str());
                totalBytes -= item.size;
                items.erase_after(before);
                continue;
            }
        }
        ++before;
    }
    if (!pending) settledCount = released;
}

void content::reportSize() {
    if (totalBytes == reportedBytes) return;
    h3DebugPrint(LogLevel::content, "  content = %ld bytes (was: %ld)", long(totalBytes),
                 long(reportedBytes));
    reportedBytes = totalBytes;
}

}  // namespace Zel::H3M
