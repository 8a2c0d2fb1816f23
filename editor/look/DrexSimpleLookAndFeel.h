#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Zel {

// The colours, fonts and basic drawing of the editor's dark look. Constructing one empties JUCE's typeface
// and glyph caches, so components should share a look.
class DrexSimpleLookAndFeel : public juce::LookAndFeel_V2 {
public:
    DrexSimpleLookAndFeel();

    // Arial, or the embedded Roboto on machines without it. Takes juce::Font's style flags.
    static juce::Font getDefaultFont(float height, int styleFlags = juce::Font::plain);
    juce::Typeface::Ptr getTypefaceForFont(const juce::Font& font) override;

    void drawScrollbarButton(juce::Graphics&, juce::ScrollBar&, int width, int height, int direction,
                             bool isVertical, bool isHovered, bool isDown) override;
    int getMinimumScrollbarThumbSize(juce::ScrollBar&) override { return 12; }
    int getDefaultScrollbarWidth() override { return 12; }
    int getScrollbarButtonSize(juce::ScrollBar&) override { return 12; }

    juce::Font getTextButtonFont(juce::TextButton&, int buttonHeight) override;
    void drawToggleButton(juce::Graphics&, juce::ToggleButton&, bool isHovered, bool isDown) override;
    void drawTickBox(juce::Graphics&, juce::Component&, float x, float y, float width, float height,
                     bool isTicked, bool isEnabled, bool isHovered, bool isDown) override;

    juce::Font getLabelFont(juce::Label&) override;
    void fillTextEditorBackground(juce::Graphics&, int width, int height, juce::TextEditor&) override;
    void drawTextEditorOutline(juce::Graphics&, int width, int height, juce::TextEditor&) override;

    void drawBubble(juce::Graphics&, juce::BubbleComponent&, const juce::Point<float>& tip,
                    const juce::Rectangle<float>& body) override;
    void drawTooltip(juce::Graphics&, const juce::String& text, int width, int height) override;

    void playAlertSound() override {}
    void drawAlertBox(juce::Graphics&, juce::AlertWindow&, const juce::Rectangle<int>& textArea,
                      juce::TextLayout&) override;
    juce::Font getAlertWindowTitleFont() override;
    juce::Font getAlertWindowMessageFont() override;
    juce::Font getAlertWindowFont() override;

    void drawPopupMenuSectionHeader(juce::Graphics&, const juce::Rectangle<int>& area,
                                    const juce::String& name) override;
    int getDefaultMenuBarHeight() override { return 20; }
    void drawMenuBarBackground(juce::Graphics&, int width, int height, bool isHovered,
                               juce::MenuBarComponent&) override;
    void drawMenuBarItem(juce::Graphics&, int width, int height, int index, const juce::String& text,
                         bool isHovered, bool isOpen, bool isBarHovered, juce::MenuBarComponent&) override;

    void drawTableHeaderBackground(juce::Graphics&, juce::TableHeaderComponent&) override;
    void drawTableHeaderColumn(juce::Graphics&, juce::TableHeaderComponent&, const juce::String& name, int id,
                               int width, int height, bool isHovered, bool isDown, int flags) override;

    void drawProgressBar(juce::Graphics&, juce::ProgressBar&, int width, int height, double progress,
                         const juce::String& text) override;
    void drawCornerResizer(juce::Graphics&, int width, int height, bool isHovered, bool isDragged) override;
    void drawStretchableLayoutResizerBar(juce::Graphics&, int width, int height, bool isVertical,
                                         bool isHovered, bool isDragged) override;

protected:
    static float enabledAlpha(const juce::Component& component) {
        return component.isEnabled() ? 1.0f : 0.5f;
    }
    static void fillTriangle(juce::Graphics&, juce::Point<float> a, juce::Point<float> b,
                             juce::Point<float> c);
};

}  // namespace Zel
