/*
 * Declares the methods that JUCE calls when a component needs painting, a font, a size or a child
 * component. What isn't overridden here comes from the simple look and, below that, from JUCE's
 * LookAndFeel_V2. Buttons and labels returned by the create methods belong to the caller. Apart
 * from the colours kept by the base classes, a look holds a folder image that is built on demand
 * and a share in one X11 connection.
 */
#pragma once

#include "editor/look/DrexSimpleLookAndFeel.h"
#include "editor/look/X11Connection.h"

namespace Zel {

// The editor's complete look. Every look that the editor installs is one of these.
class DrexLookAndFeel : public DrexSimpleLookAndFeel {
public:
    DrexLookAndFeel();

    // Controls, in DrexLookAndFeel.cpp

    bool areScrollbarButtonsVisible() override { return false; }
    // No room is taken off for scrollbar buttons, as the override above hides them.
    void drawScrollbar(juce::Graphics&, juce::ScrollBar&, int x, int y, int width, int height,
                       bool isVertical, int thumbStart, int thumbSize, bool isHovered, bool isDown) override;

    // The background colour goes unused; the shape is drawn in the button's text colour for its
    // toggle state.
    void drawButtonBackground(juce::Graphics&, juce::Button&, const juce::Colour& background, bool isHovered,
                              bool isDown) override;
    void drawButtonText(juce::Graphics&, juce::TextButton&, bool isHovered, bool isDown) override;

    void drawLabel(juce::Graphics&, juce::Label&) override;

    // Calls the two methods below it, which are virtual, so a subclass can replace the background
    // or the thumb alone.
    void drawLinearSlider(juce::Graphics&, int x, int y, int width, int height, float position,
                          float minPosition, float maxPosition, juce::Slider::SliderStyle,
                          juce::Slider&) override;
    void drawLinearSliderBackground(juce::Graphics&, int x, int y, int width, int height, float position,
                                    float minPosition, float maxPosition, juce::Slider::SliderStyle,
                                    juce::Slider&) override;
    void drawLinearSliderThumb(juce::Graphics&, int x, int y, int width, int height, float position,
                               float minPosition, float maxPosition, juce::Slider::SliderStyle,
                               juce::Slider&) override;
    // JUCE shortens the track by this radius at both ends. With 0 the thumb line can travel the
    // full length.
    int getSliderThumbRadius(juce::Slider&) override { return 0; }
    juce::Label* createSliderTextBox(juce::Slider&) override;
    juce::Font getSliderPopupFont(juce::Slider&) override;

    void drawLevelMeter(juce::Graphics&, int width, int height, float level) override;

    // Pop-up menus and combo boxes, in DrexLookAndFeelMenus.cpp

    juce::Font getPopupMenuFont() override;
    void drawPopupMenuBackground(juce::Graphics&, int width, int height) override;
    // A custom textColour has no effect: the colour follows from isHighlighted and isActive. An
    // icon takes the place of the tick.
    void drawPopupMenuItem(juce::Graphics&, const juce::Rectangle<int>& area, bool isSeparator, bool isActive,
                           bool isHighlighted, bool isTicked, bool hasSubMenu, const juce::String& text,
                           const juce::String& shortcut, const juce::Drawable* icon,
                           const juce::Colour* textColour) override;
    void drawPopupMenuUpDownArrow(juce::Graphics&, int width, int height, bool isUp) override;
    // Draws in the current colour. The area is that of the whole item.
    virtual void drawPopupMenuTick(juce::Graphics&, const juce::Font& font, juce::Rectangle<int> area);

    // The button rectangle is ignored, and the arrow is placed from width and height.
    void drawComboBox(juce::Graphics&, int width, int height, bool isDown, int buttonX, int buttonY,
                      int buttonWidth, int buttonHeight, juce::ComboBox&) override;
    juce::Font getComboBoxFont(juce::ComboBox&) override;
    juce::Label* createComboBoxTextBox(juce::ComboBox&) override;
    // Also sets the label's font and, for an ExtendedComboBox, its colours.
    void positionComboBoxText(juce::ComboBox&, juce::Label&) override;
    juce::PopupMenu::Options getOptionsForComboBoxPopupMenu(juce::ComboBox&, juce::Label&) override;

    // The file browser, in DrexLookAndFeelFiles.cpp

    const juce::Drawable* getDefaultFolderImage() override;
    juce::AttributedString createFileChooserHeaderText(const juce::String& title,
                                                       const juce::String& instructions) override;
    // icon and timeText aren't shown; the icon is picked from the file's extension.
    void drawFileBrowserRow(juce::Graphics&, int width, int height, const juce::File&,
                            const juce::String& name, juce::Image* icon, const juce::String& sizeText,
                            const juce::String& timeText, bool isDirectory, bool isSelected, int index,
                            juce::DirectoryContentsDisplayComponent&) override;
    juce::Button* createFileBrowserGoUpButton() override;
    // preview may be null. pathBox, nameBox and goUpButton are used without a check and must
    // exist.
    void layoutFileBrowserComponent(juce::FileBrowserComponent&,
                                    juce::DirectoryContentsDisplayComponent* fileList,
                                    juce::FilePreviewComponent* preview, juce::ComboBox* pathBox,
                                    juce::TextEditor* nameBox, juce::Button* goUpButton) override;

    // Windows, property panels and toolbars, in DrexLookAndFeelWindows.cpp

    void drawDocumentWindowTitleBar(juce::DocumentWindow&, juce::Graphics&, int width, int height, int titleX,
                                    int titleWidth, const juce::Image* icon, bool isTitleOnLeft) override;
    juce::Button* createDocumentWindowButton(int type) override;
    // A null button is skipped and its place goes to the next one.
    void positionDocumentWindowButtons(juce::DocumentWindow&, int x, int y, int width, int height,
                                       juce::Button* minimise, juce::Button* maximise, juce::Button* close,
                                       bool areOnLeft) override;

    void drawPropertyPanelSectionHeader(juce::Graphics&, const juce::String& name, bool isOpen, int width,
                                        int height) override;
    // Draws nothing, so a row shows whatever lies behind it.
    void drawPropertyComponentBackground(juce::Graphics&, int, int, juce::PropertyComponent&) override {}
    void drawPropertyComponentLabel(juce::Graphics&, int width, int height,
                                    juce::PropertyComponent&) override;

    void paintToolbarBackground(juce::Graphics&, int width, int height, juce::Toolbar&) override;
    void paintToolbarButtonBackground(juce::Graphics&, int, int, bool, bool,
                                      juce::ToolbarItemComponent&) override {}

protected:
    static constexpr int comboBoxItemHeight = 25;

    // Loads "graphics/NAME.png" from the resources. Returns a null image if the file is missing.
    static juce::Image loadImage(const juce::String& name);
    // A tick that needs no image, with the arguments of drawPopupMenuTick.
    void fillTickShape(juce::Graphics&, juce::Rectangle<int> area);

private:
    // SharedResourcePointer creates the object with its first holder and deletes it with the last,
    // so looks that exist together share a single connection.
    const juce::SharedResourcePointer<X11Connection> connection;
    // Empty until getDefaultFolderImage is first called. The pointer handed out there is valid as
    // long as this look.
    std::unique_ptr<juce::Drawable> folderImage;
};

}  // namespace Zel
