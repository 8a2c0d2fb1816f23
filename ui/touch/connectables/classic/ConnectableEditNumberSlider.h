#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/connectables/ElementWriter.h"
#include "ui/touch/connectables/TypedNumbers.h"
#include "ui/touch/numbers/EditNumberSlider.h"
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
    class SliderComponent final : public EditNumberSlider,
                                  private EditNumberSliderListener,
                                  private ElementChangeListener {
    public:
        SliderComponent(const ConnectableEditNumberSliderData& data, ElementPointer element);
        ~SliderComponent() override;

    private:
        void handleChange(ElementChange, const ElementPointer&) override { refresh(); }
        void refresh();
        void editNumberSliderChanged(EditNumberSlider*) override { writer.setValue(getValue()); }

        void updateText() override;
        float getResetValue() const override { return float(accessor.getDefaultValue()); }
        void mouseDown(const juce::MouseEvent& event) override;
        void mouseUp(const juce::MouseEvent& event) override;

        void editorShown(juce::TextEditor* editor) override;
        void editorAboutToBeHidden(juce::TextEditor*) override { updateText(); }
        void textEditorReturnKeyPressed(juce::TextEditor& editor) override;

        const DataModelElementAccessor accessor;
        std::optional<NumericDisplayDataInputFilter> inputFilter;  // of the latest text editor
        ElementWriter writer;
    };

    SliderComponent slider;
};

}  // namespace Zel
