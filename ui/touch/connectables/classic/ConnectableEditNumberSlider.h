#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/connectables/ElementWriter.h"
#include "ui/touch/connectables/TypedNumbers.h"
#include "ui/touch/input/UnboundedDrag.h"
#include "ui/touch/records/classic/ConnectableEditNumberSliderData.h"

namespace Zel {

// An element's value as text. A drag moves it by one step for each pixel, it can be typed after a double
// click, and an Alt-click resets it.
class ConnectableEditNumberSlider final : public ConnectableComponent {
public:
    using Data = ConnectableEditNumberSliderData;

    ConnectableEditNumberSlider(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                const ResolvedHandles& handles);

    void resized() override { slider.setBounds(getLocalBounds()); }

private:
    class SliderComponent final : public juce::Label, private ElementChangeListener {
    public:
        SliderComponent(const Data& data, ElementPointer element);
        ~SliderComponent() override;

    private:
        void handleChange(ElementChange, const ElementPointer&) override { refresh(); }
        void refresh();

        void paint(juce::Graphics& g) override;
        void enablementChanged() override;
        void mouseDown(const juce::MouseEvent& event) override;
        void mouseDrag(const juce::MouseEvent& event) override;
        void mouseUp(const juce::MouseEvent& event) override;

        void editorShown(juce::TextEditor* editor) override;
        void editorAboutToBeHidden(juce::TextEditor*) override { refresh(); }
        void textEditorReturnKeyPressed(juce::TextEditor& editor) override;

        const DataModelElementAccessor accessor;
        std::optional<NumericDisplayDataInputFilter> inputFilter;  // of the latest text editor
        double dragStartValue = 0.0;
        UnboundedDrag unboundedDrag;
        ElementWriter writer;
    };

    SliderComponent slider;
};

}  // namespace Zel
