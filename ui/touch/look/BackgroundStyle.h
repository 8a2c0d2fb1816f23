/*
 * Numbers the backgrounds from None, 0, to RoundedWithShadow, 21, in an unscoped enum that
 * converts to int by itself; an entry added in the middle renumbers those after it.
 */
#pragma once

// The kinds of TouchLookAndFeel::drawImageComponentBackground.
namespace Zel::BackgroundStyle {

enum : int {
    None,
    Outline,
    EllipseOutline,
    RoundedOutline,
    ThickRoundedOutline,
    InsetRoundedOutline,
    RoundedOutlineWithCap,
    Filled,
    Ellipse,
    Rounded,
    RoundedRight,
    RoundedLeft,
    InsetRounded,
    RoundedTopLeft,
    RoundedTopRight,
    RoundedBottom,
    RoundedWithTopBar,
    FilledWithTopBar,
    BottomCap,
    SecondColourBottomBar,
    BottomBar,
    RoundedWithShadow,
};

}  // namespace Zel::BackgroundStyle
