#include "tests/support/ui/Canvas.h"
#include "tests/ui/touch/connectables/ControlBench.h"
#include "ui/touch/connectables/classic/ConnectableDecorator.h"
#include "ui/touch/connectables/controls/TouchConnectableLabel.h"
#include "ui/touch/connectables/controls/TouchConnectableSeparatorComponent.h"
#include "ui/touch/connectables/displays/ConnectableHaloDisplay.h"
#include "ui/touch/connectables/displays/ConnectableImageComponent.h"
#include "ui/touch/connectables/displays/ConnectableIndicator.h"
#include "ui/touch/connectables/displays/ConnectableMeter.h"
#include "ui/touch/connectables/displays/ConnectablePath.h"
#include "ui/touch/connectables/displays/ConnectablePlotter.h"

using namespace Zel;

namespace {

const juce::Colour lit(0xFFFF0000), mark(0xFF00FF00);

}  // namespace

TEST_F(Controls, AMeterUncoversItsPictureInEachDirection) {
    using enum ConnectableMeterData::Direction;
    struct Case {
        ConnectableMeterData::Direction direction;
        int length;
        double value;
        const char *bar, *marker;
    };
    const Case cases[] = {
        {Up, 100, 0.25, "0 75 100 25", "0 48 100 4"},   {Down, 100, 0.25, "0 0 100 25", "0 48 100 4"},
        {Left, 100, 0.25, "75 0 25 100", "48 0 4 100"}, {Right, 100, 0.25, "0 0 25 100", "48 0 4 100"},
        {UpDown, 101, 0.75, "0 25 101 26", "0 0 0 0"},  {UpDown, 101, 0.25, "0 50 101 26", "0 0 0 0"},
        {UpDown, 101, 0.5, "0 0 0 0", "0 0 0 0"},       {LeftRight, 100, 1.5, "50 0 50 100", "0 0 0 0"},
        {Up, 100, NAN, "0 0 0 0", "0 48 100 4"},
    };
    pictures->images["lit"] = plainImage(101, 101, lit);
    otherElements["PeakHold"] = TestElement::make(0.5);
    ConnectableMeterData data;
    data.peakImage = "lit";
    data.peakHoldSize = 4;
    data.peakHoldColour = mark;
    for (const Case& c : cases) {
        data.direction = c.direction;
        auto& meter = add<ConnectableMeter>(data, {c.length, c.length});
        element->changeValue(c.value);
        EXPECT_EQ(areaOfColour(snapshotOf(meter), lit), c.bar);
        EXPECT_EQ(areaOfColour(snapshotOf(meter), mark), c.marker);
    }

    controls.clear();
    data.invert = true;
    element->value = 0.502;
    auto& inverted = add<ConnectableMeter>(data);
    window.takeRepaintedArea();
    element->changeValue(0.504);
    EXPECT_TRUE(window.takeRepaintedArea().isEmpty());
    element->changeRange({1.0, 1.0});
    EXPECT_FALSE(window.takeRepaintedArea().isEmpty());
    EXPECT_EQ(areaOfColour(snapshotOf(inverted), lit), "0 0 100 100");
}

TEST_F(Controls, AnImageShowsTheFrameOfTheValueOrItsPictureOnAPanel) {
    pictures->images = {{"strip", greyFilmStrip(10, 10, 5)}, {"picture", plainImage(30, 20, lit)}};
    ConnectableImageComponentData data;
    data.image = "picture";
    data.colour = mark.withAlpha(0.5f);
    const juce::Image plain = snapshotOf(add<ConnectableImageComponent>(data));
    EXPECT_EQ(areaOfColour(plain, lit), "0 0 30 20");
    EXPECT_NEAR(plain.getPixelAt(50, 50).getAlpha(), 128, 1);
    EXPECT_EQ(plain.getPixelAt(99, 99).getAlpha(), 0);

    data.imageType = ConnectableImageComponentData::ImageType::FilmStrip;
    data.image = "strip";
    data.numFrames = 5;
    for (const bool animated : {false, true}) {
        controls.clear();
        data.animated = animated;
        element = TestElement::make(0.5);
        auto& image = add<ConnectableImageComponent>(data, {10, 10});
        const auto shownFrame = [&] { return snapshotOf(image).getPixelAt(5, 5).getRed(); };
        EXPECT_EQ(shownFrame(), 2);
        window.takeRepaintedArea();
        element->automate(0.55);
        EXPECT_TRUE(window.takeRepaintedArea().isEmpty());
        element->automate(1.0);
        EXPECT_FALSE(window.takeRepaintedArea().isEmpty());
        EXPECT_EQ(shownFrame(), 4);
        element->changeValidity(false);
        EXPECT_EQ(shownFrame(), 0);
    }
}

