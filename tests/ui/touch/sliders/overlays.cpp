/*
 * Opens the enlarged editing overlays of knobs and bars, works them with touches and commands, and
 * checks that slider and overlay agree. The host records the overlay it shows in host.shown, which
 * is empty again once the overlay closes. Edits by the user are counted through userValueChanged,
 * separately from values set by code. The last test renders the slider types and compares pictures
 * before and after a change.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/TestOverlayHost.h"
#include "tests/support/ui/TestWindow.h"
#include "ui/touch/sliders/TouchFaderOverlays.h"
#include "ui/touch/sliders/TouchHorizontalBarSliders.h"
#include "ui/touch/sliders/TouchKnobWithoutHeader.h"

namespace Zel {
namespace {

struct SliderOverlays : testing::Test, TypedSignalListener<void> {
    // The host refers to the window, so the window has to be declared first.
    TestWindow window;
    TestOverlayHost host{window};
};

TEST_F(SliderOverlays, AKnobsOverlayEditsItUntilTheFocusMovesAway) {
    TouchKnobWithoutHeader knob(host,
                                {.minimum = -1.0, .polarity = TouchSliderTypes::PolarityTypes::Bipolar});
    window.show(knob, {0, 0, 100, 100});
    int edits = 0;
    knob.userValueChanged.connect(this, [&] { ++edits; });
    knob.setValue(0.5);
    window.doubleClick(knob);
    ASSERT_TRUE(host.shown);
    // Centred on (640, 400), the point from which the angles of the touches below are measured.
    EXPECT_EQ(host.shown->getBounds().toString(), "330 90 620 620");
    EXPECT_EQ(knob.getOverlay().getValue(), 0.5);
    // Neither setting the value nor opening the overlay counts as an edit by the user.
    EXPECT_EQ(edits, 0);

    window.click({340, 400});  // in the border, which belongs to the touch target
    // Straight left of the centre is 156 - 90 = 66 degrees into the sweep of 312, applied to a
    // range of 2 that starts at -1: about -0.577.
    EXPECT_NEAR(knob.getValue(), -1.0 + 2.0 * 66 / 312, 1e-6);
    window.doubleClick({640, 400});
    EXPECT_EQ(knob.getValue(), 0.0);
    EXPECT_EQ(edits, 2);
    EXPECT_TRUE(knob.isOverlayOpen());

    window.click(knob);
    EXPECT_FALSE(host.shown);
}

TEST_F(SliderOverlays, ABarsOverlayFollowsItAndClosesWithIt) {
    // Held by pointer because the test destroys the bar while its overlay is open.
    auto bar = std::make_unique<TouchHorizontalBarSlider>(host);
    window.show(*bar, {0, 0, 200, 100});
    bar->setMinimum(5.0);
    bar->setMaximum(10.0);
    bar->setHeaderText("LEVEL");
    // On the bar, enter opens the overlay; on the overlay, it closes it again.
    bar->handleCommand(HWCommand::enter);
    ASSERT_TRUE(host.shown);
    EXPECT_EQ(host.shown->getBounds().toString(), "254 212 773 376");
    EXPECT_EQ(findDescendant<juce::Label>(*host.shown, "headerLabel")->getText(), "LEVEL");
    window.drag({300, 400}, {1000, 400});
    EXPECT_EQ(bar->getValue(), 10.0);

    bar->getOverlay().handleCommand(HWCommand::enter);
    EXPECT_FALSE(host.shown);
    window.doubleClick(*bar);
    // An overlay that outlived its slider would edit a dead object, so it has to go with the bar.
    bar.reset();
    EXPECT_FALSE(host.shown);
}

TEST_F(SliderOverlays, AVolumeFaderFollowsTheFingerAndResetsToUnityGain) {
    MostKeyPressSwallower<TouchFaderCapVolumeOverlay> fader(
        {.scaleType = TouchSliderTypes::ScaleTypes::SquareLaw});
    window.show(fader, {392, 152, 496, 496});
    // One step is smaller than the share of one pixel, about 1 / 419, so the two drags below can
    // tell 418 pixels from 419.
    fader.setFineStep(0.001);
    window.press({640, 600});
    window.dragTo({640, 600 - 418});
    EXPECT_LT(fader.getValue(), 1.0);
    window.dragTo({640, 600 - 419});
    EXPECT_DOUBLE_EQ(fader.getValue(), 1.0);
    window.release();

    window.doubleClick(fader);
    // This is 10 to the power of -6/40, which the label below shows as 0.00dB. The reset therefore
    // goes to unity gain and not to the top of the fader.
    EXPECT_FLOAT_EQ(float(fader.getValue()), 0.7079458f);
    int dones = 0;
    fader.done.connect(this, [&] { ++dones; });
    // The digit must not start an entry, so the label keeps its text, while enter still gets
    // through and reports done once.
    fader.handleCommand(5);
    fader.handleCommand(HWCommand::enter);
    EXPECT_EQ(fader.valueLabel.getText(), "0.00dB");
    EXPECT_EQ(dones, 1);
}

// For a person to look at: see snapshotOf.
TEST_F(SliderOverlays, EverySliderShowsItsValue) {
    const TouchSliderSettings settings{.scaleType = TouchSliderTypes::ScaleTypes::SquareLaw};
    // Takes temporaries, which live until the call returns. The size is set first, since both
    // pictures must have the same dimensions to be compared pixel by pixel.
    const auto check = [&](TouchSliderBase&& slider, int width, int height, const juce::String& name) {
        slider.setSize(width, height);
        const juce::Image before = snapshotOf(slider);
        slider.setValue(0.7);
        const juce::Image after = snapshotOf(slider, name);
        int changed = 0;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) changed += before.getPixelAt(x, y) != after.getPixelAt(x, y);
        // Each differing pixel adds one, so a slider passes when more than 1000 pixels react to
        // the new value; the smallest picture has 160 * 180 = 28800.
        EXPECT_GT(changed, 1000) << name;
    };
    check(TouchKnobWithoutHeader(host, settings), 160, 180, "SliderKnob");
    check(TouchHorizontalBarSlider(host, settings, "LEVEL"), 300, 120, "SliderBar");
    check(TouchHorizontalBarMixerPadSlider(host, settings), 300, 100, "SliderMixerPad");
    check(TouchKnobWithHeaderOverlay(settings, "LEVEL"), 496, 496, "SliderKnobOverlay");
    check(TouchHorizontalBarSliderOverlay(settings, "LEVEL"), 669, 210, "SliderBarOverlay");
    check(TouchFaderCapGenericOverlay(settings), 200, 496, "SliderFaderGeneric");
    check(TouchFaderCapMidiOverlay(settings), 200, 496, "SliderFaderMidi");
    check(TouchFaderCapVolumeOverlay(settings), 200, 496, "SliderFaderVolume");
    check(TouchFaderThresholdArrowOverlay(settings), 200, 496, "SliderFaderThreshold");
    check(TouchFaderCapMinimalOverlay(settings), 200, 496, "SliderFaderMinimal");
}

}  // namespace
}  // namespace Zel
