#pragma once

#include <optional>

#include "ui/touch/buttons/TouchDrawableButton.h"
#include "ui/touch/numbers/TouchNumericEditorBase.h"

namespace Zel {

// A number under its title, between a minus and a plus button. A vertical drag over twice its height spans
// the range.
template <class T>
class TouchNumericEditorSimpleOverlay : public TouchNumericEditorBase<T> {
public:
    TouchNumericEditorSimpleOverlay(T minimum, T maximum, const juce::String& title,
                                    NumericDisplayMode displayMode = NumericDisplayMode::Number);

    void handleCommand(int command) override;
    void paint(juce::Graphics&) override {}  // the labels and buttons are all there is to see
    void resized() override;

    Signal<> confirmSignal;  // on enter, and when the keyboard focus moves elsewhere
    Signal<> doubleTapped;   // on a long press too
    Signal<unsigned> digitTyped;
    TouchDrawableButton minusButton, plusButton;
    juce::Label headerLabel;

protected:
    // Returns where the drag has taken a number. The number counts only at the drag's first movement.
    double advanceDrag(const TouchDragInfo& info, double number);
    void restartDrag() { drag.reset(); }

    void onDoubleTap() override;
    void onLongPress() override { onDoubleTap(); }
    void dragBy(const TouchDragInfo& info) override;
    void endDrag() override;
    void focusLost(juce::Component::FocusChangeType cause) override;

private:
    struct Drag {
        double start;
        double pixelsUp = 0.0;
    };

    void buttonClicked(int direction);

    std::optional<Drag> drag;
};

extern template class TouchNumericEditorSimpleOverlay<int>;
extern template class TouchNumericEditorSimpleOverlay<float>;

}  // namespace Zel
