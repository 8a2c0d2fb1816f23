#include "engine/content/content.h"

#include <algorithm>
#include <cstring>

#include "engine/content/TuningTable.h"
#include "engine/core/Log.h"
#include "engine/samples/ProToolsRegion.h"
#include "engine/samples/SampleFile.h"
#include "engine/samples/SampleMapHalion.h"
#include "engine/samples/SampleMapSFZ.h"

namespace Zel::H3M {

namespace {
constexpr int32_t largestPlainFile = 10'000'000;  // bytes
constexpr int32_t unloadDelay = 4;                // idle passes for which an unused item can still be revived
constexpr int32_t idleCallsPerReport = 50;
constexpr size_t longestRegionPath = 1023;

bool hasExtension(std::string_view path, std::string_view extension) {
    return path.size() >= extension.size() &&
           std::equal(extension.begin(), extension.end(), path.end() - ptrdiff_t(extension.size()),
                      [](char a, char b) { return a == char(b | 0x20); });  // in any letter case
}

std::unique_ptr<H3ContentItem> keepMap(std::unique_ptr<MultiSampleMap> map) {
    return map->hasZones() ? std::move(map) : nullptr;
}

std::unique_ptr<H3ContentItem> keepTuning(const std::string& path, const TuningTable& table) {
    auto bytes = std::make_unique_for_overwrite<uint8_t[]>(sizeof(table));
    std::memcpy(bytes.get(), &table, sizeof(table));
    return std::make_unique<H3ContentItem>(path, std::move(bytes), uint32_t(sizeof(table)));
}
}  // namespace

void H3ContentItem::release() {
    content* const owner = manager;  // read first: once the count is down the item may be freed
    if (references.fetch_sub(1, std::memory_order_acq_rel) > 1) return;
    if (owner)
        owner->releasedCount.fetch_add(1, std::memory_order_release);  // pairs with unloadUnused
    else
        delete this;
}

content::content(std::unique_ptr<H3PathHandler> pathHandler) : pathHandler(std::move(pathHandler)) {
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

ContentRef content::load(std::string_view path, bool share) {
    return load(path, share, false);
}

ContentRef content::loadSample(std::string_view path, bool share) {
    ContentRef item = load(path, share, true);
    return item && item->asSample() ? std::move(item) : nullptr;
}

ContentRef content::load(std::string_view text, bool share, bool samplesOnly) {
    if (text.empty()) return nullptr;
    std::string path(text);
    std::replace(path.begin(), path.end(), '\\', '/');
    if (path.front() == '\1') return loadSessionRegion(path, share);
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
    return addItem(readFile(*file, path, samplesOnly), share);
}

std::unique_ptr<H3ContentItem> content::readFile(H3File& file, const std::string& path, bool samplesOnly) {
    auto sample = std::make_unique<Sample>(path);
    SampleFile reader;
    const bool isSample = reader.load(*sample, file);
    if (!reader.getMessage().empty()) h3DebugPrint(LogLevel::content, "%s", reader.getMessage().c_str());
    if (isSample) return sample;
    if (samplesOnly || !reader.getMessage().empty()) return nullptr;

    if (file.size() > largestPlainFile) {
        h3DebugPrint(LogLevel::content, "File is too big");
        return nullptr;
    }
    int32_t size = 0;
    std::unique_ptr<uint8_t[]> bytes = readFileBytes(file, size, 0);
    if (!bytes) {
        h3DebugPrint(LogLevel::content, "Could not read file");
        return nullptr;
    }
    const std::string_view text(reinterpret_cast<const char*>(bytes.get()), size_t(size));
    if (hasExtension(path, ".sfz")) return keepMap(std::make_unique<SampleMapSFZ>(path, text, *this));
    if (hasExtension(path, ".fxp"))
        return keepMap(std::make_unique<SampleMapHalion>(path, std::span(bytes.get(), size_t(size)), *this));
    if (hasExtension(path, ".scl")) return keepTuning(path, readScalaScale(text));
    if (hasExtension(path, ".tun")) return keepTuning(path, readTuningText(text));
    return std::make_unique<H3ContentItem>(path, std::move(bytes), uint32_t(size));
}

// A region of the host's session becomes a file beside it, so that the patch finds it again.
ContentRef content::loadSessionRegion(std::string_view text, bool share) {
    const std::optional<std::string> folder = pathHandler->getVariable("%Session");
    if (!folder) {
        h3DebugPrint(LogLevel::always, "Render PT regions: No session path");
        return nullptr;
    }
    auto region = std::make_unique<ProToolsRegion>(*pathHandler, text);
    if (region->frames == 0) return nullptr;
    std::string path = *folder + (folder->ends_with('/') ? "" : "/") + getRegionName(text);
    path.resize(std::min(path.size(), longestRegionPath - 4));
    path += ".wav";
    if (!makeUniqueFileName(path) || !region->writeWav(path)) {
        h3DebugPrint(LogLevel::always, "Render PT regions: Could not create %s", path.c_str());
        return nullptr;
    }
    pathHandler->resolvePath(path);
    region->path = path;
    return addItem(std::move(region), share);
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
    if (!share || !item) return ContentRef(item.release());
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
    // acquire: pairs with the release in H3ContentItem::release
    const uint32_t released = releasedCount.load(std::memory_order_acquire);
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
