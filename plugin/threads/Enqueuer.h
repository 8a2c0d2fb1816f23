#pragma once

#include "plugin/threads/Task.h"

namespace Zel {

// Takes calls for another thread.
class Enqueuer {
public:
    virtual ~Enqueuer() = default;

    // The tag tells whose call it is. False when it won't be made; the task is the caller's still.
    virtual bool push(Task&& task, const void* tag) = 0;
};

}  // namespace Zel
