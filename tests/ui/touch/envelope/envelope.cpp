#include <gtest/gtest.h>

#include <random>

#include "tests/support/ui/TestWindow.h"
#include "ui/touch/envelope/EnvelopeAudioThreadValues.h"
#include "ui/touch/envelope/TouchEnvelope.h"
#include "ui/touch/records/envelope/EnvelopeValues.h"

namespace Zel {
namespace {

using namespace TouchEnvelopeTypes;
using enum HandleId;

struct Envelope : testing::Test {
    void show(Type type, Style style = Style::WithoutHeader) {
        envelope.emplace(type, style, "Amp", 0.0f, 16.0f);
        envelope->setHandleWidth(40);
        envelope->setHandleHeight(30);
        envelope->connectToProperties(record);
        window.show(*envelope, {1000, 1000, 800, 400});
    }
    const TouchDraggable& handle(HandleId id) { return envelope->getHandle(id); }
    void dragBy(HandleId id, TestWindow::Point distance) {
        const auto from = window.centreOf(handle(id));
        window.drag(from, from + distance, 3);
    }
    bool isOnTop(HandleId id) { return window.getComponentAt(window.centreOf(handle(id))) == &handle(id); }

    using Values = std::array<float, envelopeValues.size()>;
    Values values() {
        Values result{};
        for (size_t row = 0; row < result.size(); ++row)
            if (const auto property = envelopeValues[row].property) result[row] = (record.*property).get();
        return result;
    }
    void setValues(const Values& newValues) {
        for (size_t row = 0; row < newValues.size(); ++row)
            if (const auto property = envelopeValues[row].property) (record.*property).set(newValues[row]);
    }
    std::string positions() {
        juce::String text;
        for (const juce::Component* child : envelope->getChildren())
            if (child->isVisible()) text << child->getPosition().toString() << "; ";
        return text.toStdString();
    }
    void expectHandlesInOrder() {
        float previous = 0.0f;
        for (size_t index = 0; index < handleCount; ++index) {
            const HandleId id = HandleId(index);
            if (!handle(id).isVisible() || EnvelopeHandles::isShape(id)) continue;
            EXPECT_GE(handle(id).getCentre().x, previous - 1.0f) << "handle " << index;
            previous = handle(id).getCentre().x;
        }
    }
    void expectDragsOnlyItsValues(HandleId id, Type type, const Values& start) {
        Values low, high;
        for (auto [direction, result] : {std::pair(-1, &low), std::pair(1, &high)}) {
            const std::string before = positions();
            dragBy(id, {900 * direction, -900 * direction});
            expectHandlesInOrder();
            *result = values();
            setValues(start);
            EXPECT_EQ(positions(), before);
        }
        for (size_t row = 0; row < start.size(); ++row) {
            const EnvelopeValue& value = envelopeValues[row];
            if (!value.property || !value.isPresent(type)) continue;
            if (value.handle == EnvelopeHandles::roleOf(id, type))
                EXPECT_EQ(std::abs(high[row] - low[row]), 1.0f) << value.key;
            else
                EXPECT_TRUE(low[row] == start[row] && high[row] == start[row]) << value.key;
        }
    }

