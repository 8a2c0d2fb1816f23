#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/util/ShortText.h"

namespace Zel::H3M {

// Numbers as text, the same in every locale.

// Like printf's "%.2f"; withSign like "%+.2f".
ShortText formatFixed(double value, int decimals, bool withSign = false);
ShortText formatInteger(int64_t value, bool withSign = false);
// Fills the one number that a printf format such as "%+.1f" or "%d" holds, text around it included.
ShortText formatNumber(const char* format, double value);
// "0.50000000" becomes "0.5" and "1.00000000" becomes "1.0"; a text without a point stays.
ShortText trimTrailingZeros(std::string_view text);

// Reads the number that the text starts with, after blanks and a sign, and ignores what follows it. "nan" is
// rejected; "inf" is accepted. Overflow gives infinity, underflow 0.
std::optional<float> parseFloat(std::string_view text);
std::optional<int32_t> parseInteger(std::string_view text);
// The same for numbers in stored documents: the decimal mark may be a comma, and words such as "inf" are
// rejected.
std::optional<float> parseDecimal(std::string_view text);

}  // namespace Zel::H3M
