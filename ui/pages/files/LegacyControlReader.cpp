/*
 * Turns the control elements of a panel into component definitions. readControls takes one kind of
 * tag after another and passes each element with a parameter number in range to the reader for its
 * kind. That reader fills a record, asks sizeOfImage where a picture decides the size, and ends in
 * append. A control whose picture doesn't load is left out without an error, but too many controls
 * throw. Picture sizes and the count of controls last as long as the reader, across panels.
 */
#include "ui/pages/files/LegacyControlReader.h"

#include "editor/style/Palette.h"
#include "ui/assets/ImageFiles.h"
#include "ui/assets/NamedFiles.h"
#include "ui/values/JsonArchive.h"

namespace Zel {

namespace {

int legacyFontStyle(const juce::String& name) {
    // Regular is accepted only for the exact name "Regular". If another word comes back as
    // Regular, or the style lies outside the range from Bold to ThinItalic, the result is
    // SemiBold.
    const int style = fontStyleFromName(name);
    const bool isKnown = style == FontStyle::Regular
                             ? name == "Regular"
                             : style >= FontStyle::Bold && style <= FontStyle::ThinItalic;
    return isKnown ? style : FontStyle::SemiBold;
}

juce::Justification legacyJustification(const juce::String& words) {
    using J = juce::Justification;
    // The words may come in any order, but their case matters. "top left" gives both flags, and
    // "centred right" gives right and vertically centred. With "centred", a vertical word wins and
    // left or right is ignored, so "centred top left" is top and horizontally centred. A text with
    // none of the words gives centredLeft.
    const int vertical = words.contains("top") ? J::top : words.contains("bottom") ? J::bottom : 0;
    const int horizontal = words.contains("left") ? J::left : words.contains("right") ? J::right : 0;
    if (!words.contains("centred")) return vertical || horizontal ? vertical | horizontal : J::centredLeft;
    if (vertical) return vertical | J::horizontallyCentred;
    return horizontal ? horizontal | J::verticallyCentred : J::centred;
}

TextStyleData legacyTextStyle(const juce::XmlElement& control, float defaultHeight) {
    // A missing or unreadable size reads as 0 and takes the default, which is already a height and
    // isn't scaled again.
    const int points = childInteger(control, "TextSize");
    const float height = points == 0 ? defaultHeight : float(points) * robotoHeightPerPoint;
    return {{"Roboto", legacyFontStyle(childText(control, "TextStyle")), height},
            childColour(control, "TextColor"),
            legacyJustification(childText(control, "TextJustify"))};
}

}  // namespace

juce::String childText(const juce::XmlElement& element, const char* name) {
    const juce::String text = element.getChildElementAllSubText(name, {});
    // A text that is too long counts as missing instead of being cut, so callers get the same
    // empty text, 0 or default colour.
    return text.length() > PageLimits::textLength ? juce::String() : text;
}

int childInteger(const juce::XmlElement& element, const char* name) {
    return childText(element, name).getIntValue();
}

juce::Colour childColour(const juce::XmlElement& element, const char* name) {
    const juce::String text = childText(element, name);
    return text.isEmpty() ? paletteColour(9) : parseColour(text);
}

// What every kind of control has. Positions are doubles, so that sums of them can't overflow.
struct LegacyControlReader::LegacyParameter {
    // Both ends are included. A missing "Parameter" reads as 0 and therefore passes.
    bool isValid() const { return parameter >= 0 && parameter <= 4096; }

    template <class Record>
    Record makeRecord() const {
        Record record;
        record.name = element.getStringAttribute("name");
        // readComboBox files its items under this same name, for example "Parameter 12", so the
        // two must stay alike.
        record.handleName = "Parameter " + juce::String(parameter);
        return record;
    }

    juce::Rectangle<float> statedBounds() const {
        return limitedRectangle(xPos, yPos, childInteger(element, "Width"), childInteger(element, "Height"));
    }

