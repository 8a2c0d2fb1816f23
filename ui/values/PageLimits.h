#pragma once

#include <cstddef>
#include <cstdint>

// What a page may ask for, so that no file can hang the host or use up its memory. All numbers lie far beyond
// what a page needs. A page that exceeds one is refused, unless the limit says otherwise.
namespace Zel::PageLimits {

inline constexpr size_t fileBytes = 16 << 20;
inline constexpr size_t importedFiles = 256;  // further ones are left out

// Of names and handles, in characters. A handle makes an element for each of its modifiers, one inside the
// other.
inline constexpr int64_t textLength = 1024;
inline constexpr int64_t expressionLength = 256;  // of a relative place: a longer one isn't followed

inline constexpr size_t nestedDefinitions = 64;

// The bytes that controls and pictures take together. A picture that no longer fits stays blank.
inline constexpr int64_t memory = 512 << 20;
inline constexpr int64_t controlMemory = 10'000;
inline constexpr int64_t largeControlMemory = 200'000;  // envelopes and overlays
inline constexpr int64_t characterMemory = 150;         // of a label's text while it is painted

// The steps that it takes to place controls beside each other, at worst. A hundred million take a second.
inline constexpr double placementSteps = 1e8;

inline constexpr double coordinate = 16384.0;  // pixels to either side; what lies further is moved there

}  // namespace Zel::PageLimits
