#include <gtest/gtest.h>

#include "tests/support/ui/Canvas.h"
#include "ui/touch/look/BackgroundStyle.h"
#include "ui/touch/look/TouchImages.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {
namespace {

using Drawing = std::function<void(juce::Graphics&)>;
const juce::Rectangle<int> cell(190, 95);
const juce::Rectangle<float> cellF = cell.toFloat();

void addFrames(std::vector<Drawing>& drawings, TouchLookAndFeel& look) {
    using namespace TouchPalette;
    for (int corner = 0; corner < 4; ++corner)
        drawings.push_back([&look, corner](auto& g) {
            look.drawFrameWithLabelTab(g, cellF, 30.0f, corner, "TAB", 1.0f, 5.0f, white, red, white);
        });
    drawings.insert(
        drawings.end(),
        {
            [&](auto& g) { look.drawFrameWithBadges(g, cellF, 28.0f, 3, 12, 1.0f, 5.0f, white, red, white); },
            [&](auto& g) { look.drawFocusHighlight(g, whiteAlpha10, red, cell, 4.0f, 1.0f); },
            [&](auto& g) {
                look.drawHorizontalBentLine(g, white, 2.0f, 170, 30, 20, 30, true, 1, 20.0f, 5.0f);
            },
            [&](auto& g) { look.drawVerticalBentLine(g, white, 2.0f, 90, 10, 90, 80, 2, 3, 20.0f, 5.0f); },
        });
}

void addRowsAndPanels(std::vector<Drawing>& drawings, TouchLookAndFeel& look) {
    const juce::Image arrow = touchImage(TouchImage::BackArrow);
    for (const bool on : {false, true})
        drawings.insert(
            drawings.end(),
            {
                [&, on](auto& g) { look.drawRowBackground(g, cell, on), look.drawItemText(g, cell, "Row"); },
                [&, on](auto& g) {
                    look.drawShiftedRowBackground(g, cell, on, on), look.drawItemTick(g, cell, on);
                },
                [&, on](auto& g) {
                    look.drawItemBackground(g, cell, on, 0, 0, true), look.drawItemTopBar(g, cell, on);
                },
                [&, on](auto& g) { look.drawToggleTile(g, cell, on); },
                [&, on, arrow](auto& g) {
                    look.drawOverlayTitlebar(g, cell, arrow, "Title", on ? "Above" : "", 95, false);
                },
                [&, on, arrow](auto& g) {
                    TouchMenuRow row;
                    row.setBounds(cell);
                    row.text = on ? "Two\nlines" : "Item";
                    row.icon = arrow;
                    row.selected = on;
                    on ? look.drawMultiLineText(g, row) : look.drawMenuItemRow(g, row);
                },
            });
    drawings.insert(drawings.end(), {
                                        [&](auto& g) { look.drawInsetPanel(g, cell); },
                                        [&](auto& g) { look.drawListHeader(g, cell, 10, 50, "Header"); },
                                        [&](auto& g) { look.drawArcGauge(g, 190, 0.8f); },
                                        [&](auto& g) {
                                            look.drawPopupMenuItem(g, cell, false, true, false, false, true,
                                                                   "More", {}, nullptr, nullptr);
                                        },
                                    });
}

void addLabelsAndAccents(std::vector<Drawing>& drawings, TouchLookAndFeel& look) {
    const auto left = juce::Justification::centredLeft;
    const std::function<void(juce::Label&)> styles[] = {
        [&, left](auto& label) { look.styleSmallGreyLabel(label, left); },
        [&, left](auto& label) { look.styleBlueGreyLabel(label, left); },
        [&, left](auto& label) { look.styleLargeBlueGreyLabel(label, left); },
        [&, left](auto& label) { look.styleFittedBlueGreyLabel(label, left); },
        [&](auto& label) { look.styleThinWhiteLabel(label); },
        [&](auto& label) { look.styleSemiBoldBlueGreyLabel(label); },
        [&](auto& label) { look.styleCaptionLabel(label); },
    };
    for (const auto& style : styles)
        drawings.push_back([style](auto& g) {
            juce::Label label({}, "Label");
            label.setBounds(cell);
            style(label);
            label.paintEntireComponent(g, false);
        });
    drawings.push_back([&](auto& g) {
        look.fillContentBackground(g, cell);
        look.fillAccent(g, 10, 10);
        look.drawAccentOutline(g, cell);
        look.drawItemHighlight(g, cell, true);
        look.drawItemIconAndText(g, cell, 0.1f, 0.4f, touchImage(TouchImage::BackArrow), "Back");
    });
}

void addKeys(std::vector<Drawing>& drawings, TouchLookAndFeel& look) {
    for (int kind = 0; kind <= int(KeycapKind::DoIt); ++kind)
        drawings.push_back([&look, kind](auto& g) {
            look.drawKeycapBackground(cellF, g, kind % 2 == 0, KeycapKind(kind));
            look.drawKeycapText(cellF, g, "Ky9", true, KeycapKind(kind));
        });
    for (const bool on : {false, true})
        drawings.insert(drawings.end(), {
                                            [&, on](auto& g) { look.drawShiftSymbol(cell, g, true, on, on); },
                                            [&, on](auto& g) { look.drawApplyButton(cellF, g, "APPLY", on); },
                                            [&, on](auto& g) { look.drawDoItButton(cellF, g, "DO IT", on); },
                                        });
}

void addNumbersAndMenus(std::vector<Drawing>& drawings, TouchLookAndFeel& look) {
    using enum NumericEditorLayout;
    for (const auto style : {NumericEditorStyle::SplitAtPoint, NumericEditorStyle::Tile})
        for (const auto layout : {NameAbove, NameBelow, NameLeft, ValueOnly})
            drawings.push_back([&look, style, layout](auto& g) {
                juce::Label name({}, "Tempo"), value({}, "120.50");
                look.styleCaptionLabel(name);
                look.styleThinWhiteLabel(value);
                look.drawNumericEditorLabels(g, cell, name, value, 0.35f, 0.65f, {}, layout, style,
                                             TouchPalette::grey18);
            });
    drawings.push_back([&](auto& g) {
        look.drawPopupMenuBackground(g, 190, 95);
        look.drawPopupMenuUpDownArrow(g, 190, 24, true);
    });
    drawings.push_back([&](auto& g) {
        juce::TextButton button("Button");
        button.setBounds(cell);
        look.drawButtonText(g, button, false, false);
        look.drawBottomDivider(g, button);
    });
}

// For a person to look at: see snapshotOf. Under the sanitizers it also checks the drawings that no widget
// uses.
TEST(TouchLookGallery, ShowsEveryDrawing) {
    HeadlessGui gui;
    TouchLookAndFeel& look = *TouchLookAndFeel::getInstance();
    std::vector<Drawing> drawings;
    addFrames(drawings, look);
    addRowsAndPanels(drawings, look);
    addLabelsAndAccents(drawings, look);
    addKeys(drawings, look);
    addNumbersAndMenus(drawings, look);
    for (int which = 0; which <= int(TouchImage::ClosedNode); ++which)
        drawings.push_back(
            [&, which](auto& g) { look.drawKeyboardButtonImage(cell, g, touchImage(TouchImage(which))); });
    for (int kind = 1; kind <= BackgroundStyle::RoundedWithShadow; ++kind)
        drawings.push_back([&, kind](auto& g) {
            look.drawImageComponentBackground(g, kind, cell, TouchPalette::grey42, TouchPalette::red);
        });

    drawnBy(
        1600, 105 * (int(drawings.size()) / 8 + 1),
        [&](juce::Graphics& g) {
            g.fillAll(TouchPalette::grey09);
            for (int i = 0; i < int(drawings.size()); ++i) {
                const juce::Graphics::ScopedSaveState saved(g);
                g.setOrigin(i % 8 * 200 + 5, i / 8 * 105 + 5);
                g.reduceClipRegion(cell);
                drawings[size_t(i)](g);
            }
        },
        "TouchLookGallery");
}

}  // namespace
}  // namespace Zel
