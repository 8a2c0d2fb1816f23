#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace Zel::H3M {

class content;
class Sample;
class SampleMap;

// A loaded file, shared by everyone who asked the same content manager for it and freed on the message thread
// some time after the last reference is released. This class itself holds plain bytes; audio files and sample
// maps derive from it.
class H3ContentItem {
public:
    H3ContentItem(std::string path, std::unique_ptr<uint8_t[]> data, uint32_t size)
        : path(std::move(path)), data(std::move(data)), size(size) {}
    virtual ~H3ContentItem() = default;
    H3ContentItem(const H3ContentItem&) = delete;
    H3ContentItem& operator=(const H3ContentItem&) = delete;

    // Any thread, while the caller holds a reference or is given one.
    void addRef() { references.fetch_add(1, std::memory_order_relaxed); }
    // Any thread for a shared item. One that isn't shared is deleted here, so release it on the message
    // thread.
    void release();

    // What to play it as, or null: a path may name any kind of file.
    virtual Sample* asSample() { return nullptr; }
    virtual SampleMap* asSampleMap() { return nullptr; }

    const std::string& getPath() const { return path; }  // with '/' between folders
    const uint8_t* getData() const { return data.get(); }
    uint32_t getSize() const { return size; }  // bytes
    std::string_view getText() const { return {reinterpret_cast<const char*>(data.get()), size}; }

protected:
    std::string path;
    std::unique_ptr<uint8_t[]> data;
    uint32_t size;

private:
    friend class content;

    content* manager = nullptr;  // null when not shared
    // Below 1 a shared item counts down until it is unloaded.
    std::atomic<int32_t> references = 1;
};

struct ReleaseContent {
    void operator()(H3ContentItem* item) const { item->release(); }
};
// Holds one reference to an item. Don't confuse the two: ref->release() gives the reference up behind its
// back; ref.release() hands it to you.
using ContentRef = std::unique_ptr<H3ContentItem, ReleaseContent>;

}  // namespace Zel::H3M
