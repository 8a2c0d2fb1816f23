#pragma once

#include <cstdint>

namespace Zel::H3M {

// Levels of the engine log. Each is a bit of the mask, and `always` gets through whatever the mask is.
namespace LogLevel {
inline constexpr int32_t always = 0;
inline constexpr int32_t lifetimes = 1;
inline constexpr int32_t patchState = 4;
inline constexpr int32_t content = 32;
}  // namespace LogLevel

using LogSink = void (*)(const char* text);

// Writes one line to the log. Never on the audio thread.
void h3DebugPrint(int32_t level, const char* format, ...) __attribute__((format(printf, 2, 3)));
void h3SetDebugMask(int32_t mask);  // any
void h3SetDebugSink(LogSink sink);  // null restores the default, which writes to the standard error stream

}  // namespace Zel::H3M
