#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Zel::H3M {

// Bytes as upper-case hexadecimal text: two digits each.
std::string hexEncode(std::span<const uint8_t> bytes);
// Reads either case and ignores an odd last digit; empty when anything else is in the text.
std::vector<uint8_t> hexDecode(std::string_view text);

}  // namespace Zel::H3M
