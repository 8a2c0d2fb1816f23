#pragma once

#include "ui/touch/filmstrips/FilmStripFrame.h"
#include "ui/touch/filmstrips/TaggedSlider.h"
#include "ui/touch/input/UnboundedDrag.h"

namespace Zel {

// A knob that is dragged vertically and drawn from a film strip. The frames aren't scaled, and the knob
// starts with their size.
class FilmStripKnob : public TaggedSlider {
public:
    FilmStripKnob(int tag, SharedFilmStrip strip, ConstProperty<bool>* ownerActive);

    void paint(juce::Graphics& g) override;
    void mouseDown(const juce::MouseEvent& event) override;
    // The wheel scrolls the page instead of turning the knob.
    void mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel) override;

private:
    FilmStripFrame frame;
    UnboundedDrag unboundedDrag;
};

// A film-strip knob that an Alt-click resets.
class FilmStripKnobWithReset final : public FilmStripKnob {
public:
    using FilmStripKnob::FilmStripKnob;

    void setResetValue(double value) { resetValue = value; }
    void mouseDown(const juce::MouseEvent& event) override;

private:
    double resetValue = 0.0;
};

}  // namespace Zel
