/*
 * Turns a palette index into a colour. An entry is either a fixed ARGB value or a brightness, and
 * paletteColour() sends the second kind through tintedGrey(), which mixes in the shared hue and
 * saturation. Those two values live in file-level variables that setPaletteTint() overwrites, so
 * the same index can give another colour after a call to it. Colours handed out earlier are plain
 * values and don't follow the change.
 */
#include "editor/style/Palette.h"

namespace Zel {
namespace {

// A fixed ARGB colour, or a tinted grey when it has a brightness.
struct PaletteEntry {
    // Not explicit, so that a bare hex number in the table converts to an entry with brightness 0,
    // the mark of a fixed colour.
    constexpr PaletteEntry(uint32_t colour, float grey = 0.0f) : argb(colour), brightness(grey) {}

    uint32_t argb;
    float brightness;
};

// The ARGB value of 0 is a filler that paletteColour() doesn't read as long as the brightness is
// above 0.
constexpr PaletteEntry tint(float brightness) {
    return {0, brightness};
}

// clang-format off
constexpr PaletteEntry paletteEntries[] = {
    0xff151819,  tint(0.95f), 0xff3c4044,  0xffffffff,  tint(0.95f),  // 0
    tint(0.5f),  tint(0.3f),  tint(0.6f),  0xff2e3034,  tint(0.12f),  // 5
    0xffeeeeee,  tint(0.35f), tint(0.98f), tint(0.6f),  tint(0.5f),   // 10
    tint(0.2f),  0xff525257,  tint(0.9f),  tint(0.5f),  tint(0.95f),  // 15
    0xfff0f0f0,  0xffff9600,  0x26ff9600,  0x0cff9600,  0xffffffff,   // 20
    0xff6a6e6a,  0xff00323b,  0xff1e5461,  0xff0a404d,  0xff81d4f7,   // 25
    0xff37b34a,  0xffcc1f3d,  0xff000000,  0xffeae9d7,  0xff1e5461,   // 30
    0xffa2a2a2,  0xffe8e8e3,  0xff000000,  0xff333333,  0xff555555,   // 35
    0xffb0e0e6,  0x80b0e0e6,  tint(0.75f), tint(0.25f), 0xff202830,   // 40
    tint(0.95f), 0xff3b3d41,  0xffc2c2c2,  0xffd48900,  0xff1e2023,   // 45
    0xff436d7e,  0xff7e4343,  0xff436d7e,  0xff437e4e,  0xff303e48,   // 50
    0xff4c5861,  tint(0.25f), tint(0.26f), 0xffa7d6ff,  0xff222327,   // 55
    0xff222327,  0xff222327,  0xff3c3d41,  0xffbabcbe,  0xffffffff,   // 60
    0xffffffff,  0xff5a5b5f,  0xffc8c8c8,  0xff3b3c40,  0xff000000,   // 65
    0xff1e2023,  0xff212327,  0xff2d2f33,  0xff96999b,  0xff2b2a2c,   // 70
    0xff2d2f33,  0xffbabcbe,  0xff212327,  0xffc7ced1,  0xff3b3c40,   // 75
    0xff0d1f26,  0xff2cb1cb,  0xff63c089,  0xff9ac84b,  0xffc93d3e,   // 80
    0xffd3cab9,  0xff5c6163,  0xff838689,  0xffffffff,  0xff5c6163,   // 85
    0xffd8d8d8,  0xffd3cab9,  0xffffffff,  0xff414347,  0xff6f7174,   // 90
    0xff495157,  0xff838689,  0xffbfbfc0,  0xff1e2023,  0xff2e3034,   // 95
    0xff79c8e9,  0xff1b677f,  0xff092e3c,  0xff871424,  0xff1e2023,   // 100
    0xff3b3c40,  0xff999999,  0xff5a5e60,  0xff3b3c40,  0xffcc1f3d,   // 105
    0xff821725,  0xff0d77b7,  0xff3a3c3d,  0xfff0e4e6,  0xffd3cab9,   // 110
    0xff34b476,  0xffffa500,  0xff1a1c1f,  0xff2c2e2e,  0xff000000,   // 115
    0xa6015561,  0xff81d4f7,  0xff81d4f7,  0x7f46484c,  0xffa7a9ac,   // 120
    0xffa7a9ac,  0xa60a3b44,  0xff2b6572,  0xff000000,  0x7f2d2f33,   // 125
    0xff515151,  0xff000000,  0xa63e4045,  0xffd31245,  0xffd31245,   // 130
    0xff000000,  0xffffffff,  0xffb1b3b6,  0xffc7ced1,  0xff656564,   // 135
    0xff10a4a0,  0xff36a2c5,  0x597cd1f4,  0x59656564,  0xff24aae1,   // 140
    0xff959594,  0xffc7ced1,  0xff3b3c40,  0xff495157,  0xff4f5051,   // 145
    0xff1a1c1f,  0xff212327,  0xff2a2d31,  0xff323437,  0xff1a1c1f,   // 150
    0xffc7ced1,  0xff686c6e,  0xff1a1c1f,  0xff1f2124,  0xffc86b20,   // 155
    0xff2e3034,  0xff3b3d41,  0xff4a5158,  0xffc7ced1,  0xff838689,   // 160
    0xff1e2023,  0xff000000,  0xff212327,  0xfff7e260,  0xff47b473,   // 165
    0xffce1f3e,  0xff351211,  0xff212327,  0xff222327,  0xff3c3d41,   // 170
    0xffeeeeee,  0xff959699,  0xffffffff,  0xffffffff,  0xff2f2f32,   // 175
    0xffffffff,                                                       // 180
};
// clang-format on

float tintHue = 0.0f;
// While this is 0, the saturation in tintedGrey() comes out as 0 too, so the hue has no effect and
// the greys are neutral.
float tintSaturationFactor = 0.0f;

}  // namespace

juce::Colour paletteColour(int index) {
    // Keeps a negative or too large index from reading outside the table.
    if (!juce::isPositiveAndBelow(index, std::size(paletteEntries))) return juce::Colours::transparentBlack;
    const PaletteEntry& entry = paletteEntries[index];
    // The brightness decides the kind of entry. Index 5 holds tint(0.5f) and becomes a tinted
    // grey; index 3 has brightness 0 and gives 0xffffffff unchanged. A tint of 0 would therefore
    // be taken for the fixed colour 0, which is fully transparent, so black has to be written as
    // 0xff000000.
    return entry.brightness > 0.0f ? tintedGrey(entry.brightness, 1.0f) : juce::Colour(entry.argb);
}

juce::Colour tintedGrey(float brightness, float alpha) {
    // With a factor of 0.2, brightness 0.5 gets a saturation of 0.5 * 0.2 = 0.1, and brightness
    // 0.95 gets 0.05 * 0.2 = 0.01. White stays untinted whatever the factor.
    return juce::Colour::fromHSV(tintHue, (1.0f - brightness) * tintSaturationFactor, brightness, alpha);
}

// Affects later lookups; a component that has stored a colour must fetch it again.
void setPaletteTint(float hue, float saturationFactor) {
    tintHue = hue;
    tintSaturationFactor = saturationFactor;
}

}  // namespace Zel
