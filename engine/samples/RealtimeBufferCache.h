#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

namespace Zel::H3M {

// Gives each voice a float buffer without allocating on the audio thread: idle keeps some in reserve.
class RealtimeBufferCache {
public:
    struct Buffer {
        std::unique_ptr<float[]> data;
        int32_t size = 0;  // floats

    private:
        friend class RealtimeBufferCache;
        Buffer* nextFree = nullptr;
    };

    // Preallocates this many buffers of this size. Message thread, while no buffer is in use.
    void configure(int32_t size, int32_t wanted);
    void refill();  // message thread, in idle

    Buffer* acquire();             // audio; null when none is free
    void release(Buffer* buffer);  // audio

private:
    int32_t bufferSize = 0;
    std::vector<std::unique_ptr<Buffer>> owned;  // message thread
    std::atomic<int32_t> allocated = 0;          // size of owned; the message thread writes
    std::atomic<int32_t> freeCount = 0;          // in the free list and in the handover
    std::atomic<int32_t> wanted = 0;
    // Linked list of new buffers; the message thread sets it only when it is null.
    std::atomic<Buffer*> handover = nullptr;
    Buffer* freeList = nullptr;  // audio thread
};

}  // namespace Zel::H3M
