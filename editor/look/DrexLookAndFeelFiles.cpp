/*
 * Styles JUCE's file browser and the header of its dialog. The layout step places the browser's
 * parts and also recolours its children, and the row colours are chosen to match: palette entry 77
 * is both the list background and the text on a selected row. A row is painted into one shrinking
 * rectangle, with the icon taking its left end, the size text its right end and the name what
 * remains.
 */
#include "editor/look/DrexLookAndFeel.h"
#include "editor/style/EmbeddedImages.h"
#include "editor/style/Fonts.h"
#include "editor/style/Palette.h"

namespace Zel {
namespace {

struct FileIcon {
    // image is a name for loadImage, which adds the prefix and the .png. extensions is split by
    // semicolons, as juce::File::hasFileExtension takes it.
    const char* image;
    const char* extensions;
};

constexpr FileIcon fileIcons[] = {
    {"filebrowser/file-sample", ".wav;.aiff;.aif;.snd;.s1s;.mp3;.s3s;.flac;.ogg"},
    {"filebrowser/file-rex", ".rx2;.rex;.rcy"},
    {"filebrowser/file-program", ".50s;.50v;.50k;.s1p;.s3p;.prg;.pgm;.xpm"},
    {"filebrowser/file-sequence", ".mid;.midi;.seq;.sxq"},
    {"filebrowser/file-project", ".prj;.xpj"},
    {"filebrowser/file-preset", ".xpl;.fxp"},
    {"filebrowser/file-fxrack", ".xfx"},
};

// Returns null for a file without an icon.
const char* fileIconName(const juce::File& file, bool isDirectory) {
    // Tested first, so a folder called Loops.wav still gets the folder icon.
    if (isDirectory) return "filebrowser/file-folder";
    for (const FileIcon& icon : fileIcons)
        if (file.hasFileExtension(icon.extensions)) return icon.image;
    return nullptr;
}

// A name that is too long fades out at its end.
void drawFileName(juce::Graphics& g, const juce::String& name, juce::Rectangle<int> area,
                  juce::Colour colour) {
    const juce::Font font = robotoFont(FontStyle::Regular, 12.0f * robotoHeightPerPoint);
    const float right = float(area.getRight());
    // With a right edge of 300 a long name is solid up to 280 and gone at 300.
    if (measureText(font, name) > area.getWidth())
        g.setGradientFill(
            juce::ColourGradient::horizontal(colour, right - 20.0f, colour.withAlpha(0.0f), right));
    else
        g.setColour(colour);
    g.setFont(font);
    g.drawText(name, area, juce::Justification::centredLeft, false);
}

// The browser lies on a dark dialog and its rows have light text, which the default colours don't suit.
void darkenFileBrowser(juce::FileBrowserComponent& browser) {
    for (juce::Component* child : browser.getChildren()) {
        if (dynamic_cast<juce::Label*>(child)) child->setColour(juce::Label::textColourId, paletteColour(76));
        // A file list that isn't a ListBox, such as a tree, keeps its colours.
        if (dynamic_cast<juce::ListBox*>(child))
            child->setColour(juce::ListBox::backgroundColourId, paletteColour(77));
    }
}

}  // namespace

const juce::Drawable* DrexLookAndFeel::getDefaultFolderImage() {
    if (!folderImage) folderImage = std::make_unique<juce::DrawableImage>(EmbeddedImages::folder());
    return folderImage.get();
}

juce::AttributedString DrexLookAndFeel::createFileChooserHeaderText(const juce::String& title,
                                                                    const juce::String& instructions) {
    const juce::Colour colour = findColour(juce::FileChooserDialogBox::titleTextColourId);
    juce::AttributedString text;
    text.setJustification(juce::Justification::centred);
    text.append(instructions.isEmpty() ? title : title + "\n\n", robotoFont(FontStyle::Light, 18.0f), colour);
    if (instructions.isNotEmpty()) text.append(instructions, robotoFont(FontStyle::Regular, 15.0f), colour);
    return text;
}

void DrexLookAndFeel::drawFileBrowserRow(juce::Graphics& g, int width, int height, const juce::File& file,
                                         const juce::String& name, juce::Image*, const juce::String& sizeText,
                                         const juce::String&, bool isDirectory, bool isSelected, int,
                                         juce::DirectoryContentsDisplayComponent&) {
    if (isSelected) g.fillAll(paletteColour(78));
    const juce::Colour colour = paletteColour(isSelected ? 77 : 76);

    const char* const iconName = fileIconName(file, isDirectory);
    const juce::Image icon = iconName ? loadImage(iconName) : juce::Image();
    // Images take the opacity of the current fill, so it is set here. A null icon has a height of
    // 0 and draws nothing.
    g.setOpacity(1.0f);
    g.drawImageAt(icon, 16, (height - icon.getHeight()) / 2);

    // In a row 400 wide, an icon of 14 pixels gives text from 46 to 384, with 16 pixels free on
    // both sides of the icon. Without an icon the text starts at 42.
    auto textArea =
        juce::Rectangle(width - 16, height).withTrimmedLeft(32 + (icon.isValid() ? icon.getWidth() : 10));
    if (!isSelected) {
        // Drawn before the size text takes its share, so the rule runs under both texts.
        g.setColour(paletteColour(79));
        g.fillRect(textArea.withTop(height - 1));
    }
    if (!isDirectory) {
        const juce::Font font = robotoFont(FontStyle::Regular, 9.0f * robotoHeightPerPoint);
        g.setFont(font);
        g.setColour(isSelected ? colour : colour.darker(0.4f));
        // removeFromRight also shrinks textArea, which keeps the name clear of the size. The name
        // must therefore be drawn last.
        g.drawText(sizeText, textArea.removeFromRight(measureText(font, sizeText)),
                   juce::Justification::centredRight, false);
    }
    drawFileName(g, name, textArea, colour);
}

juce::Button* DrexLookAndFeel::createFileBrowserGoUpButton() {
    const juce::Image normal = loadImage("filebrowser/up-directory");
    const juce::Image hovered = loadImage("filebrowser/up-directory-hover");
    if (normal.isNull()) return LookAndFeel_V2::createFileBrowserGoUpButton();

    auto* const button = new juce::ImageButton("up");
    // The first true sizes the button to its image, and layoutFileBrowserComponent relies on that
    // size.
    button->setImages(true, true, true, normal, 1.0f, {}, hovered, 1.0f, {}, hovered, 1.0f,
                      juce::Colours::white.withAlpha(0.5f));
    return button;
}

void DrexLookAndFeel::layoutFileBrowserComponent(juce::FileBrowserComponent& browser,
                                                 juce::DirectoryContentsDisplayComponent* fileList,
                                                 juce::FilePreviewComponent* preview, juce::ComboBox* pathBox,
                                                 juce::TextEditor* nameBox, juce::Button* goUpButton) {
    darkenFileBrowser(browser);

    constexpr int pathHeight = 22;
    int width = browser.getWidth() - 8;
    if (preview) {
        // A browser 608 wide has 600 to share: the preview gets 200 from x 404, and the list keeps
        // 396 and ends at 400.
        const int previewWidth = width / 3;
        preview->setBounds(4 + width - previewWidth, 0, previewWidth, browser.getHeight());
        width -= previewWidth + 4;
    }
    if (goUpButton->getBounds().isEmpty()) goUpButton->setSize(pathHeight, pathHeight);  // it has no image
    pathBox->setBounds(4, 4, width - goUpButton->getWidth() - 6, pathHeight);
    goUpButton->setTopRightPosition(4 + width, 4 + (pathHeight - goUpButton->getHeight()) / 2);

    // 57 is the 30 above the list plus 27 below it: a gap of 4, the name box of 21 and a margin of
    // 2.
    const juce::Rectangle listArea(4, 30, width, browser.getHeight() - 57);
    if (auto* const list = dynamic_cast<juce::Component*>(fileList)) list->setBounds(listArea);
    nameBox->setBounds(64, listArea.getBottom() + 4, width - 60, 21);
}

}  // namespace Zel
