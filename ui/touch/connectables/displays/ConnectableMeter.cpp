/*
 * Turns three element values into rectangles and uses them to uncover pictures of a meter. A
 * resize or a change of any of the elements runs updateAreas(), which takes each value through
 * levelOf() to a bar or a marker. moveArea() stores the result and asks for a repaint where it
 * moved, and paint() merely draws from the stored areas.
 */
#include "ui/touch/connectables/displays/ConnectableMeter.h"

#include "ui/assets/PageAssets.h"
#include "ui/touch/connectables/displays/Geometry.h"

namespace Zel {

namespace {

// The pixels that a bar covers when it grows from the middle of a length, towards its end for a level above
// 0.5.
juce::Range<int> spanFromMiddle(int length, double level) {
    // For an odd length both directions share the middle pixel: with 5, half is 2 and rest is 3,
    // so one bar starts at 2 and the other ends at 3. A level of 0.75 in a length of 100 gives 50
    // to 75, and exactly 0.5 gives nothing.
    const int half = length / 2, rest = length - half;
    if (level > 0.5) return {half, length - std::min(rest, int(2 * rest * (1.0 - level)))};
    if (level < 0.5) return {std::min(rest, int(2 * rest * level)), rest};
    return {};
}

void drawUncovered(juce::Graphics& g, const juce::Image& image, juce::Rectangle<int> area) {
    // The clip is restored on return, or the next picture would be cut to this one's area as well.
    const juce::Graphics::ScopedSaveState saved(g);
    if (image.isValid() && g.reduceClipRegion(area)) g.drawImageAt(image, 0, 0);
}

}  // namespace

ConnectableMeter::ConnectableMeter(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                   const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds),
      direction(data.direction),
      invert(data.invert),
      inactiveImage(assets.findImage(data.inactiveImage)),
      peakImage(assets.findImage(data.peakImage)),
      rmsImage(assets.findImage(data.rmsImage)),
      peakHoldSize(int(limitCoordinate(data.peakHoldSize))),
      peakHoldColour(data.peakHoldColour),
      peak(handles.getElement(data.peakHandle), this),
      rms(handles.getElement(data.rmsHandle), this),
      peakHold(handles.getElement(data.peakHoldHandle), this) {}

void ConnectableMeter::paint(juce::Graphics& g) {
    g.drawImageAt(inactiveImage, 0, 0);
    drawUncovered(g, peakImage, peakArea);
    // The RMS picture goes on top of the peak picture, and the marker over both.
    drawUncovered(g, rmsImage, rmsArea);
    g.setColour(peakHoldColour);
    g.fillRect(peakHoldArea);
}

void ConnectableMeter::updateAreas() {
    moveArea(peakArea, barAt(levelOf(peak)));
    moveArea(rmsArea, barAt(levelOf(rms)));
    moveArea(peakHoldArea, markerAt(levelOf(peakHold)));
}

void ConnectableMeter::moveArea(Area& area, Area newArea) {
    if (newArea == area) return;
    // The old and the new area are both redrawn, so that a falling bar is also wiped. This must
    // happen before the old area is overwritten.
    repaintArea(area.getUnion(newArea).expanded(1));
    area = newArea;
}

// With a display range of -60 to 0, a value of -15 gives 0.75, or 0.25 when inverted. An empty
// range counts as level 0 before inversion, which avoids a division by zero.
double ConnectableMeter::levelOf(const DataModelElementAccessor& accessor) const {
    const ValueRange range = accessor.getDisplayRange();  // empty for an invalid element
    const double level =
        range.span() == 0.0 ? 0.0 : clampToUnit((accessor.getValue() - range.start) / range.span());
    return invert ? 1.0 - level : level;
}

auto ConnectableMeter::barAt(double level) const -> Area {
    using enum Data::Direction;
    const Area all = getLocalBounds();
    // The unlit part is rounded down and trimmed away: at level 0.75 and height 200, Up loses the
    // top 50 rows.
    const auto darkPartOf = [level](int length) { return int((1.0 - level) * length); };
    switch (direction) {
        case Up:
            return all.withTrimmedTop(darkPartOf(getHeight()));
        case Down:
            return all.withTrimmedBottom(darkPartOf(getHeight()));
        case Left:
            return all.withTrimmedLeft(darkPartOf(getWidth()));
        case Right:
            return all.withTrimmedRight(darkPartOf(getWidth()));
        case UpDown: {
            // Rows count from the top, so the level is flipped. Level 0.75 in 100 rows becomes
            // 0.25 and covers rows 25 to 50, above the middle.
            const juce::Range<int> rows = spanFromMiddle(getHeight(), 1.0 - level);
            return {0, rows.getStart(), getWidth(), rows.getLength()};
        }
        case LeftRight: {
            const juce::Range<int> columns = spanFromMiddle(getWidth(), level);
            return {columns.getStart(), 0, columns.getLength(), getHeight()};
        }
    }
    return {};
}

// The marker is centred on the edge of a bar of the same level. For Up, level 0.75, height 200 and
// size 4 it starts at row 48, around the edge at 50. The two directions that grow from the middle
// have no marker.
auto ConnectableMeter::markerAt(double level) const -> Area {
    using enum Data::Direction;
    const double position = direction == Up || direction == Left ? 1.0 - level : level;
    const auto startIn = [&](int length) { return int(position * length) - peakHoldSize / 2; };
    if (direction == Up || direction == Down) return {0, startIn(getHeight()), getWidth(), peakHoldSize};
    if (direction == Left || direction == Right) return {startIn(getWidth()), 0, peakHoldSize, getHeight()};
    return {};
}

}  // namespace Zel
