#pragma once

#include "plugin/signals/Property.h"
#include "ui/assets/FilmStripPainter.h"

namespace Zel {

using SharedFilmStrip = std::shared_ptr<FilmStripPainter::SharedInterface>;

// The frame of a film strip that a widget shows. It stays decoded while the widget's owner is active.
class FilmStripFrame final : public TypedSignalListener<void> {
public:
    // Either may be null. A null strip has no frames and no size, and draws nothing.
    FilmStripFrame(SharedFilmStrip strip, ConstProperty<bool>* ownerActive);

    int getNumFrames() const { return numFrames; }
    juce::Rectangle<int> getFrameBounds() const;

    // The frame that is nearest to a proportion from 0 to 1. Other proportions can give an index without a
    // frame.
    int indexAt(double proportion) const;
    void select(int index);

    void paint(juce::Graphics& g, juce::Rectangle<int> area) const;

private:
    bool hasFrame() const { return selected >= 0 && selected < numFrames; }
    void updateHeldImage();

    const SharedFilmStrip strip;
    const int numFrames;
    int selected = 0;
    bool active = false;
    std::shared_ptr<juce::Image> heldImage;
};

}  // namespace Zel
