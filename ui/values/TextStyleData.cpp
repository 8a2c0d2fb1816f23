#include "ui/values/TextStyleData.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

namespace {

constexpr std::pair<const char*, int> justificationWords[] = {
    {"left", juce::Justification::left},
    {"right", juce::Justification::right},
    {"horizontallyCentred", juce::Justification::horizontallyCentred},
    {"top", juce::Justification::top},
    {"bottom", juce::Justification::bottom},
    {"verticallyCentred", juce::Justification::verticallyCentred},
    {"horizontallyJustified", juce::Justification::horizontallyJustified},
};

void loadFontData(JsonArchive& archive, FontData& font) {
    requireVersion(archive, 1);
    juce::String styleName;
    loadString(archive, "name", font.name);
    loadString(archive, "style", styleName);
    font.style = fontStyleFromName(styleName);
    archive.load("height", font.height);
}

}  // namespace

juce::Justification parseJustification(const juce::String& text) {
    const juce::StringArray words = juce::StringArray::fromTokens(text, true);
    int flags = 0;
    for (const auto& [word, flag] : justificationWords)
        if (words.contains(word)) flags |= flag;
    return flags;
}

void loadTextStyleData(JsonArchive& archive, const char* name, TextStyleData& style) {
    archive.loadObject(name, [&] {
        requireVersion(archive, 1);
        archive.loadObject("font", [&] { loadFontData(archive, style.font); });
        loadColour(archive, "colour", style.colour);
        juce::String justification;
        loadString(archive, "justification", justification);
        style.justification = parseJustification(justification);
        loadEnumByName(archive, "case", style.textCase);
    });
}

}  // namespace Zel
