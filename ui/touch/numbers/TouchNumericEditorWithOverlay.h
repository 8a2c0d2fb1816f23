#pragma once

#include "ui/touch/input/OverlaySupport.h"
#include "ui/touch/numbers/TouchNumericEditorAdvancedOverlay.h"
#include "ui/touch/overlays/TouchOverlayTitlebar.h"

namespace Zel {

// A small field with a name and a number. A double tap, a long press or a typed digit opens a full-screen
// editor with a keypad, and DO IT or a press on its title bar closes that again. T is int.
template <class T>
class TouchNumericEditorWithOverlay final : public TouchNumericEditorBase<T> {
public:
    // The support must outlive the field.
    TouchNumericEditorWithOverlay(OverlaySupport& support, T minimum, T maximum, const juce::String& title,
                                  NumericEditorLayout style = NumericEditorLayout::NameAbove,
                                  NumericSnapMode snapMode = NumericSnapMode::Free,
                                  NumericDisplayMode displayMode = NumericDisplayMode::Number);
    ~TouchNumericEditorWithOverlay() override;

    // False where the support ignores the request to show it.
    bool isOverlayOpen() const { return isOverlayWanted && overlay->host.isShowing(); }

    // These apply to the overlay too.
    void setCoarseStep(T step) override;
    void setFineStep(T step) override;
    void rangeChanged() override;

    void handleCommand(int command) override;

    bool overlayAvailable = true;

private:
    // The full-screen editor.
    struct Overlay final : juce::MouseListener {
        explicit Overlay(TouchNumericEditorWithOverlay& field);
        void mouseDown(const juce::MouseEvent&) override { field.closeOverlay(); }  // on the title bar

        TouchNumericEditorWithOverlay& field;
        juce::Component mouseEater;  // keeps clicks around the buttons from reaching the page
        TouchTarget minusTarget, editorTarget, plusTarget;
        TouchNumericEditorAdvancedOverlay<T> editor;
        TouchOverlayTitlebar titlebar;
        juce::Component host;  // of all the above; this is what the support shows
    };

    void openOverlay();
    void closeOverlay();
    void closeUnlessFocused();

    void onDoubleTap() override { openOverlay(); }
    void onLongPress() override { openOverlay(); }

    OverlaySupport& support;
    std::unique_ptr<Overlay> overlay;  // made when it first opens: an envelope's editor has 22 fields
    bool isOverlayWanted = false;
};

extern template class TouchNumericEditorWithOverlay<int>;

}  // namespace Zel