    // Only a reference, so the XML document must outlive this object. It is declared first because
    // the fields below are initialised from it, in the order of their declaration.
    const juce::XmlElement& element;
    const int parameter = childInteger(element, "Parameter");
    const double xPos = childInteger(element, "XPos"), yPos = childInteger(element, "YPos");
};

LegacyControlReader::Definitions LegacyControlReader::readControls(const juce::XmlElement& panel) {
    using Reader = void (LegacyControlReader::*)(const LegacyParameter&, Definitions&);
    // The order of this table is the order of the result: all knobs first, then all buttons and so
    // on, with file order kept only within a kind.
    const std::pair<const char*, Reader> kinds[] = {{"Knob", &LegacyControlReader::readKnob},
                                                    {"Button", &LegacyControlReader::readButton},
                                                    {"RadioGroup", &LegacyControlReader::readRadioGroup},
                                                    {"ComboBox", &LegacyControlReader::readComboBox},
                                                    {"Slider", &LegacyControlReader::readSlider}};
    Definitions definitions;
    for (const auto& [tag, read] : kinds)
        for (const juce::XmlElement* element : panel.getChildWithTagNameIterator(tag))
            if (const LegacyParameter control{*element}; control.isValid())
                (this->*read)(control, definitions);
    return definitions;
}

// The reference points into the vector and is good only until the next append to the same one.
ComponentDefinition& LegacyControlReader::append(Definitions& definitions, ComponentDataVariant data,
                                                 juce::Rectangle<float> bounds) {
    // The count goes up before anything is added and is never reset, so many small panels together
    // meet the same limit as one large panel.
    if (++controlCount * PageLimits::controlMemory > PageLimits::memory)
        throw PageDataException("XML file is invalid");
    ComponentDefinition& definition = definitions.emplace_back();
    definition.data = std::move(data);
    definition.bounds.bounds = bounds;
    return definition;
}

std::optional<juce::Rectangle<int>> LegacyControlReader::sizeOfImage(const juce::String& name) {
    // The key is the resolved file, so different names for one file share an entry. A picture that
    // fails leaves an empty rectangle there and isn't loaded again.
    const auto [entry, isNew] = imageSizes.try_emplace(resolveFileName(page.folder, name));
    if (isNew) entry->second = loadImageAsset(entry->first).getBounds();
    return entry->second.isEmpty() ? std::nullopt : std::optional(entry->second);
}

// The position of a knob is its centre.
void LegacyControlReader::readKnob(const LegacyParameter& control, Definitions& definitions) {
    auto knob = control.makeRecord<ConnectableKnobData>();
    knob.filmStrip = childText(control.element, "Image");
    knob.numFrames = childInteger(control.element, "NumFrames");
    knob.showsTooltip = !childText(control.element, "Tooltip").equalsIgnoreCase("False");
    const auto strip = sizeOfImage(knob.filmStrip);
    // A missing "NumFrames" reads as 0 and has to be turned away before the division below.
    if (!strip || knob.numFrames == 0) return;
    // The frames are stacked from top to bottom. A strip of 64 by 3200 with 50 frames gives a knob
    // of 64 by 64, and a centre at (100, 80) puts its corner at (68, 48). A negative number of
    // frames gives the height 0.
    const int width = strip->getWidth(), height = std::max(strip->getHeight() / knob.numFrames, 0);
    append(definitions, knob,
           limitedRectangle(control.xPos - width / 2, control.yPos - height / 2, width, height));
}

void LegacyControlReader::readButton(const LegacyParameter& control, Definitions& definitions) {
    // A single button is a group of one whose id is 1, while the ids of a radio group start at 0.
    appendButtons(control, definitions, 1, 1);
}

void LegacyControlReader::readRadioGroup(const LegacyParameter& control, Definitions& definitions) {
    appendButtons(control, definitions, childInteger(control.element, "NumItems"), 0);
}

void LegacyControlReader::appendButtons(const LegacyParameter& control, Definitions& definitions, int count,
                                        int firstId) {
    auto button = control.makeRecord<ConnectableButtonData>();
    button.onImage = childText(control.element, "ImageSelected");
    button.offImage = childText(control.element, "Image");
    button.numButtonsInGroup = count;
    // Both pictures must load, but the selected one alone decides the size.
    const auto size = sizeOfImage(button.onImage);
    if (!size || !sizeOfImage(button.offImage)) return;
    const double distance = childInteger(control.element, "ItemDistance");
    // With a "YPos" of 100 and an "ItemDistance" of 20, three items lie at 100, 120 and 140. A
    // count of 0 or less adds nothing, and a huge one is stopped by the exception in append.
    for (int i = 0; i < count; ++i) {
        button.buttonId = firstId + i;
        append(
            definitions, button,
            limitedRectangle(control.xPos, control.yPos + i * distance, size->getWidth(), size->getHeight()));
    }
}

void LegacyControlReader::readComboBox(const LegacyParameter& control, Definitions& definitions) {
    auto box = control.makeRecord<ConnectableComboBoxData>();
    // The default equals a stated "TextSize" of 12.
    box.textStyle = legacyTextStyle(control.element, 12.0f * robotoHeightPerPoint);
    box.style = ComboBoxStyle::outlined;
    box.backgroundColour = juce::Colours::transparentBlack;
    append(definitions, box, control.statedBounds());

    // The mere presence of this child counts, whatever it holds. The replacement strings are then
    // left as they are.
    if (control.element.getChildByName("Dynamic")) return;
    std::vector<juce::String>& items = page.replacementStrings[box.handleName];
    // If two boxes have the same parameter, the items of the later one replace those of the
    // earlier one.
    items.clear();
    // Items without content are skipped, so those after them move up by one.
    for (const juce::XmlElement* item : control.element.getChildWithTagNameIterator("Item"))
        if (item->getFirstChildElement()) items.push_back(item->getAllSubText());
}

void LegacyControlReader::readSlider(const LegacyParameter& control, Definitions& definitions) {
    auto slider = control.makeRecord<ConnectableEditNumberSliderData>();
    slider.textStyle = legacyTextStyle(control.element, 13.0f);  // the number slider's own height
    append(definitions, slider, control.statedBounds());
}

}  // namespace Zel
