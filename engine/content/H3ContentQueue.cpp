#include "engine/content/H3ContentQueue.h"

#include "engine/content/content.h"

namespace Zel::H3M {

H3ContentQueue::~H3ContentQueue() {
    while (front()) pop(nullptr);
    delete head;
}

void H3ContentQueue::push(ContentRef item) {
    if (!item) return;
    auto* empty = new ContentNode;
    tail->next.store(empty, std::memory_order_relaxed);
    tail->item.store(item.release(), std::memory_order_release);  // pairs with the acquire in front
    tail = empty;
}

void H3ContentQueue::pop(content* manager) {
    ContentNode* old = head;
    head = old->next.load(std::memory_order_relaxed);
    if (manager) {
        manager->retireNode(old);
    } else {
        old->item.load(std::memory_order_relaxed)->release();
        delete old;
    }
}

}  // namespace Zel::H3M
