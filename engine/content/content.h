#pragma once

#include <atomic>
#include <cstdint>
#include <forward_list>
#include <memory>
#include <string>
#include <string_view>

#include "engine/content/H3ContentItem.h"
#include "engine/content/H3ContentQueue.h"
#include "engine/content/H3PathHandler.h"

namespace Zel::H3M {

// Loads every file that an engine instance reads: samples, maps, tunings, texts. A path that is loaded
// already is shared; what nobody uses is unloaded a few idle calls later, so that a change of preset finds
// common samples still there.
class content {
public:
    explicit content(std::unique_ptr<H3PathHandler> pathHandler = createH3PathHandler());
    ~content();  // unloads all shared items, whoever still points to them
    content(const content&) = delete;
    content& operator=(const content&) = delete;

    // Null when the file can't be read; the log says why. An item that isn't shared belongs to the caller
    // alone. Message thread.
    ContentRef load(std::string_view path, bool share);
    // The same for audio files alone: whatever else the path names gives null, and maps aren't read.
    ContentRef loadSample(std::string_view path, bool share);
    // Unloads what nobody uses any more. Message thread.
    void idle();

    void retireNode(ContentNode* node);  // audio: the next idle frees the node and releases its item

private:
    friend class H3ContentItem;

    ContentRef load(std::string_view path, bool share, bool samplesOnly);
    ContentRef loadSessionRegion(std::string_view text, bool share);
    std::unique_ptr<H3ContentItem> readFile(H3File& file, const std::string& path, bool samplesOnly);
    H3ContentItem* findShared(std::string_view path);
    ContentRef addItem(std::unique_ptr<H3ContentItem> item, bool share);
    void freeRetiredNodes();
    void unloadUnused();
    void reportSize();

    const std::unique_ptr<H3PathHandler> pathHandler;
    std::forward_list<std::unique_ptr<H3ContentItem>> items;  // the shared ones, newest first
    int64_t totalBytes = 0;                                   // of the shared items
    int64_t reportedBytes = 0;                                // as last written to the log
    int32_t idleCount = 0;                                    // since the last report

    std::atomic<uint32_t> releasedCount = 0;  // is incremented when a shared item loses its last reference
    uint32_t settledCount = 0;                // releasedCount when nothing was left to count down

    // Nodes on their way from the audio thread to idle, behind an empty one.
    ContentNode* retiredTail = new ContentNode;  // audio thread
    ContentNode* retiredHead = retiredTail;      // message thread
};

}  // namespace Zel::H3M