TEST_F(Controls, AnIndicatorLightsAtItsStepOrAboveHalfTheWidth) {
    pictures->images["lit"] = plainImage(10, 10, lit);
    element = TestElement::make(1.0, {1.0, 3.0});
    element->fineIncrement = 1.0;
    ConnectableIndicatorData data;
    data.onImage = "lit";
    auto& single = add<ConnectableIndicator>(data);
    data.numIndicatorsInGroup = 4;
    data.indicatorId = 2;
    auto& grouped = add<ConnectableIndicator>(data);
    for (const double value : {1.0, 1.5, 1.6, 2.5, 2.6}) {
        element->changeValue(value);
        EXPECT_EQ(snapshotOf(single).getPixelAt(5, 5) == lit, value > 1.0);
        EXPECT_EQ(snapshotOf(grouped).getPixelAt(5, 5) == lit, value == 1.6 || value == 2.5);
    }
}

TEST_F(Controls, LabelsFollowTheirElementAndAreEmptyWithoutIt) {
    using enum TouchConnectableLabelData::LabelType;
    element->textForValue = [](double value) { return juce::String(value) + " dB"; };
    TouchConnectableLabelData data;
    data.text = "Fixed";
    for (const auto type : {Name, Value, Text}) {
        data.type = type;
        data.textStyle.textCase = TextStyleData::Case(int(type) - 1);
        add<TouchConnectableLabel>(data);
    }
    const auto texts = [&] {
        return labelTextOf(*controls[0]) + "|" + labelTextOf(*controls[1]) + "|" + labelTextOf(*controls[2]);
    };
    element->setName("Level");
    element->automate(1.0);
    EXPECT_EQ(texts(), "Level|1 DB|fixed");
    element->changeValidity(false);
    EXPECT_EQ(texts(), "||");
}

TEST_F(Controls, AHaloDrawsTheRangeAndMarksAnEndThatIsCutOff) {
    ConnectableHaloDisplayData data;
    data.lineWidth = 6;
    data.lineColour = lit;
    data.clipColour = mark;
    element->range = {-0.2, 0.5};
    const juce::Image arc = snapshotOf(add<ConnectableHaloDisplay>(data), "halo");
    EXPECT_EQ(arc.getPixelAt(12, 50), lit);
    EXPECT_EQ(arc.getPixelAt(17, 69), mark);
    EXPECT_TRUE(arc.getPixelAt(88, 50).isTransparent());

    data.style = ConnectableHaloDisplayData::DisplayStyle::Vertical;
    auto& bar = add<ConnectableHaloDisplay>(data);
    element->changeRange({0.25, 1.5});
    EXPECT_EQ(snapshotOf(bar).getPixelAt(50, 68), lit);
    EXPECT_EQ(snapshotOf(bar).getPixelAt(50, 12), mark);
    EXPECT_TRUE(snapshotOf(bar).getPixelAt(50, 75).isTransparent());
}

TEST_F(Controls, APathIsDrawnInHalfPixelsAndErasedByAnEmptyText) {
    juce::String text = "m 0 0 l 20 20";
    element->textForValue = [&](double) { return text; };
    bounds.boundsType = BoundsData::BoundsType::Proportional;
    bounds.bounds = {0.5f, 0.5f};
    auto& path = add<ConnectablePath>();
    EXPECT_GT(snapshotOf(path).getPixelAt(8, 8).getAlpha(), 60);
    EXPECT_TRUE(snapshotOf(path).getPixelAt(14, 14).isTransparent());
    for (const char* unusable : {"", "m 0 0 l 1e30 1e30", "m 0 0 l nan 20"}) {
        text = unusable;
        window.takeRepaintedArea();
        element->notify(ElementChange::Text);
        EXPECT_FALSE(window.takeRepaintedArea().isEmpty());
        EXPECT_TRUE(snapshotOf(path).getPixelAt(8, 8).isTransparent());
    }
}

