#pragma once

#include <juce_core/juce_core.h>

#include <atomic>
#include <cstdint>
#include <functional>

namespace Zel {

// Stands in for the audio side while the host sends no blocks, so that what is posted to it gets done in an
// idle host too. It renders nothing.
class AudioSideThread {
public:
    // Service does the work of the audio side, and returns whether there was any.
    explicit AudioSideThread(std::function<bool()> service) : offline(*this, std::move(service)) {}
    ~AudioSideThread() { stop(); }

    void start() { watchdog.startThread(); }
    void stop();
    void blockStarted() { blocks.fetch_add(1, std::memory_order_relaxed); }  // audio

private:
    // Checks once a second whether blocks arrive.
    struct Watchdog : juce::Thread {
        explicit Watchdog(AudioSideThread& owner) : Thread("AudioWatchdog"), owner(owner) {}
        void run() override;
        AudioSideThread& owner;
    };
    struct Offline : juce::Thread {
        Offline(AudioSideThread& owner, std::function<bool()> service)
            : Thread("Audio Processing (Offline)"), owner(owner), service(std::move(service)) {}
        void run() override;
        AudioSideThread& owner;
        const std::function<bool()> service;
    };

    std::atomic<uint32_t> blocks = 0;
    Watchdog watchdog{*this};
    Offline offline;
};

}  // namespace Zel
