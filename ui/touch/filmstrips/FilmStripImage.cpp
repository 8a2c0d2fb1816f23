/*
 * Joins a frame property to a FilmStripFrame and paints that frame over a background colour.
 */
#include "ui/touch/filmstrips/FilmStripImage.h"

namespace Zel {

FilmStripImage::FilmStripImage(SharedFilmStrip strip, juce::Colour background,
                               ConstProperty<bool>* ownerActive, Repaint repaintRule)
    : frame(0, [this](unsigned index) { return std::min(index, unsigned(getNumFrames())); }),
      shown(std::move(strip), ownerActive),
      background(background) {
    setBounds(shown.getFrameBounds());
    frame.connect(this, [this, repaintRule](unsigned index) {
        // The selection changes under either repaint rule; with LeftToOwner it appears at the next
        // paint that something else causes.
        shown.select(int(index));
        if (repaintRule == Repaint::OnFrameChange) repaint();
    });
}

void FilmStripImage::paint(juce::Graphics& g) {
    g.fillAll(background);
    shown.paint(g, getLocalBounds());
}

}  // namespace Zel
