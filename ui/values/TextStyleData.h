#pragma once

#include <juce_graphics/juce_graphics.h>

#include "editor/style/Fonts.h"
#include "ui/values/EnumNames.h"

namespace Zel {

class JsonArchive;

// How a label, a combo box or a number field shows its text.
struct TextStyleData {
    enum class Case : int32_t { Original, UpperCase, LowerCase };

    FontData font{{}, FontStyle::Regular, 0.0f};
    juce::Colour colour{0xFF000000};
    juce::Justification justification = juce::Justification::left;
    Case textCase = Case::Original;
};

template <>
inline constexpr auto enumNames<TextStyleData::Case> = std::array{"Original", "Upper Case", "Lower Case"};

// The flags that words such as "left top" name. Other words add nothing.
juce::Justification parseJustification(const juce::String& text);

void loadTextStyleData(JsonArchive& archive, const char* name, TextStyleData& style);

}  // namespace Zel
