#pragma once

#include "ui/touch/buttons/TouchDrawable.h"
#include "ui/touch/buttons/TouchEnvelopeHandleImageComponent.h"
#include "ui/touch/envelope/TouchDraggableHandles.h"

namespace Zel {

// The two looks of a handle.
class HandleImage final : public TouchDrawable {
public:
    using Normal = TouchEnvelopeHandleImageComponent;
    using Pressed = TouchEnvelopeHandleHighlightImageComponent;

    HandleImage(const juce::String& label, float fontHeight)
        : TouchDrawable(std::make_unique<Normal>(label, fontHeight),
                        std::make_unique<Pressed>(label, fontHeight)) {
        setInterceptsMouseClicks(false, false);
    }

    Normal& getNormal() const { return static_cast<Normal&>(*normal); }
    Pressed& getPressed() const { return static_cast<Pressed&>(*pressed); }
    void setHandleSize(int size) const { getNormal().handleSize = getPressed().handleSize = float(size); }
};

// A labelled handle that stays inside its drag area. While pressed, it shows an arrow for each direction in
// which it can still move. Base is TouchDraggableHandle or TouchDraggableXYHandle.
template <class Base>
class TouchEnvelopeHandle final : public Base {
public:
    // The further arguments are those of Base. An interval of 0 gives continuous values.
    template <class... Arguments>
    TouchEnvelopeHandle(const juce::String& label, float fontHeight, float interval, Arguments... arguments)
        : Base(arguments...), image(label, fontHeight) {
        this->addAndMakeVisible(image);
        this->addMouseListener(&image, false);
        this->setWantsKeyboardFocus(false);
        this->setInterval(this->getMaximum() * interval);
    }
    ~TouchEnvelopeHandle() override { this->removeMouseListener(&image); }

    // Moves the handle to its value in the new area.
    void setDragArea(const juce::Rectangle<int>& area) override {
        Base::setDragArea(area);
        this->setDragLimits(this->getAreaLimits());
        valueChanged();
    }

    void valueChanged() override {
        if (this->getDragArea() != juce::Rectangle<int>()) Base::valueChanged();
        const auto limits = this->getAreaLimits();
        HandleImage::Pressed& look = image.getPressed();
        look.showLeftMarker = this->getX() != limits.minX;
        look.showRightMarker = this->getX() != limits.maxX;
        look.showUpperMarker = this->getY() != limits.minY;
        look.showLowerMarker = this->getY() != limits.maxY;
    }

    void resized() override { image.setBounds(this->getLocalBounds()); }

    ConstProperty<bool, TouchEnvelopeHandle> touched;  // from the press to the release
    HandleImage image;

private:
    void touchPressed(const juce::MouseEvent& event) override {
        touched.set(true);
        Base::touchPressed(event);
    }
    void touchReleased(const juce::MouseEvent& event) override {
        touched.set(false);
        Base::touchReleased(event);
    }
};

}  // namespace Zel
