#include "tests/support/RealtimeGuard.h"

#include <dlfcn.h>
#include <pthread.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <ucontext.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstddef>

namespace {

constinit thread_local int guards = 0;
constinit thread_local int count = 0;
constinit thread_local const char* first = "";

[[maybe_unused]] void note(const char* function) {
    if (guards == 0) return;
    if (count++ == 0) first = function;
}

#if defined(KYT9_SANITIZED) || !defined(PR_SET_SYSCALL_USER_DISPATCH) || !defined(__x86_64__)
void reportSystemCalls(bool) {}
#else

// Linux sends a signal in place of each system call of this thread while it is set.
constinit thread_local volatile char dispatch = SYSCALL_DISPATCH_FILTER_ALLOW;

void makeSystemCall(int, siginfo_t* info, void* context) {
    dispatch = SYSCALL_DISPATCH_FILTER_ALLOW;
    note("a system call");
    greg_t* const at = static_cast<ucontext_t*>(context)->uc_mcontext.gregs;
    const long result = ::syscall(info->si_syscall, at[REG_RDI], at[REG_RSI], at[REG_RDX], at[REG_R10],
                                  at[REG_R8], at[REG_R9]);
    at[REG_RAX] = result == -1 ? -errno : result;
    dispatch = SYSCALL_DISPATCH_FILTER_BLOCK;
}

// Where a signal's handler returns to, whose own system call must pass.
void* findReturn() {
    struct sigaction action{};
    action.sa_sigaction = makeSystemCall;
    action.sa_flags = SA_SIGINFO;
    ::sigaction(SIGSYS, &action, nullptr);
    struct {
        void* handler;
        unsigned long flags;
        void* restorer;
        unsigned long mask;
    } known{};
    ::syscall(SYS_rt_sigaction, SIGSYS, nullptr, &known, sizeof(known.mask));
    return known.restorer;
}

void reportSystemCalls(bool report) {
    static void* const returning = findReturn();
    constexpr int longestReturn = 16;  // bytes of code
    if (report &&
        ::prctl(PR_SET_SYSCALL_USER_DISPATCH, PR_SYS_DISPATCH_ON, returning, longestReturn, &dispatch))
        return;  // by an older kernel
    dispatch = report ? SYSCALL_DISPATCH_FILTER_BLOCK : SYSCALL_DISPATCH_FILTER_ALLOW;
}

#endif

}  // namespace

RealtimeGuard::RealtimeGuard() : violationsBefore(count) {
    if (guards == 0) {
        violationsBefore = count = 0;
        first = "";
        reportSystemCalls(true);
    }
    ++guards;
}
RealtimeGuard::~RealtimeGuard() {
    if (--guards == 0) reportSystemCalls(false);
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
}  // extern "C"

#endif
