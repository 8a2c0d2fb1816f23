/*
 * Strokes a textual path into an image of double resolution and paints that image at half size.
 * refresh() picks the text and drops the image when the text is new, and a resize drops it too.
 * The next paint() then renders it again, so repaints in between reuse the finished image.
 */
#include "ui/touch/connectables/displays/ConnectablePath.h"

#include "ui/touch/connectables/displays/Geometry.h"

namespace Zel {

namespace {

// The renderer works with ints, which NaN and huge coordinates would overflow.
bool isDrawable(const juce::Path& path) {
    // The comparison is negated so that NaN, which fails every comparison, is rejected as well.
    for (juce::Path::Iterator step(path); step.next();)
        for (const float coordinate : {step.x1, step.y1, step.x2, step.y2, step.x3, step.y3})
            if (!(std::abs(coordinate) < 1e6f)) return false;
    return true;
}

}  // namespace

ConnectablePath::ConnectablePath(const BoundsData& bounds, const Data& data, PageAssets&,
                                 const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds),
      accessor(handles.getElement(data.handleName), this),
      fixedPathText(data.drawPath ? std::optional(data.path) : std::nullopt),
      colour(data.colour.withAlpha(float(clampToUnit(data.opacity)))) {
    setInterceptsMouseClicks(false, false);
    refresh();
}

void ConnectablePath::refresh() {
    if (!accessor.isValid()) return;
    const juce::String text = fixedPathText ? *fixedPathText : accessor.getText();
    // The same text again keeps the rendered image and causes no repaint.
    if (std::exchange(pathText, text) == text) return;
    image = {};
    repaint();
}

void ConnectablePath::render(juce::Rectangle<int> imageBounds) {
    // The image is set before the path is checked, so an undrawable path leaves a clear image and
    // is not parsed again at each paint.
    image = juce::Image(juce::Image::ARGB, imageBounds.getWidth(), imageBounds.getHeight(), true);
    juce::Path path;
    path.restoreFromString(pathText);
    if (!isDrawable(path)) return;
    juce::Graphics g(image);
    g.setColour(colour);
    g.strokePath(path, juce::PathStrokeType(1.0f));
}

void ConnectablePath::paint(juce::Graphics& g) {
    const juce::Rectangle<int> imageBounds = imageBoundsFor(drawingArea(*this, getBoundsData()) * 2.0f);
    if (imageBounds.isEmpty() || pathText.isEmpty()) return;
    if (image.isNull()) render(imageBounds);
    // Halving rounds down, and the source size is taken from the halves to keep the scale at
    // exactly two: an image 101 wide is drawn 50 wide from its first 100 columns.
    const int width = image.getWidth() / 2, height = image.getHeight() / 2;
    g.drawImage(image, 0, 0, width, height, 0, 0, 2 * width, 2 * height);
}

}  // namespace Zel
