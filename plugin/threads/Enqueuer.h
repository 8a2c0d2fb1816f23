#pragma once

#include "plugin/threads/Task.h"

namespace Zel {

// Queues calls for another thread.
class Enqueuer {
public:
    virtual ~Enqueuer() = default;

    // The tag identifies the call's owner. False when it won't be made; the caller then still owns the task.
    virtual bool push(Task&& task, const void* tag) = 0;
};

}  // namespace Zel
