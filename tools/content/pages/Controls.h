#pragma once

#include "engine/parameters/kxParameterType.h"
#include "tools/content/pages/Pictures.h"
#include "tools/content/pages/Writer.h"

// The compound controls that the panels are made of. Dials take their colour from the word "Tint", which they
// inherit from whatever encloses them.
namespace Pages {

inline constexpr int dialWidth = 70;
inline constexpr int lineHeight = 16;
inline constexpr int buttonHeight = 24;
inline constexpr int toggleWidth = 54;

enum KnobSize : int { SmallKnob = 36, LargeKnob = 48 };

Handle tint(int index);
Handle repeatedTint(int firstIndex);
int choiceCount(const Zel::H3M::kxParameterType& type);

// A caption, a knob and the value, one below the other. The knob is coarse; the number is fine, and takes
// typed values.
enum class DialKind {
    Plain,
    Centred,  // lit from the middle
    Stepped,  // its value is a label: a number would move by two steps for each pixel
    CentredStepped,
    Listed  // its value is a list
};
Control dial(Point position, KnobSize size, DialKind kind, const std::string& caption, const Handle& data,
             int width = dialWidth);
Control namedDial(Point position, const Handle& data);  // captioned by its parameter
// A knob for the word Data, lit from its start or from its middle.
void addKnob(Definition& definition, Point position, KnobSize size, Pictures::Origin origin);
// The knob at the left of its parameter's name and value.
Control wideDial(Point position, int width, KnobSize size, const Handle& data);

Control list(Area area, const Handle& data);
Control wordList(Area area,
                 const Handle& data);  // with its arrow below the word, where there is little width
Control toggle(Point position, const Handle& data, int height = buttonHeight);
// A row of buttons that fills the area, one for each choice of the type.
using FaceMaker = std::function<ButtonFaces(const std::string& choice, int width, int height)>;
Control buttonRow(const std::string& name, Area area, const Zel::H3M::kxParameterType& type,
                  const FaceMaker& makeFaces, const Handle& data);
Control choices(const std::string& name, Area area, const Zel::H3M::kxParameterType& type, int tintIndex,
                const Handle& data);
// An envelope over its four numbers, on the parameters from the attack on.
Control adsr(Point position, int tintIndex, int attackIndex);
// Dims what has no effect at present. What lies below it can still be edited.
Control veil(Area area, juce::Colour ground = Palette::panel);

}  // namespace Pages