    TestWindow window{3000, 3000};
    EnvelopeProperties record;
    std::optional<TouchEnvelope> envelope;
};

TEST_F(Envelope, EveryHandleOfEveryTypeSpansItsValuesAndLeavesTheOthersAlone) {
    constexpr int handlesShown[] = {4, 6, 8, 7, 5, 5, 6, 8, 9, 3};
    std::mt19937 random(3);
    for (int index = 0; index < 10; ++index) {
        const Type type = Type(index);
        SCOPED_TRACE(enumNames<Type>[size_t(index)]);
        show(type, index % 2 ? Style::WithHeader : Style::WithoutHeader);
        envelope->fillColour = juce::Colour(0x40D31145);
        Values start;
        for (float& value : start) value = 0.5f + float(random() % 400) / 1000.0f;
        start[envelopeValueIndex(&EnvelopeProperties::sustain)] -=
            0.4f;  // keeps the handles from overlapping
        setValues(start);
        snapshotOf(*envelope, "envelope" + juce::String(index));

        int shown = 0;
        for (size_t id = 0; id < handleCount; ++id) {
            if (!handle(HandleId(id)).isVisible()) continue;
            ++shown;
            ASSERT_TRUE(isOnTop(HandleId(id))) << id;
            expectDragsOnlyItsValues(HandleId(id), type, start);
        }
        EXPECT_EQ(shown, handlesShown[index]);
    }
}

TEST_F(Envelope, LaterSegmentsKeepTheirLengthsWhenTheAttackMoves) {
    setValues({0, 0, 0.5f, 0, 0, 0.5f, 0.5f, 0, 0.5f});
    show(Type::AHDSR);
    envelope->setForceHideShapeHandles(true);
    EXPECT_EQ(positions(), "0, 5; 76, 35; 152, 215; 233, 180; 380, 365; ");
    record.attack.set(0.25f);
    EXPECT_EQ(positions(), "38, 5; 114, 35; 190, 215; 271, 180; 418, 365; ");
}

TEST_F(Envelope, TheDecayOfADCountsFromEitherEnd) {
    record.attack.set(0.5f);
    record.decay.set(0.0f);
    show(Type::AD);
    EXPECT_EQ(handle(Decay).getRight(), 800);
    dragBy(Decay, {-95, 0});
    EXPECT_EQ(record.decay.get(), 0.25f);
    envelope->decayFromEnd.set(false);
    EXPECT_EQ(handle(Decay).getX(), handle(Attack).getX() + 95);
}

TEST_F(Envelope, ANeutralFadeContinuesTheSustainLevel) {
    record.fade.set(0.5f);
    show(Type::ADSFR);
    for (const float sustain : {0.2f, 0.9f}) {
        record.sustain.set(sustain);
        const auto level = handle(Sustain).getCentre().toInt();
        EXPECT_EQ(snapshotOf(*envelope).getPixelAt(level.x + 50, level.y), envelope->lineColour);
        EXPECT_EQ(record.fade.get(), 0.5f);
    }
}

TEST_F(Envelope, TheHighlightStaysForAsLongAsTheSegmentIsTouched) {
    show(Type::ADSR);
    envelope->highlightColour = juce::Colours::blue;
    const auto underSustain = [&] { return snapshotOf(*envelope).getPixelAt(handle(Sustain).getX(), 200); };
    window.press(window.centreOf(handle(Sustain)));
    for (int paint = 0; paint < 2; ++paint) EXPECT_EQ(underSustain(), juce::Colours::blue);
    snapshotOf(*envelope, "envelopeTouched");
    window.release();
    EXPECT_EQ(underSustain(), envelope->backgroundColour);
}

TEST_F(Envelope, ASharedShapeIsReportedAsTheReleaseShape) {
    record.decay.set(1.0f);
    show(Type::DADSR);
    const auto from = window.centreOf(handle(DecayShape));
    window.press(from);
    window.dragTo(from.translated(-20, 0));
    EXPECT_TRUE(envelope->handleDragging[size_t(ReleaseShape)].get());
    EXPECT_FALSE(envelope->handleDragging[size_t(DecayShape)].get());
    window.release();
}

TEST_F(Envelope, ANewTypeLooksLikeOneBuiltThatWay) {
    show(Type::DAHDSR);
    const std::string built = positions();
    show(Type::AD);
    envelope->setType(Type::DAHDSR);
    EXPECT_EQ(positions(), built);
}

TEST_F(Envelope, IsIndependentOfARecordOnceDisconnected) {
    show(Type::ADSR);
    envelope->disconnectFromProperties(record);
    record.attack.set(1.0f);
    EXPECT_EQ(handle(Attack).getX(), 0);
    dragBy(Sustain, {0, 100});
    EXPECT_EQ(record.sustain.get(), 1.0f);
}

TEST_F(Envelope, SurvivesAbsurdSizesAndValues) {
    for (int index = 0; index < 10; ++index)
        for (const int size : {INT_MIN, 1, 500, INT_MAX})
            for (const float value : {NAN, INFINITY, -1e30f}) {
                show(Type(index), Style::WithHeader);
                envelope->setSize(size == 1 ? 1 : 60, 20);
                envelope->setHandleWidth(size);
                envelope->setHandleHeight(size);
                envelope->lineWidth = size;
                Values all;
                all.fill(value);
                setValues(all);
                snapshotOf(*envelope);
                for (const juce::Component* child : envelope->getChildren())
                    EXPECT_LT(child->getPosition().getDistanceFromOrigin(), 30000);
            }
}

TEST_F(Envelope, ExchangesValuesWithTheAudioThreadWithoutEchoes) {
    PluginThreadQueues queues;
    int sent = 0;
    const auto connector = [&] {
        return EnvelopeAudioThreadValues::Connector(&queues, 0.0f, [&](float) { ++sent; });
    };
    EnvelopeAudioThreadValues audio{connector(), connector(), connector(), connector(),
                                    connector(), connector(), connector(), connector()};
    const auto settle = [&] {
        {
            const PluginThreadQueues::AudioSide audioSide(queues);
            queues.serviceAudioSide();
        }
        queues.processAll();
    };
    show(Type::ADSR);
    envelope->disconnectFromProperties(record);
    audio.attack.audioValue = 0.5f;
    envelope->connectToAudioThreadValues(audio);
    settle();
    EXPECT_EQ(handle(Attack).getX(), 90);
    EXPECT_EQ(sent, 0);

    dragBy(Attack, {45, 0});
    settle();
    EXPECT_EQ(audio.attack.audioValue, 0.75f);
    envelope->disconnectFromAudioThreadValues(audio);
    dragBy(Attack, {45, 0});
    EXPECT_EQ(audio.attack.get(), 0.75f);
}

}  // namespace
}  // namespace Zel
