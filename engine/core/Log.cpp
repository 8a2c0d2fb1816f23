/*
 * Formats a message on the caller's stack and hands it to a replaceable sink, provided that the
 * mask lets its level through.
 */
#include "engine/core/Log.h"

#include <atomic>
#include <cstdarg>
#include <cstdio>

namespace Zel::H3M {

namespace {
void writeToErrorStream(const char* text) {
    std::fprintf(stderr, "[H3] %s\n", text);
}

std::atomic<int32_t> mask = 0;
std::atomic<LogSink> sink = writeToErrorStream;
}  // namespace

void h3DebugPrint(int32_t level, const char* format, ...) {
    if (level != LogLevel::always && !(mask.load(std::memory_order_relaxed) & level)) return;
    char text[1024];
    va_list arguments;
    va_start(arguments, format);
    // Cuts a longer message at 1023 characters and still ends it with a zero.
    std::vsnprintf(text, sizeof(text), format, arguments);
    va_end(arguments);
    sink.load(std::memory_order_relaxed)(text);
}

void h3SetDebugMask(int32_t newMask) {
    mask.store(newMask, std::memory_order_relaxed);
}

void h3SetDebugSink(LogSink newSink) {
    // Null is never stored, so h3DebugPrint calls the sink without a check.
    sink.store(newSink ? newSink : writeToErrorStream, std::memory_order_relaxed);
}

}  // namespace Zel::H3M
