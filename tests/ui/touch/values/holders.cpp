#include <gtest/gtest.h>
#include <juce_graphics/juce_graphics.h>

#include "ui/touch/values/RangedUIControl.h"

namespace Zel {
namespace {

template <class T>
struct CountingControl : RangedUIControl<T> {
    CountingControl(T minimum, T maximum) : RangedUIControl<T>(minimum, maximum) {
        this->userValueChanged.connect(this, [this] { ++edits; });
    }
    void valueChanged() override { ++changes; }
    int changes = 0, edits = 0;
};

TEST(UIControl, ReportsEditsApartFromChanges) {
    CountingControl<double> control(0.0, 1.0);
    control.setValue(0.5);
    control.setValue(0.5, Notification::Send);
    EXPECT_EQ(control.changes, 1);
    EXPECT_EQ(control.edits, 1);

    control.setRange(2.0, 3.0);
    EXPECT_EQ(control.getValue(), 2.0);
    EXPECT_EQ(control.edits, 1);
}

TEST(RangedUIControl, SnapsDownwardAndClamps) {
    CountingControl<double> real(0.0, 1.0);
    real.setInterval(0.25);
    EXPECT_EQ(real.constrain(0.7), 0.5);
    EXPECT_EQ(real.constrain(-3.0), 0.0);
    EXPECT_EQ(real.constrain(3.0), 1.0);
    EXPECT_EQ(real.constrain(std::nan("")), 0.0);

    CountingControl<int> whole(-7, 7);
    whole.setInterval(5);
    EXPECT_EQ(whole.constrain(2), -2);

    CountingControl<juce::Point<float>> point({0.0f, 0.0f}, {1.0f, 2.0f});
    point.setInterval({0.5f, 0.0f});
    EXPECT_TRUE(point.constrain({0.9f, 3.0f}) == juce::Point(0.5f, 2.0f));
}

}  // namespace
}  // namespace Zel
