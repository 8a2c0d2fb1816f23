#include <gtest/gtest.h>

#include "editor/look/NonScaledComboBoxLookAndFeel.h"
#include "editor/look/SquaredScrollbarLookAndFeel.h"
#include "editor/style/Fonts.h"
#include "editor/style/Palette.h"
#include "editor/style/ResourceIO.h"
#include "editor/widgets/ExtendedComboBox.h"
#include "tests/support/PluginContent.h"
#include "tests/support/ui/Canvas.h"
#include "tests/support/ui/TestWindow.h"

namespace Zel {
namespace {

class Looks : public testing::Test {
protected:
    static juce::Image paint(int width, int height, const std::function<void(juce::Graphics&)>& draw) {
        juce::Image image(juce::Image::ARGB, width, height, true);
        juce::Graphics g(image);
        g.setColour(juce::Colours::white);
        draw(g);
        return image;
    }

    // The bounds of all pixels that were painted.
    static juce::Rectangle<int> inkOf(const juce::Image& image) {
        juce::RectangleList<int> ink;
        image.createSolidAreaMask(ink, 0.02f);
        return ink.getBounds();
    }

    PluginContent content;
    TestWindow window;
    DrexLookAndFeel look;
};

TEST_F(Looks, TheDefaultFontDrawsWhetherOrNotItIsInstalled) {
    juce::LookAndFeel::setDefaultLookAndFeel(&look);
    for (const juce::Font& font :
         {makeFont(14.0f), makeFont(14.0f, juce::Font::bold), look.getDefaultFont(14.0f)}) {
        const juce::Image image = paint(80, 20, [&](juce::Graphics& g) {
            g.setFont(font);
            g.drawSingleLineText("Cutoff", 0, 15);
        });
        EXPECT_GT(inkOf(image).getWidth(), 20);
    }
    juce::LookAndFeel::setDefaultLookAndFeel(nullptr);
}

TEST_F(Looks, TheTickIsItsImageOrAShapeWhenThatIsMissing) {
    const auto tick = [&] {
        return inkOf(paint(100, 24, [&](juce::Graphics& g) {
            look.drawPopupMenuTick(g, look.getPopupMenuFont(), {100, 24});
        }));
    };
    EXPECT_THROW(ResourceIO::getInstance().getResourceData("graphics/shared/combo-check.png"),
                 ResourceMissing);
    EXPECT_GT(tick().getWidth(), 10);

    const juce::File file(content.folder.path("content/Resources/graphics/shared/combo-check.png"));
    file.create();
    juce::PNGImageFormat().writeImageToStream(paint(4, 4, [](juce::Graphics& g) { g.fillAll(); }),
                                              *file.createOutputStream());
    const juce::Rectangle expected(int(look.getPopupMenuFont().getAscent()), 10, 4, 4);
    EXPECT_EQ(tick(), expected);
    file.deleteFile();
    EXPECT_EQ(tick(), expected) << "the file is read only once";
}

TEST_F(Looks, AResourceImageThatIsCutOffIsNull) {
    juce::MemoryOutputStream png;
    juce::PNGImageFormat().writeImageToStream(paint(40, 40, [](juce::Graphics& g) { g.fillAll(); }), png);
    const juce::File file(content.folder.path("content/Resources/cut.png"));
    file.create();
    file.replaceWithData(png.getData(), png.getDataSize() / 2);
    EXPECT_TRUE(ResourceIO::getInstance().getResourceImage("cut.png").isNull());
}

TEST_F(Looks, TheComboArrowMovesInAWiderBoxAndTheTextKeepsItsInset) {
    ExtendedComboBox box({}, ExtendedComboBox::Style::outlined, juce::Colours::white, makeFont(14.0f));
    box.setColour(juce::ComboBox::backgroundColourId, {});
    box.setLookAndFeel(&look);
    for (const int width : {34, 35}) {
        box.setSize(width, 21);
        EXPECT_EQ(inkOf(snapshotOf(box)), juce::Rectangle(26, 8, 5, 5)) << width;
    }
    box.setTextInset(4);
    EXPECT_EQ(findDescendant<juce::Label>(box)->getBounds(), juce::Rectangle(4, 0, 18, 21));

    box.setEditableName({3, "abc"});
    window.show(box, {100, 21});
    juce::Label& label = *findDescendant<juce::Label>(box);
    label.showEditor();
    label.getCurrentTextEditor()->insertTextAtCaret("xabcab");
    EXPECT_EQ(label.getCurrentTextEditor()->getText(), "abc");
}

TEST_F(Looks, TheLevelMeterLightsItsShareOfSegments) {
    const auto segment = [&](float level, int index) {
        return paint(146, 20, [&](juce::Graphics& g) { look.drawLevelMeter(g, 146, 20, level); })
            .getPixelAt(8 + 10 * index, 10);
    };
    EXPECT_EQ(segment(0.5f, 6), juce::Colour(50, 255, 0));
    EXPECT_EQ(segment(0.5f, 7), juce::Colours::darkgrey);
    EXPECT_EQ(segment(1.0f, 13), juce::Colours::red);
}

TEST_F(Looks, WindowButtonsMoveUpWhenThereIsNoCloseButton) {
    juce::DocumentWindow owner({}, {}, 0, false);
    juce::TextButton minimise, maximise, close;
    const auto places = [&](juce::Button* closeButton, bool onLeft) {
        look.positionDocumentWindowButtons(owner, 0, 0, 100, 25, &minimise, &maximise, closeButton, onLeft);
        return std::vector{minimise.getX(), maximise.getX(), close.getX()};
    };
    EXPECT_EQ(places(&close, false), (std::vector{49, 64, 82}));
    EXPECT_EQ(places(&close, true), (std::vector{19, 34, 4}));
    EXPECT_EQ(places(nullptr, false), (std::vector{67, 82, 4}));
}

TEST_F(Looks, PageMenusIgnoreTheScaleOfTheirBox) {
    juce::ComboBox box;
    window.show(box, {10, 10, 100, 20});
    box.setTransform(juce::AffineTransform::scale(2.0f));
    const auto options = NonScaledComboBoxLookAndFeel::getPopupOptions(&box, 3);
    EXPECT_EQ(options.getTargetComponent(), nullptr);
    EXPECT_EQ(options.getMinimumWidth(), 200);
}

TEST_F(Looks, TheSquaredScrollbarInsetsItsThumb) {
    SquaredScrollbarLookAndFeel squared;
    juce::ScrollBar bar(true);
    const juce::Image image = paint(12, 100, [&](juce::Graphics& g) {
        squared.drawScrollbar(g, bar, 0, 0, 12, 100, true, 20, 40, false, false);
    });
    EXPECT_EQ(image.getPixelAt(0, 40), juce::Colours::black);
    EXPECT_EQ(image.getPixelAt(4, 40), paletteColour(158));
    EXPECT_EQ(image.getPixelAt(6, 40), paletteColour(16));
    EXPECT_EQ(image.getPixelAt(6, 22), paletteColour(158));
}

TEST_F(Looks, TheSquaredSlidersThumbRunsToTheRightOrUpwards) {
    SquaredScrollbarLookAndFeel squared;
    for (const auto style : {juce::Slider::LinearHorizontal, juce::Slider::LinearVertical}) {
        juce::Slider slider(style, juce::Slider::NoTextBox);
        const auto thumbAt = [&](double value) {
            slider.setValue(value, juce::dontSendNotification);
            return inkOf(paint(100, 100,
                               [&](juce::Graphics& g) {
                                   squared.drawLinearSliderThumb(g, 0, 0, 100, 100, 0, 0, 0, style, slider);
                               }))
                .getPosition();
        };
        EXPECT_EQ(thumbAt(10.0) - thumbAt(0.0),
                  slider.isVertical() ? juce::Point(0, -91) : juce::Point(91, 0));
    }
}

// These are for JUCE's own widgets, and the editor shows them seldom or never. See snapshotOf for a picture.
TEST_F(Looks, RareDrawingsShowSomethingAndSurviveATinyArea) {
    SquaredScrollbarLookAndFeel squared;
    DrexSimpleLookAndFeel simple;
    juce::DocumentWindow owner("Title", juce::Colours::grey, 0, false);
    juce::ScrollBar bar(true);
    juce::Slider slider;
    juce::MenuBarComponent menuBar;
    juce::TableHeaderComponent header;
    double progress = 0.0;
    juce::ProgressBar progressBar(progress);
    const juce::Image icon = paint(8, 8, [](juce::Graphics& g) { g.fillAll(); });
    const std::unique_ptr<juce::Button> close(look.createDocumentWindowButton(owner.closeButton));

    const std::function<void(juce::Graphics&, int, int)> drawings[] = {
        [&](auto& g, int w, int h) { look.drawScrollbar(g, bar, 0, 0, w, h, false, 10, 40, false, false); },
        [&](auto& g, int w, int h) { look.drawPopupMenuUpDownArrow(g, w, h, true); },
        [&](auto& g, int w, int h) { look.drawDocumentWindowTitleBar(owner, g, w, h, 0, w, &icon, false); },
        [&](auto& g, int w, int h) {
            look.drawPopupMenuItem(g, {w, h}, true, true, false, false, false, {}, {}, nullptr, nullptr);
        },
        [&](auto& g, int w, int h) {
            look.drawPopupMenuItem(g, {w, h}, false, true, true, false, false, "Item", "F1", nullptr,
                                   nullptr);
        },
        [&](auto& g, int, int) { close->paintEntireComponent(g, false); },
        [&](auto& g, int w, int h) {
            squared.drawLinearSlider(g, 0, 0, w, h, 0, 0, 0, slider.getSliderStyle(), slider);
        },
        [&](auto& g, int w, int h) { simple.drawScrollbarButton(g, bar, h, h, 0, true, false, false); },
        [&](auto& g, int w, int h) { simple.drawTickBox(g, slider, 0, 0, h, h, true, true, false, false); },
        [&](auto& g, int w, int h) { simple.drawTooltip(g, "Tooltip", w, h); },
        [&](auto& g, int w, int h) { simple.drawPopupMenuSectionHeader(g, {w, h}, "Section"); },
        [&](auto& g, int w, int h) { simple.drawMenuBarBackground(g, w, h, false, menuBar); },
        [&](auto& g, int w, int h) { simple.drawMenuBarItem(g, w, h, 0, "Menu", true, true, true, menuBar); },
        [&](auto& g, int w, int h) {
            simple.drawTableHeaderColumn(g, header, "Column", 1, w, h, true, false, 0);
        },
        [&](auto& g, int w, int h) { simple.drawProgressBar(g, progressBar, w, h, 0.5, "Half"); },
        [&](auto& g, int w, int h) { simple.drawProgressBar(g, progressBar, w, h, -1.0, {}); },
        [&](auto& g, int w, int h) { simple.drawStretchableLayoutResizerBar(g, w, h, false, true, false); },
    };
    for (const auto& draw : drawings) {
        const juce::String name = "look-" + juce::String(&draw - drawings);
        EXPECT_FALSE(inkOf(drawnBy(
                               120, 24, [&](juce::Graphics& g) { draw(g, 120, 24); }, name))
                         .isEmpty())
            << name;
        drawnBy(2, 2, [&](juce::Graphics& g) { draw(g, 2, 2); });
    }
}

}  // namespace
}  // namespace Zel
