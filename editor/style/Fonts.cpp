#include "editor/style/Fonts.h"

#include <EditorData.h>

#include <array>
#include <cmath>
#include <optional>

#include "plugin/signals/SingletonDeletedAtShutdown.h"

namespace Zel {
namespace {

// The data is held by reference, so the tables below need no initialisation at load time.
struct FontFile {
    const char* const& data;
    size_t size;
};

using FontFamily = std::array<FontFile, FontStyle::count>;

const FontFamily robotoFamily = {{
    {EditorData::RobotoBlack_ttf, EditorData::RobotoBlack_ttfSize},
    {EditorData::RobotoBold_ttf, EditorData::RobotoBold_ttfSize},
    {EditorData::RobotoBoldItalic_ttf, EditorData::RobotoBoldItalic_ttfSize},
    {EditorData::RobotoItalic_ttf, EditorData::RobotoItalic_ttfSize},
    {EditorData::RobotoLight_ttf, EditorData::RobotoLight_ttfSize},
    {EditorData::RobotoLightItalic_ttf, EditorData::RobotoLightItalic_ttfSize},
    {EditorData::RobotoRegular_ttf, EditorData::RobotoRegular_ttfSize},
    {EditorData::RobotoMedium_ttf, EditorData::RobotoMedium_ttfSize},
    {EditorData::RobotoMediumItalic_ttf, EditorData::RobotoMediumItalic_ttfSize},
    {EditorData::RobotoThin_ttf, EditorData::RobotoThin_ttfSize},
    {EditorData::RobotoThinItalic_ttf, EditorData::RobotoThinItalic_ttfSize},
    {EditorData::RobotoRegular_ttf, EditorData::RobotoRegular_ttfSize},
    {EditorData::RobotoItalic_ttf, EditorData::RobotoItalic_ttfSize},
}};

const FontFamily titilliumWebFamily = {{
    {EditorData::TitilliumWebBlack_ttf, EditorData::TitilliumWebBlack_ttfSize},
    {EditorData::TitilliumWebBold_ttf, EditorData::TitilliumWebBold_ttfSize},
    {EditorData::TitilliumWebBoldItalic_ttf, EditorData::TitilliumWebBoldItalic_ttfSize},
    {EditorData::TitilliumWebItalic_ttf, EditorData::TitilliumWebItalic_ttfSize},
    {EditorData::TitilliumWebLight_ttf, EditorData::TitilliumWebLight_ttfSize},
    {EditorData::TitilliumWebLightItalic_ttf, EditorData::TitilliumWebLightItalic_ttfSize},
    {EditorData::TitilliumWebRegular_ttf, EditorData::TitilliumWebRegular_ttfSize},
    {EditorData::TitilliumWebSemiBold_ttf, EditorData::TitilliumWebSemiBold_ttfSize},
    {EditorData::TitilliumWebSemiBoldItalic_ttf, EditorData::TitilliumWebSemiBoldItalic_ttfSize},
    {EditorData::TitilliumWebExtraLight_ttf, EditorData::TitilliumWebExtraLight_ttfSize},
    {EditorData::TitilliumWebExtraLightItalic_ttf, EditorData::TitilliumWebExtraLightItalic_ttfSize},
    {EditorData::TitilliumWebRegular_ttf, EditorData::TitilliumWebRegular_ttfSize},
    {EditorData::TitilliumWebItalic_ttf, EditorData::TitilliumWebItalic_ttfSize},
}};

const FontFamily nexaFamily = {{
    {EditorData::UrbanistBlack_ttf, EditorData::UrbanistBlack_ttfSize},
    {EditorData::UrbanistBold_ttf, EditorData::UrbanistBold_ttfSize},
    {EditorData::UrbanistBoldItalic_ttf, EditorData::UrbanistBoldItalic_ttfSize},
    {EditorData::UrbanistMediumItalic_ttf, EditorData::UrbanistMediumItalic_ttfSize},
    {EditorData::UrbanistLight_ttf, EditorData::UrbanistLight_ttfSize},
    {EditorData::UrbanistLightItalic_ttf, EditorData::UrbanistLightItalic_ttfSize},
    {EditorData::UrbanistMedium_ttf, EditorData::UrbanistMedium_ttfSize},
    {EditorData::UrbanistExtraBold_ttf, EditorData::UrbanistExtraBold_ttfSize},
    {EditorData::UrbanistExtraBoldItalic_ttf, EditorData::UrbanistExtraBoldItalic_ttfSize},
    {EditorData::UrbanistThin_ttf, EditorData::UrbanistThin_ttfSize},
    {EditorData::UrbanistThinItalic_ttf, EditorData::UrbanistThinItalic_ttfSize},
    {EditorData::UrbanistRegular_ttf, EditorData::UrbanistRegular_ttfSize},
    {EditorData::UrbanistItalic_ttf, EditorData::UrbanistItalic_ttfSize},
}};

constexpr const char* fontStyleNames[FontStyle::count] = {
    "Black",    "Bold",           "BoldItalic", "Italic",     "Light", "LightItalic", "Regular",
    "SemiBold", "SemiBoldItalic", "Thin",       "ThinItalic", "Book",  "BookItalic"};

template <const FontFamily& family>
class FontsCache {
public:
    const juce::Font& getFont(int style) {
        const size_t slot =
            size_t(juce::isPositiveAndBelow(style, int(FontStyle::count)) ? style : FontStyle::Regular);
        if (!fonts[slot]) {
            const auto typeface =
                juce::Typeface::createSystemTypefaceFor(family[slot].data, family[slot].size);
            fonts[slot] = makeFont(typeface).withHeight(10.0f);
        }
        return *fonts[slot];
    }

private:
    std::array<std::optional<juce::Font>, FontStyle::count> fonts;
};

template <const FontFamily& family>
juce::Font fontOfFamily(int style, float height) {
    return SingletonDeletedAtShutdown<FontsCache<family>>::get().getFont(style).withHeight(height);
}

}  // namespace

int fontStyleFromName(const juce::String& name) {
    for (int style = 0; style < FontStyle::count; ++style)
        if (name == fontStyleNames[style]) return style;
    return FontStyle::Regular;
}

juce::Font robotoFont(int style, float height) {
    return fontOfFamily<robotoFamily>(style, height);
}

juce::Font titilliumWebFont(int style, float height) {
    return fontOfFamily<titilliumWebFamily>(style, height);
}

juce::Font nexaFont(int style, float height) {
    return fontOfFamily<nexaFamily>(style, height);
}

float exactTextWidth(const juce::Font& font, const juce::String& text) {
    juce::GlyphArrangement line;
    line.addLineOfText(font, text, 0.0f, 0.0f);
    return line.getBoundingBox(0, -1, true).getWidth();
}

int measureText(const juce::Font& font, const juce::String& text) {
    return int(std::ceil(exactTextWidth(font, text)));
}

juce::Font FontData::createFont() const {
    if (name == "Roboto") return robotoFont(style, height);
    if (name == "Nexa") return nexaFont(style, height);
    return titilliumWebFont(style, height);
}

}  // namespace Zel
