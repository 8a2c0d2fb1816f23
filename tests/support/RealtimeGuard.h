#pragma once

// Counts what an audio thread must not do, on this thread, while the object lives: malloc, calloc, realloc,
// free, their aligned forms, pthread_mutex_lock and system calls. Wrap the call under test alone:
//
//     RealtimeGuard guard;
//     effect.process(...);
//     EXPECT_EQ(guard.violations(), 0);
//
// Under a sanitizer, which brings its own allocator, it counts nothing.
class RealtimeGuard {
public:
    RealtimeGuard();
    ~RealtimeGuard();
    RealtimeGuard(const RealtimeGuard&) = delete;
    RealtimeGuard& operator=(const RealtimeGuard&) = delete;

    int violations() const;
    const char* firstViolation() const;  // name of the function, or ""

private:
    int violationsBefore;
};
