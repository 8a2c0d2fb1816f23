#include "ui/touch/connectables/displays/PlotterHistory.h"

#include "ui/touch/connectables/displays/Geometry.h"

namespace Zel {

PlotterHistory::PlotterHistory(const ConnectablePlotterData& data)
    : direction(data.historyDirection),
      firstColour(data.historyColour1),
      lastColour(data.historyColour2),
      seconds(data.drawHistory ? data.historyTime : 0.0f),
      updatesPerStrip(std::max(1, data.historySkipFrames)) {}

bool PlotterHistory::advance(std::span<const float> values, juce::Rectangle<int> controlBounds,
                             juce::Rectangle<int> imageBounds) {
    if (!(seconds > 0.0f) || imageBounds.isEmpty()) return false;
    // Page files rely on the speed following the length across the movement.
    const int length = scrollsVertically() ? controlBounds.getWidth() : controlBounds.getHeight();
    pendingPixels = std::min(pendingPixels + 0.02f * float(length) / seconds, float(maxImageSide));
    if (pendingPixels < 1.0f || ++pendingUpdates < updatesPerStrip) return false;
    const auto pixels = int(pendingPixels);
    pendingPixels -= float(pixels);
    pendingUpdates = 0;

    if (image.getBounds() != imageBounds)
        image = juce::Image(juce::Image::ARGB, imageBounds.getWidth(), imageBounds.getHeight(), true);
    const juce::Rectangle<int> strip = scroll(pixels);
    image.clear(strip);
    juce::Graphics g(image);
    g.setGradientFill(makeGradient(values));
    g.fillRect(strip);
    return true;
}

juce::Rectangle<int> PlotterHistory::scroll(int pixels) {
    juce::Rectangle<int> kept = image.getBounds();
    const juce::Rectangle<int> strip = direction == Direction::Up     ? kept.removeFromBottom(pixels)
                                       : direction == Direction::Down ? kept.removeFromTop(pixels)
                                       : direction == Direction::Left ? kept.removeFromRight(pixels)
                                                                      : kept.removeFromLeft(pixels);
    const int fromX = direction == Direction::Left ? pixels : 0,
              fromY = direction == Direction::Up ? pixels : 0;
    if (!kept.isEmpty())
        image.moveImageSection(kept.getX(), kept.getY(), fromX, fromY, kept.getWidth(), kept.getHeight());
    return strip;
}

juce::ColourGradient PlotterHistory::makeGradient(std::span<const float> values) const {
    juce::ColourGradient gradient;
    gradient.isRadial = false;
    gradient.point1 = {};
    gradient.point2 =
        (scrollsVertically() ? image.getBounds().getTopRight() : image.getBounds().getBottomLeft()).toFloat();
    if (direction == Direction::Down || direction == Direction::Right)
        std::swap(gradient.point1, gradient.point2);

    juce::Colour colour;
    for (size_t i = 0; i < values.size(); ++i) {
        const double proportion = double(i) / double(values.size());
        colour = firstColour.interpolatedWith(lastColour, float(proportion))
                     .withAlpha(float(clampToUnit(values[i])));
        gradient.addColour(proportion, colour);
    }
    gradient.addColour(1.0, colour);  // a gradient needs two colours, even for one value
    return gradient;
}

}  // namespace Zel
