#include "tests/support/RealtimeGuard.h"

#include <dlfcn.h>
#include <pthread.h>
#include <unistd.h>

#include <cerrno>
#include <cstddef>

namespace {

constinit thread_local int guards = 0;
constinit thread_local int count = 0;
constinit thread_local const char* first = "";

[[maybe_unused]] void note(const char* function) {
    if (guards == 0) return;
    if (count++ == 0) first = function;
}

}  // namespace

RealtimeGuard::RealtimeGuard() : violationsBefore(count) {
    if (guards++ == 0) {
        violationsBefore = count = 0;
        first = "";
    }
}
RealtimeGuard::~RealtimeGuard() {
    --guards;
}
int RealtimeGuard::violations() const {
    return count - violationsBefore;
}
const char* RealtimeGuard::firstViolation() const {
    return first;
}

#ifndef KYT9_SANITIZED

extern "C" {

void* __libc_malloc(size_t);
void* __libc_calloc(size_t, size_t);
void* __libc_realloc(void*, size_t);
void* __libc_memalign(size_t, size_t);
void __libc_free(void*);

void* malloc(size_t size) {
    note("malloc");
    return __libc_malloc(size);
}
void* calloc(size_t number, size_t size) {
    note("calloc");
    return __libc_calloc(number, size);
}
void* realloc(void* memory, size_t size) {
    note("realloc");
    return __libc_realloc(memory, size);
}
void free(void* memory) {
    if (memory) note("free");
    __libc_free(memory);
}
void* aligned_alloc(size_t alignment, size_t size) {
    note("aligned_alloc");
    return __libc_memalign(alignment, size);
}
int posix_memalign(void** memory, size_t alignment, size_t size) {
    note("posix_memalign");
    *memory = __libc_memalign(alignment, size);
    return *memory ? 0 : ENOMEM;
}

int pthread_mutex_lock(pthread_mutex_t* mutex) {
    using Function = int (*)(pthread_mutex_t*);
    static const Function real = Function(dlsym(RTLD_NEXT, "pthread_mutex_lock"));
    note("pthread_mutex_lock");
    return real(mutex);
}
int usleep(useconds_t microseconds) {
    using Function = int (*)(useconds_t);
    static const Function real = Function(dlsym(RTLD_NEXT, "usleep"));
    note("usleep");
    return real(microseconds);
}
ssize_t write(int file, const void* data, size_t size) {
    using Function = ssize_t (*)(int, const void*, size_t);
    static const Function real = Function(dlsym(RTLD_NEXT, "write"));
    note("write");
    return real(file, data, size);
}

}  // extern "C"

#endif
