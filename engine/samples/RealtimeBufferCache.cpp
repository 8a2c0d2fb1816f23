/*
 * Passes float buffers from the message thread, which allocates and owns them, to the audio
 * thread, which keeps the free ones in a linked list of its own. New buffers cross over as one
 * chain through an atomic pointer. When free buffers run low, acquire raises the wanted number and
 * a later refill on the message thread allocates the difference.
 */
#include "engine/samples/RealtimeBufferCache.h"

#include <algorithm>

#include "engine/core/Log.h"

namespace Zel::H3M {

namespace {
constexpr int32_t spare = 8;  // buffers that should be free at any time
}

void RealtimeBufferCache::configure(int32_t size, int32_t newWanted) {
    // Clearing owned frees every buffer, so both lists are dropped first and no voice may still
    // hold one.
    if (size != bufferSize) {
        bufferSize = size;
        freeList = nullptr;
        handover.store(nullptr, std::memory_order_relaxed);
        owned.clear();
        allocated.store(0, std::memory_order_relaxed);
    }
    wanted.store(newWanted, std::memory_order_relaxed);
    refill();
    // No buffer is in use here, so all that are owned are free.
    freeCount.store(int32_t(owned.size()), std::memory_order_relaxed);
}

void RealtimeBufferCache::refill() {
    const int32_t missing = wanted.load(std::memory_order_relaxed) - int32_t(owned.size());
    // A chain that the audio thread hasn't taken yet must not be overwritten, or its buffers would
    // be lost to both lists.
    if (missing <= 0 || bufferSize <= 0 || handover.load(std::memory_order_relaxed)) return;
    Buffer* chain = nullptr;
    for (int32_t i = 0; i < missing; ++i) {
        auto buffer = std::make_unique<Buffer>();
        buffer->data = std::make_unique<float[]>(size_t(bufferSize));
        buffer->size = bufferSize;
        buffer->nextFree = chain;
        chain = buffer.get();
        owned.push_back(std::move(buffer));
    }
    // Counted before the chain is published, so that acquire can't subtract buffers that weren't
    // added yet.
    freeCount.fetch_add(missing, std::memory_order_relaxed);
    allocated.store(int32_t(owned.size()), std::memory_order_relaxed);
    h3DebugPrint(LogLevel::lifetimes, "RealtimeBufferCache assigned %d new buffers", missing);
    handover.store(chain, std::memory_order_release);  // pairs with the acquire in acquire
}

RealtimeBufferCache::Buffer* RealtimeBufferCache::acquire() {
    // Without idle, as in an offline render, failed requests must not add up to a huge allocation.
    const int32_t now = wanted.load(std::memory_order_relaxed);
    // Each call asks for one more at most, up to spare above what exists: with 16 allocated,
    // wanted stops at 24.
    if (freeCount.load(std::memory_order_relaxed) < spare &&
        now < allocated.load(std::memory_order_relaxed) + spare)
        wanted.store(now + 1, std::memory_order_relaxed);
    if (!freeList) freeList = handover.exchange(nullptr, std::memory_order_acquire);
    Buffer* const buffer = freeList;
    if (buffer) {
        freeList = buffer->nextFree;
        freeCount.fetch_sub(1, std::memory_order_relaxed);
    }
    return buffer;
}

void RealtimeBufferCache::release(Buffer* buffer) {
    buffer->nextFree = freeList;
    freeList = buffer;
    freeCount.fetch_add(1, std::memory_order_relaxed);
}

}  // namespace Zel::H3M
