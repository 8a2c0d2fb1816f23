/*
 * Turns a slider's value into a film strip frame at each paint, and starts an unbounded drag with
 * each press that the enabled knob accepts.
 */
#include "ui/touch/filmstrips/FilmStripKnob.h"

#include "ui/touch/input/TouchControl.h"

namespace Zel {

FilmStripKnob::FilmStripKnob(int tag, SharedFilmStrip strip, ConstProperty<bool>* ownerActive)
    : TaggedSlider(tag), frame(std::move(strip), ownerActive) {
    setRange(0.0, 1.0, 0.01);
    setBounds(frame.getFrameBounds());
}

void FilmStripKnob::paint(juce::Graphics& g) {
    if (!isEnabled()) g.setOpacity(TouchControl::defaultDisabledAlpha);
    // An empty range has no proportions, as its length of 0 would be the divisor, so it shows the
    // first frame.
    frame.select(getRange().isEmpty() ? 0 : frame.indexAt(valueToProportionOfLength(getValue())));
    frame.paint(g, frame.getFrameBounds());
}

void FilmStripKnob::mouseDown(const juce::MouseEvent& event) {
    if (!isEnabled()) return;
    unboundedDrag.begin(event);
    TaggedSlider::mouseDown(event);
}

void FilmStripKnob::mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel) {
    if (auto* parent = getParentComponent()) parent->mouseWheelMove(event.getEventRelativeTo(parent), wheel);
}

void FilmStripKnobWithReset::mouseDown(const juce::MouseEvent& event) {
    if (isEnabled() && event.mods.isAltDown())
        changeByUser([this] { setValue(resetValue, juce::sendNotificationSync); });
    else
        FilmStripKnob::mouseDown(event);
}

}  // namespace Zel
