#pragma once

#include "engine/instruments/fm/VO6Parameters.h"
#include "tools/content/pages/Controls.h"

// The editor's window: a header, one of three views, and the macros. Five columns serve all views.
// Parameters are bound by number, because effects repeat the names of the voice's parameters.
namespace Pages {

namespace VO6 = Zel::H3M::VO6;

inline constexpr int columnCount = 5, columnPitch = 220, gap = 6;
inline constexpr int padding = 7;       // inside a panel
inline constexpr int titleHeight = 34;  // of a panel

constexpr int widthOfColumns(int count) {
    return count * columnPitch - gap;
}
inline constexpr int viewWidth = widthOfColumns(columnCount), viewHeight = 520;
inline constexpr int contentWidth = widthOfColumns(1) - 2 * padding;
inline const Area titleArea(padding, 2, contentWidth, titleHeight - 2);

// The x of one of the three dials that fit side by side in a column.
constexpr int dialX(int place) {
    return (widthOfColumns(1) - 3 * dialWidth) / 2 + place * dialWidth;
}

// A plate with a title.
Definition panel(const std::string& title, int width, int height);

Definition synthView();
Definition modulationView();
Definition effectsView();
Definition editorPage();

}  // namespace Pages
