/*
 * Selects, measures and paints one frame of a shared strip. A new selection and a change of the
 * owner's activity both lead to updateHeldImage, so the held image matches the two.
 */
#include "ui/touch/filmstrips/FilmStripFrame.h"

namespace Zel {

FilmStripFrame::FilmStripFrame(SharedFilmStrip filmStrip, ConstProperty<bool>* ownerActive)
    : strip(std::move(filmStrip)), numFrames(strip ? std::max(0, strip->getNumFrames()) : 0) {
    if (!ownerActive) return;
    ownerActive->connectAndCall(this, [this](bool isActive) {
        active = isActive;
        updateHeldImage();
    });
}

juce::Rectangle<int> FilmStripFrame::getFrameBounds() const {
    if (!strip) return {};
    return {std::max(0, strip->getFrameWidth()), std::max(0, strip->getFrameHeight())};
}

int FilmStripFrame::indexAt(double proportion) const {
    // Halves round away from zero: with 5 frames, 0.625 gives 2.5 and so index 3. Without frames
    // the result may be -1 or 0, and hasFrame rejects both.
    return int(std::lround(float(proportion) * float(numFrames - 1)));
}

void FilmStripFrame::select(int index) {
    if (std::exchange(selected, index) != index) updateHeldImage();
}

void FilmStripFrame::paint(juce::Graphics& g, juce::Rectangle<int> area) const {
    if (hasFrame()) strip->paintFrame(g, area, unsigned(selected));
}

void FilmStripFrame::updateHeldImage() {
    heldImage = active && hasFrame() ? strip->getFrameImage(unsigned(selected)) : nullptr;
}

}  // namespace Zel
