#pragma once

#include <atomic>

#include "engine/content/H3ContentItem.h"

namespace Zel::H3M {

struct ContentNode {
    std::atomic<H3ContentItem*> item = nullptr;
    std::atomic<ContentNode*> next = nullptr;
};

// Hands items from the message thread to an audio thread that still plays from them, and releases them there
// without freeing anything. One thread pushes, one pops.
class H3ContentQueue {
public:
    H3ContentQueue() = default;
    ~H3ContentQueue();  // releases all that is left. Message thread
    H3ContentQueue(const H3ContentQueue&) = delete;
    H3ContentQueue& operator=(const H3ContentQueue&) = delete;

    void push(ContentRef item);  // message thread; null is ignored

    H3ContentItem* front() const {                          // audio; null when the queue is empty
        return head->item.load(std::memory_order_acquire);  // pairs with the release in push
    }
    // Only while front returns an item. The manager frees the node later, on the message thread; without a
    // manager it is freed at once, which the audio thread must not do.
    void pop(content* manager);

private:
    ContentNode* tail = new ContentNode;  // always an empty node
    ContentNode* head = tail;
};

}  // namespace Zel::H3M
