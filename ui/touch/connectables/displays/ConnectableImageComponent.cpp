/*
 * Shows either a still picture on a coloured panel or a film strip that follows an element. The
 * constructor picks one of the two as the single child, and both get a pointer to the control's
 * own active property. For a strip, an element change sets the frame, and the frame's repaint rule
 * decides who redraws it.
 */
#include "ui/touch/connectables/displays/ConnectableImageComponent.h"

#include "ui/assets/PageAssets.h"

namespace Zel {

namespace {

class PictureOnPanel final : public juce::Component {
public:
    PictureOnPanel(SharedFilmStrip strip, juce::Colour colour, ConstProperty<bool>* ownerActive)
        : picture(std::move(strip), ownerActive), colour(colour) {
        setInterceptsMouseClicks(false, false);
    }

    void paint(juce::Graphics& g) override {
        if (!colour.isTransparent()) {
            g.setColour(colour);
            g.fillRoundedRectangle(getLocalBounds().toFloat(), 5.0f);
            // JUCE draws images with the opacity of the current colour, so a half-transparent
            // panel would otherwise fade the picture too.
            g.setOpacity(1.0f);
        }
        picture.paint(g, picture.getFrameBounds());
    }

private:
    FilmStripFrame picture;
    const juce::Colour colour;
};

}  // namespace

// The base class comes first because the accessor needs the number of frames. The starting frame
// is set by hand, as the listener hears only of later changes.
ConnectableFilmStripImage::ConnectableFilmStripImage(ElementPointer element, SharedFilmStrip strip,
                                                     juce::Colour background,
                                                     ConstProperty<bool>* ownerActive, Repaint repaintRule)
    : FilmStripImage(std::move(strip), background, ownerActive, repaintRule),
      accessor(uint64_t(getNumFrames()), std::move(element), this) {
    frame.set(accessor.getIndex());
}

ConnectableImageComponent::ConnectableImageComponent(const BoundsData& bounds, const Data& data,
                                                     PageAssets& assets, const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds) {
    const SharedFilmStrip strip = assets.findPainter(data.image);
    if (data.imageType == Data::ImageType::FilmStrip) {
        using enum FilmStripImage::Repaint;
        auto frames = std::make_unique<ConnectableFilmStripImage>(
            handles.getElement(data.handleName), strip, data.colour, &active,
            data.animated ? LeftToOwner : OnFrameChange);
        // An animated strip leaves repainting to its owner, so without this connection a new frame
        // would not be redrawn.
        if (data.animated) frames->frame.connect(this, [this] { repaintArea(getLocalBounds()); });
        image = std::move(frames);
    } else {
        image = std::make_unique<PictureOnPanel>(strip, data.colour, &active);
    }
    addAndMakeVisible(*image);
}

}  // namespace Zel
