#include "editor/style/FittedText.h"

#include "editor/style/Fonts.h"

namespace Zel {

juce::String shortenInTheMiddle(const juce::String& text, const juce::Font& font, int width) {
    const int room = width - measureText(font, ".");
    const int length = text.length();

    int headLength = 0;
    while (headLength < length && measureText(font, text.substring(0, headLength + 1)) <= room / 2)
        ++headLength;
    const juce::String head = text.substring(0, headLength);

    const int tailRoom = room - measureText(font, head);
    int tailStart = length;
    while (tailStart > headLength && measureText(font, text.substring(tailStart - 1)) <= tailRoom)
        --tailStart;
    return head + "." + text.substring(tailStart);
}

void drawFittedLabelText(juce::Graphics& g, const juce::String& text, juce::Rectangle<int> area,
                         juce::Justification justification) {
    constexpr int minimumWidthToShorten = 33;
    const juce::Font font = g.getCurrentFont();
    const bool isLeftAligned =
        justification == juce::Justification::left || justification == juce::Justification::centredLeft;

    if (isLeftAligned && area.getWidth() >= minimumWidthToShorten &&
        measureText(font, text) > area.getWidth()) {
        g.drawText(shortenInTheMiddle(text, font, area.getWidth()), area, justification, false);
    } else {
        const int lines = std::max(1, int(float(area.getHeight()) / font.getHeight()));
        g.drawFittedText(text, area, justification, lines, 1.0f);
    }
}

}  // namespace Zel
