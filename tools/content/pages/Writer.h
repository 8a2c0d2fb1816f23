#pragma once

#include <memory>
#include <nlohmann/json.hpp>
#include <vector>

#include "tools/content/pages/Picture.h"

// Describes controls as page files want them, with all versions and defaults. A control carries its pictures
// and its definition with it, so a page can't name what isn't written.
namespace Pages {

using Area = juce::Rectangle<int>;
using Point = juce::Point<int>;
// A handle of the data model, or a word that an enclosing control maps to one.
using Handle = std::string;

struct Definition;

struct Control {
    Control& named(const std::string& name);
    // Inside this control, the word stands for the handle.
    Control& map(const std::string& word, const Handle& handle);
    // Shows it only while the handle is at these of `count` alternatives, counted from 0.
    Control& onlyFor(int first, int last, int count, const Handle& handle);
    Control& onlyIfNamed(const Handle& handle);  // for custom controls

    nlohmann::json description;
    std::vector<Picture> pictures;
    std::shared_ptr<const Definition> definition;  // of a custom control
};

// Later children lie on top of earlier ones and take their clicks, even if they are labels or images.
struct Definition {
    enum File { Page, Panels, Controls };
    enum class Click { PassesThrough, Stops, OpensMenu };  // the menu is that of the word "Data"

    void add(std::initializer_list<Control> more) { children.insert(children.end(), more); }

    File file;
    std::string name;  // definitions of one name must be alike
    int width, height;
    std::vector<Control> children = {};
    int repeats = 1;  // each to the right of the last, by the child's own width
    juce::Colour background = {};
    Click click = Click::PassesThrough;
};

enum class Align { Left, Centre, Right };

Handle parameter(int index);
Handle repeatedParameter(int firstIndex, int step);  // for the child of a definition that repeats
// A constant that has a name, and a value from 0 to count - 1.
Handle constant(const std::string& name, const std::string& value = "0", int count = 2);

Control custom(Point position, Definition definition);
Control text(Area area, const TextStyle& style, Align align, const std::string& words);
Control nameLabel(Area area, const TextStyle& style, Align align, const Handle& handle);
Control valueLabel(Area area, const TextStyle& style, Align align, const Handle& handle);
Control number(Area area, const TextStyle& style, Align align, const Handle& handle);  // drag it, or type
Control plate(Area area, juce::Colour colour);                                         // with round corners
Control image(Point position, const Picture& picture);
Control image(Point position, const Picture& strip, const Handle& frame);
Control knob(Point position, const Picture& strip, const Handle& handle);
// A knob that draws nothing. A drag across the area moves through about the whole range.
Control dragArea(Area area, const Handle& handle);
// Writes one of `count` alternatives. With a count of 1 it toggles, and its index is 1.
Control button(Point position, const ButtonFaces& faces, int index, int count, const Handle& handle);
Control meter(Point position, const ButtonFaces& faces, const char* direction, const Handle& handle,
              const Handle& heldPeak = "Invalid");
Control envelope(Area area, juce::Colour colour);  // on the words Attack, Decay, Sustain and Release

// Writes "GUI-Popout.json" with one tab, the files that it imports and all pictures. Returns the names of
// these files, or none if one can't be written.
juce::StringArray writePage(const Definition& tab, const juce::File& folder);

}  // namespace Pages
