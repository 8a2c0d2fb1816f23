/*
 * The watchdog starts the offline thread when the block count has stood still between two checks;
 * that thread then runs the service until a block arrives.
 */
#include "plugin/threads/AudioSideThread.h"

namespace Zel {

void AudioSideThread::stop() {
    // First, since a running watchdog could start the offline thread again after it was stopped.
    watchdog.stopThread(-1);
    offline.stopThread(-1);
}

void AudioSideThread::Watchdog::run() {
    uint32_t last = owner.blocks;
    while (!wait(1000) && !threadShouldExit()) {
        const uint32_t now = owner.blocks;
        if (now == last && !owner.offline.isThreadRunning()) owner.offline.startThread();
        last = now;
    }
}

void AudioSideThread::Offline::run() {
    const uint32_t blocks = owner.blocks;
    int idleTicks = 0;
    while (!threadShouldExit() && owner.blocks == blocks) {
        idleTicks = service() ? 0 : idleTicks + 1;
        wait(idleTicks < 100 ? 1 : 50);  // ms; a project may hold many idle instances
    }
}

}  // namespace Zel
