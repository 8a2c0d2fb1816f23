#pragma once

#include "ui/binding/core/DataModelElementIndexAccessor.h"
#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/filmstrips/FilmStripImage.h"
#include "ui/touch/records/classic/ConnectableImageComponentData.h"

namespace Zel {

// A film strip whose frames are spread evenly over an element's range. Without a valid element it shows frame
// 0.
class ConnectableFilmStripImage final : public FilmStripImage, private ElementChangeListener {
public:
    ConnectableFilmStripImage(ElementPointer element, SharedFilmStrip strip, juce::Colour background,
                              ConstProperty<bool>* ownerActive, Repaint repaintRule);

private:
    void handleChange(ElementChange, const ElementPointer&) override { frame.set(accessor.getIndex()); }

    const DataModelElementAlternativeIndexAccessor accessor;
};

// A picture on a rounded panel, or such a film strip.
class ConnectableImageComponent final : public ConnectableComponent, public TypedSignalListener<void> {
public:
    using Data = ConnectableImageComponentData;

    ConnectableImageComponent(const BoundsData& bounds, const Data& data, PageAssets& assets,
                              const ResolvedHandles& handles);

    void resized() override { image->setBounds(getLocalBounds()); }

private:
    std::unique_ptr<juce::Component> image;
};

}  // namespace Zel
