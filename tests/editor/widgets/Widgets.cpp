/*
 * Drives the combo box and slider classes without a window, by calling their mouse handlers with
 * made-up events or drawing them into an image. The fixture keeps JUCE running for as long as a
 * test's widgets exist, and builds the events.
 */
#include <gtest/gtest.h>

#include "editor/style/Fonts.h"
#include "editor/style/Palette.h"
#include "editor/widgets/ExtendedComboBox.h"
#include "editor/widgets/SliderWithOutline.h"
#include "tests/support/ui/TestWindow.h"

namespace Zel {
namespace {

class Widgets : public testing::Test {
protected:
    // Makes a single click at (30, 5), relative to the target. The modifiers tell which button and
    // keys are down, and the target is both the event's and the original component.
    static juce::MouseEvent pressOn(juce::Component& target, int modifiers) {
        const juce::Point<float> place(30.0f, 5.0f);
        return {juce::Desktop::getInstance().getMainMouseSource(),
                place,
                modifiers,
                0.0f,
                0.0f,
                0.0f,
                0.0f,
                0.0f,
                &target,
                &target,
                {},
                place,
                {},
                1,
                false};
    }

    juce::ScopedJuceInitialiser_GUI juce;
};

TEST_F(Widgets, ItemsOfOneSubMenuStayTogether) {
    ComboBoxWithSubMenus box;
    box.addItemToSubMenu("Bass", "Bass 1", 1);
    box.addItemToSubMenu("", "Plain", 2);
    box.addItemToSubMenu("Bass", "Bass 2", 3);

    // Three items but two entries: the Bass sub-menu and Plain. The second Bass item joins the
    // existing sub-menu even though Plain was added in between.
    EXPECT_EQ(box.getRootMenu()->getNumItems(), 2);
    juce::PopupMenu::MenuItemIterator items(*box.getRootMenu());
    // The iterator stands before the first entry until next() is called.
    ASSERT_TRUE(items.next() && items.getItem().subMenu);
    EXPECT_EQ(items.getItem().subMenu->getNumItems(), 2);
    // The id alone finds an item inside a sub-menu.
    box.setSelectedId(3, juce::dontSendNotification);
    EXPECT_EQ(box.getText(), "Bass 2");
}

TEST_F(Widgets, RightClickGoesToTheListenerAndOpensNoMenu) {
    struct Listener : RightClickListener {
        void rightClicked(juce::Component* clicked) override { source = clicked; }
        juce::Component* source = nullptr;
    } listener;
    ExtendedComboBox box("box", ExtendedComboBox::Style::standard, juce::Colours::white, makeFont(14.0f));
    // Without a listener a right click must do no harm.
    box.mouseDown(pressOn(box, juce::ModifierKeys::rightButtonModifier));
    box.setRightClickListener(&listener);
    box.mouseDown(pressOn(box, juce::ModifierKeys::rightButtonModifier));
    EXPECT_EQ(listener.source, &box);
    EXPECT_FALSE(box.isPopupActive());
}

TEST_F(Widgets, AltClickResetsTheSliderAndDoesNotDragIt) {
    SliderWithOutline slider(juce::Slider::LinearBar, juce::Slider::NoTextBox);
    slider.setSize(100, 20);
    slider.setRange(1.0, 2.0);
    const auto press = pressOn(slider, juce::ModifierKeys::leftButtonModifier);
    slider.mouseDown(press);
    slider.mouseUp(press);
    // The slider starts at its minimum, and a press at 30 of 100 pixels takes it to about 1.3. Had
    // it not moved, the reset below would prove nothing.
    ASSERT_GT(slider.getValue(), 1.0);

    const auto altPress =
        pressOn(slider, juce::ModifierKeys::leftButtonModifier | juce::ModifierKeys::altModifier);
    slider.mouseDown(altPress);
    // An ordinary drag to 60 pixels would give about 1.6, so a value of 1.0 shows that the drag
    // was ignored.
    slider.mouseDrag(altPress.withNewPosition(juce::Point(60, 5)));
    EXPECT_EQ(slider.getValue(), 1.0);
}

TEST_F(Widgets, DisabledSliderShowsOnlyItsOutline) {
    SliderWithOutline slider(juce::Slider::LinearBar, juce::Slider::NoTextBox);
    slider.setSize(100, 20);
    // The top of JUCE's default range of 0 to 10, which would fill the whole bar if it were drawn.
    slider.setValue(10.0);
    slider.setEnabled(false);
    const juce::Image image = slider.createComponentSnapshot(slider.getLocalBounds());
    // The left edge belongs to the outline. The point ten pixels in would lie in the bar.
    EXPECT_EQ(image.getPixelAt(0, 10), paletteColour(87));
    EXPECT_TRUE(image.getPixelAt(10, 10).isTransparent());
}

TEST_F(Widgets, AFormatterReplacesTheSlidersOwnTexts) {
    struct Percent : SliderWithOutline::Formatter {
        // Cuts off the fraction, so 0.5 gives 50%.
        juce::String getTextFromValue(double value) override { return juce::String(int(value * 100)) + "%"; }
        double getValueFromText(const juce::String& text) override { return text.getDoubleValue() / 100; }
    };
    SliderWithOutline slider(juce::Slider::LinearBar, juce::Slider::TextBoxRight);
    slider.setValue(0.5, juce::dontSendNotification);
    EXPECT_EQ(slider.getValueFromText("25"), 25.0);
    slider.setFormatter(std::make_unique<Percent>());
    // The value has not changed since the formatter was set, so setFormatter() itself has to
    // refresh the text box.
    EXPECT_EQ(findDescendant<juce::Label>(slider)->getText(), "50%");
    EXPECT_EQ(slider.getValueFromText("25"), 0.25);
}

}  // namespace
}  // namespace Zel
