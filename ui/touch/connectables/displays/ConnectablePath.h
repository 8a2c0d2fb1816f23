#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/records/classic/ConnectablePathData.h"

namespace Zel {

// Strokes a path that its element's text or its record describes. The coordinates count half pixels. While
// the element is invalid, the last path stays.
class ConnectablePath final : public ConnectableComponent, private ElementChangeListener {
public:
    using Data = ConnectablePathData;

    ConnectablePath(const BoundsData& bounds, const Data& data, PageAssets& assets,
                    const ResolvedHandles& handles);

    void paint(juce::Graphics& g) override;
    void resized() override { image = {}; }

private:
    void handleChange(ElementChange, const ElementPointer&) override { refresh(); }
    void refresh();
    void render(juce::Rectangle<int> imageBounds);

    const DataModelElementAccessor accessor;
    const std::optional<juce::String> fixedPathText;
    const juce::Colour colour;
    juce::String pathText;
    juce::Image image;  // twice the control's size; null until the next paint after a change
};

}  // namespace Zel