TEST_F(Controls, APlotterFillsBetweenItsCurveAndItsBaseline) {
    using enum ConnectablePlotterData::Direction;
    element->floats.assign(80, 0.25f);
    element->floats[3] = NAN;
    ConnectablePlotterData data;
    data.fillColourStart = data.fillColourEnd = lit;
    data.lineWidth = 0.0f;
    data.fillZero = 0.125f;
    data.tightClip = false;  // the renderer draws the last column of a clip region slightly translucent
    const std::pair<ConnectablePlotterData::Direction, const char*> cases[] = {
        {Up, "0 60 79 10"}, {Down, "0 10 79 10"}, {Left, "60 0 10 79"}, {Right, "10 0 10 79"}};
    for (const auto& [direction, filled] : cases) {
        data.lineDirection = direction;
        EXPECT_EQ(areaOfColour(snapshotOf(add<ConnectablePlotter>(data, {80, 80})), lit), filled);
    }
    data.dataMax = data.dataMin;
    EXPECT_EQ(areaOfColour(snapshotOf(add<ConnectablePlotter>(data)), lit), "0 0 0 0");
}

TEST_F(Controls, APlottersGradientsRunAcrossOrDown) {
    element->floats.assign(80, 0.75f);
    ConnectablePlotterData data;
    data.lineWidth = 4.0f;
    data.lineColourStart = juce::Colour(0xFF00FF00);
    data.lineColourEnd = data.fillColourEnd = juce::Colour(0xFF0000FF);
    data.fillColourStart = juce::Colour(0xFFFF0000);
    data.horizFillGradient = false;
    const juce::Image image = snapshotOf(add<ConnectablePlotter>(data, {80, 80}));
    // Both end at 72 pixels: two line widths before the edge.
    for (const int at : {36, 54, 74}) {
        const double blue = std::min(255.0 * at / 72.0, 255.0);
        EXPECT_NEAR(image.getPixelAt(at, 19).getBlue(), blue, 6.0) << "the line";
        EXPECT_NEAR(image.getPixelAt(40, at).getBlue(), blue, 6.0) << "the fill";
    }
}

TEST_F(Controls, APlottersHistoryScrollsAtItsSpeed) {
    using enum ConnectablePlotterData::Direction;
    struct Case {
        ConnectablePlotterData::Direction direction;
        float seconds;
        int skipFrames;
        const char* strip;  // of three opaque arrays, after three transparent ones
    };
    const Case cases[] = {
        {Up, 1.0f, 1, "0 88 100 6"},   {Down, 1.0f, 0, "0 6 100 6"}, {Left, 1.0f, 3, "88 0 6 100"},
        {Right, 2.0f, 1, "3 0 3 100"}, {Up, 0.0f, 1, "0 0 0 0"},     {Up, 1e-40f, 1, "0 0 0 0"},
    };
    ConnectablePlotterData data;
    data.drawLine = false;
    data.drawHistory = true;
    data.historyColour1 = data.historyColour2 = lit;
    for (const Case& c : cases) {
        data.historyDirection = c.direction;
        data.historyTime = c.seconds;
        data.historySkipFrames = c.skipFrames;
        auto& plotter = add<ConnectablePlotter>(data);
        for (const float value : {1.0f, 1.0f, 2.0f, 0.0f, -1.0f, NAN}) {
            element->floats = {value};
            element->notify(ElementChange::FloatArray);
        }
        EXPECT_EQ(areaOfColour(snapshotOf(plotter), lit), c.strip);
    }
}

TEST_F(Controls, SeparatorsAndArrowsAreDrawn) {
    TouchConnectableSeparatorComponentData data;
    data.colour = lit;
    for (const int type : {0, 1, 7}) {
        data.separatorType = TouchSeparatorComponent::SeparatorType(type);
        const juce::Image line = snapshotOf(add<TouchConnectableSeparatorComponent>(data));
        EXPECT_EQ(line.getPixelAt(0, 50) == lit, type == 0);
        EXPECT_EQ(line.getPixelAt(50, 0) == lit, type == 1);
    }
    ConnectableDecoratorData arrow;
    arrow.foregroundColour = lit;
    EXPECT_NE(areaOfColour(snapshotOf(add<ConnectableDecorator>(arrow)), lit), "0 0 0 0");
}
