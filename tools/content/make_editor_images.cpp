// Draws the small images of the editor's look.
//
//   make_editor_images CONTENT             those that are loaded from the content root; the build runs this
//   make_editor_images --embedded FOLDER   those that are compiled in, and committed in editor/style/images

#include <juce_graphics/juce_graphics.h>

#include <functional>
#include <iostream>
#include <vector>

namespace {

using juce::Colour;
using juce::Graphics;
using juce::Point;

// The name is a path without extension, relative to the output folder, and may hold subfolders.
// The draw function gets a cleared canvas of width by height pixels, and what it draws beyond that
// is cut off.
struct Picture {
    const char* name;
    int width, height;
    std::function<void(Graphics&)> draw;
};

const Colour sand(0xffd2c9b8), silver(0xffbabcbe), ink(0xff212327), white(0xffffffff);

// Needs at least one point, as the first is read without a check. The round ends reach half the
// thickness past the outer points: 1.8 wide from 4 to 11 covers 3.1 to 11.9 on each axis, so
// pictures must leave that margin.
void strokeLine(Graphics& g, Colour colour, float thickness, std::initializer_list<Point<float>> points) {
    juce::Path line;
    line.startNewSubPath(*points.begin());
    for (const auto* point = points.begin() + 1; point != points.end(); ++point) line.lineTo(*point);
    g.setColour(colour);
    g.strokePath(line, {thickness, juce::PathStrokeType::curved, juce::PathStrokeType::rounded});
}

void drawMenuIcon(Graphics& g) {
    g.setColour(sand);
    // Bars 2 high with gaps of 2: the last covers rows 8 and 9, which fills the height of 10.
    for (int y : {0, 4, 8}) g.fillRect(0, y, 11, 2);
}

void drawFolder(Graphics& g) {
    g.setColour(Colour(0xffb89a55));
    // The tab at the back goes first, because the front then covers all of it but the top 2 rows.
    g.fillRoundedRectangle(0.0f, 0.0f, 8.0f, 6.0f, 1.5f);
    g.setColour(Colour(0xffd9ba6f));
    g.fillRoundedRectangle(0.0f, 2.0f, 17.0f, 11.0f, 1.5f);
}

auto cross(Colour colour) {
    // Captures by value, since the returned function runs long after the parameters of this call
    // are gone.
    return [=](Graphics& g) {
        strokeLine(g, colour, 1.8f, {{4, 4}, {11, 11}});
        strokeLine(g, colour, 1.8f, {{11, 4}, {4, 11}});
    };
}

// Y grows downwards, so a tip with a smaller y than the base points up. With half the thickness
// added, 1.5 and 5.5 become 0.6 and 6.4, which fits the height of 7.
auto chevron(float baseY, float tipY) {
    return [=](Graphics& g) { strokeLine(g, sand, 1.8f, {{1.5f, baseY}, {5.5f, tipY}, {9.5f, baseY}}); };
}

auto goUpArrow(Colour colour) {
    return [=](Graphics& g) {
        strokeLine(g, colour, 2.0f, {{3, 6}, {7, 2}, {11, 6}});
        // The shaft starts at the tip of the head, runs down and then turns right.
        strokeLine(g, colour, 2.0f, {{7, 2}, {7, 13}, {14, 13}});
    };
}

// A coloured tile with a symbol made of bars.
auto fileTile(uint32_t colour, const std::vector<juce::Rectangle<int>>& bars) {
    // The bars arrive as a temporary list, so the capture must copy the vector rather than keep
    // the reference.
    return [=](Graphics& g) {
        g.setColour(Colour(colour));
        g.fillRoundedRectangle(1.0f, 1.0f, 14.0f, 14.0f, 2.0f);
        g.setColour(ink);
        // Whole-number rectangles fill exact pixels, which keeps bars as thin as 1 pixel sharp.
        // The tile covers 1 to 15, and bars have to stay within it.
        for (const auto& bar : bars) g.fillRect(bar);
    };
}

std::vector<Picture> embeddedPictures() {
    return {{"menuIcon", 11, 10, drawMenuIcon},      {"folder", 17, 13, drawFolder},
            {"closeButton", 15, 15, cross(silver)},  {"closeButtonPressed", 15, 15, cross(white)},
            {"arrowUp", 11, 7, chevron(5.5f, 1.5f)}, {"arrowDown", 11, 7, chevron(1.5f, 5.5f)}};
}

std::vector<Picture> resourcePictures() {
    return {
        {"shared/combo-check", 11, 10,
         [](Graphics& g) { strokeLine(g, white, 2.0f, {{1, 5}, {4, 8.5f}, {10, 1}}); }},
        {"filebrowser/file-folder", 17, 13, drawFolder},
        {"filebrowser/up-directory", 16, 16, goUpArrow(silver)},
        {"filebrowser/up-directory-hover", 16, 16, goUpArrow(white)},
        {"filebrowser/file-sample", 16, 16,
         fileTile(0xff81d4f7, {{3, 7, 1, 2}, {5, 4, 1, 8}, {7, 6, 1, 4}, {9, 3, 1, 10}, {11, 6, 1, 4}})},
        {"filebrowser/file-rex", 16, 16, fileTile(0xff2cb1cb, {{3, 4, 2, 8}, {7, 4, 2, 8}, {11, 4, 2, 8}})},
        {"filebrowser/file-program", 16, 16,
         fileTile(0xff9ac84b, {{4, 4, 3, 3}, {9, 4, 3, 3}, {4, 9, 3, 3}, {9, 9, 3, 3}})},
        {"filebrowser/file-sequence", 16, 16,
         fileTile(0xfff7e260, {{3, 10, 4, 2}, {6, 4, 3, 2}, {9, 7, 4, 2}})},
        {"filebrowser/file-project", 16, 16,
         fileTile(0xffd3cab9, {{3, 4, 10, 2}, {3, 7, 6, 2}, {3, 10, 8, 2}})},
        {"filebrowser/file-preset", 16, 16,
         fileTile(0xffff9600, {{5, 3, 1, 10}, {4, 9, 3, 2}, {10, 3, 1, 10}, {9, 5, 3, 2}})},
        {"filebrowser/file-fxrack", 16, 16, fileTile(0xffda5f74, {{3, 4, 10, 3}, {3, 9, 10, 3}})},
    };
}

bool writePicture(const Picture& picture, const juce::File& folder) {
    // Cleared at the start, so what isn't drawn stays transparent in the PNG. The software image
    // type keeps the pixels in plain memory, without a native graphics context.
    juce::Image image(juce::Image::ARGB, picture.width, picture.height, true, juce::SoftwareImageType());
    {
        // The block ends the drawing context before the image is read, so that no drawing is still
        // pending when it's encoded.
        Graphics g(image);
        picture.draw(g);
    }
    juce::MemoryOutputStream png;
    const juce::File file = folder.getChildFile(juce::String(picture.name) + ".png");
    // The order matters: encoding comes first, so a failure there leaves an existing file
    // untouched, and the parent folder must exist before the file is written, as names such as
    // "shared/combo-check" bring a subfolder.
    return juce::PNGImageFormat().writeImageToStream(image, png) &&
           file.getParentDirectory().createDirectory() &&
           file.replaceWithData(png.getData(), png.getDataSize());
}

}  // namespace

int main(int argc, char** argv) {
    const bool isEmbedded = argc == 3 && juce::String(argv[1]) == "--embedded";
    if (argc != 2 && !isEmbedded) {
        std::cerr << "usage: make_editor_images CONTENT | --embedded FOLDER\n";
        return 2;
    }
    // The path is the last argument in both forms. A relative one counts from the working
    // directory, while getChildFile takes an absolute one as it is.
    const juce::File root =
        juce::File::getCurrentWorkingDirectory().getChildFile(juce::CharPointer_UTF8(argv[argc - 1]));
    const juce::File folder = isEmbedded ? root : root.getChildFile("Resources/graphics");
    for (const Picture& picture : isEmbedded ? embeddedPictures() : resourcePictures()) {
        // The first failure ends the run, and the pictures written before it remain.
        if (writePicture(picture, folder)) continue;
        std::cerr << "Can't write " << picture.name << " into " << folder.getFullPathName() << "\n";
        return 1;
    }
}
