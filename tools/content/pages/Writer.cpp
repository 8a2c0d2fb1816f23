#include "tools/content/pages/Writer.h"

#include <map>

namespace Pages {

namespace {

using nlohmann::json;

std::string colourText(juce::Colour colour) {
    return colour.toDisplayString(true).toStdString();
}

std::string boundsText(Area area) {
    return (area * unitsPerPixel).toString().toStdString();
}

std::string fileName(const Picture& picture) {
    return picture.name + ".png";
}

Area areaOf(Point position, const Picture& picture) {
    return {position.x, position.y, picture.width, picture.height};
}

json emptyRemapping() {
    return {{"version", 1}, {"map", json::array()}};
}

json describe(const TextStyle& style, Align align) {
    constexpr const char* words[] = {"left", "horizontallyCentred", "right"};
    const json font = {{"version", 1},
                       {"name", style.family},
                       {"style", style.weight},
                       {"height", style.height * unitsPerPixel}};
    return {{"version", 1},
            {"font", font},
            {"colour", colourText(style.colour)},
            {"justification", std::string("verticallyCentred ") + words[int(align)]},
            {"case", "Original"}};
}

Control control(const std::string& type, Area area, json data, std::vector<Picture> pictures = {}) {
    const json bounds = {{"version", 2},
                         {"acceptsHWFocus", "No"},
                         {"showWhenDataModelInvalid", "Show"},
                         {"whenVisible", "Always"},
                         {"boundsType", "Absolute"},
                         {"bounds", boundsText(area)},
                         {"additionalInvalidatingHandles", json::array()}};
    return {{{"version", 2},
             {"componentData", {{"version", 1}, {"name", type}, {"type", type}, {"data", std::move(data)}}},
             {"handle remapping", emptyRemapping()},
             {"bounds", bounds}},
            std::move(pictures),
            nullptr};
}

json labelData(const char* type, const TextStyle& style, Align align, const Handle& handle) {
    return {{"version", 1}, {"textStyle", describe(style, align)}, {"type", type}, {"handleName", handle}};
}

// At a sensitivity of 1, a drag of 250 units moves through the whole range.
Control draggable(Area area, const Picture& strip, const Handle& handle, int sensitivityScale) {
    return control("GuiKnob", area,
                   {{"version", 3},
                    {"sliderStyle", "HorizontalVertical"},
                    {"sensitivityScale", sensitivityScale},
                    {"filmStrip", fileName(strip)},
                    {"numFrames", strip.frameCount},
                    {"showsTooltip", false},
                    {"handleName", handle}},
                   {strip});
}

json describe(const Definition& definition) {
    json actions = json::array(), children = json::array();
    if (definition.click == Definition::Click::OpensMenu)
        actions.push_back({{"version", 2},
                           {"onAction", "Mouse Down"},
                           {"handler", "Show Overlay"},
                           {"handleName", "Data"},
                           {"additionalData", "menu overlay"},
                           {"handle remapping", emptyRemapping()}});
    for (const Control& child : definition.children) children.push_back(child.description);
    const json background = {{"version", 1}, {"colour", colourText(definition.background)}, {"image", ""}};
    return {{"version", 3},
            {"actions", actions},
            {"backgroundData", {{"version", 1}, {"focussed", background}, {"unfocussed", background}}},
            {"ignoreMousePresses", definition.click == Definition::Click::PassesThrough},
            {"disableCoarseDataWheel", false},
            {"repeats", definition.repeats},
            {"componentsData", children}};
}

// Everything that a definition needs, once.
struct Inventory {
    void collect(const Definition& definition) {
        if (!definitions.emplace(definition.name, &definition).second) return;
        for (const Control& child : definition.children) {
            for (const Picture& picture : child.pictures) pictures.emplace(picture.name, &picture);
            if (child.definition) collect(*child.definition);
        }
    }

    json describeFile(Definition::File file, json imports = json::array()) const {
        json list = json::array();
        for (const auto& [name, definition] : definitions)
            if (definition->file == file) list.push_back({{"key", name}, {"value", describe(*definition)}});
        return {{"version", 2}, {"importFiles", imports}, {"localComponentDefinitions", list}};
    }

    std::map<std::string, const Definition*> definitions;
    std::map<std::string, const Picture*> pictures;
};

bool writePicture(const Picture& picture, const juce::File& folder) {
    const int width = picture.width * unitsPerPixel, height = picture.height * unitsPerPixel;
    juce::Image strip(juce::Image::ARGB, width, height * picture.frameCount, true, juce::SoftwareImageType());
    for (int frame = 0; frame < picture.frameCount; ++frame) {
        juce::Graphics g(strip.getClippedImage({0, frame * height, width, height}));
        g.addTransform(juce::AffineTransform::scale(unitsPerPixel));
        picture.draw(g, areaOf({}, picture).toFloat(), frame);
    }
    juce::MemoryOutputStream png;
    return juce::PNGImageFormat().writeImageToStream(strip, png) &&
           folder.getChildFile(fileName(picture)).replaceWithData(png.getData(), png.getDataSize());
}

}  // namespace

Control& Control::named(const std::string& name) {
    description["componentData"]["name"] = name;
    return *this;
}

Control& Control::map(const std::string& word, const Handle& handle) {
    description["handle remapping"]["map"].push_back({{"key", word}, {"value", handle}});
    return *this;
}

Control& Control::onlyFor(int first, int last, int count, const Handle& handle) {
    using std::to_string;
    const std::string band = first == last ? "IndexedEnabling/" + to_string(first)
                                           : "RangedEnabling/" + to_string(first) + "/" + to_string(last);
    const std::string modifier = band + "/" + to_string(count) + "/";
    description["bounds"]["additionalInvalidatingHandles"].push_back(modifier + handle);
    return map(modifier + "*", "*");  // the handle behind the modifier may be a word
}

Control& Control::onlyIfNamed(const Handle& handle) {
    description["componentData"]["data"]["handleName"] = handle;
    description["bounds"]["showWhenDataModelInvalid"] = "HideOnInvalidName";
    return *this;
}

Handle parameter(int index) {
    return "Parameter " + std::to_string(index);
}

Handle repeatedParameter(int firstIndex, int step) {
    return "Parameter {Increment: Base " + std::to_string(firstIndex) + ", Step " + std::to_string(step) +
           "}";
}

Handle constant(const std::string& name, const std::string& value, int count) {
    const std::string range = "0 " + std::to_string(count - 1);
    return "Fixed/displayRange " + range + " valueRange " + range +
           " fineIncrement 1 coarseIncrement 1 defaultValue 0 displayString '' name '" + name + "' value " +
           value;
}

Control custom(Point position, Definition definition) {
    Control result = control(definition.name, {position.x, position.y, definition.width, definition.height},
                             {{"version", 1}, {"handleName", "Invalid"}});
    result.definition = std::make_shared<const Definition>(std::move(definition));
    return result;
}

Control text(Area area, const TextStyle& style, Align align, const std::string& words) {
    json data = labelData("Text", style, align, "Local/1/Text");  // it is empty without a valid handle
    data["text"] = words;
    return control("Label", area, data);
}

Control nameLabel(Area area, const TextStyle& style, Align align, const Handle& handle) {
    return control("Label", area, labelData("Name", style, align, handle));
}

Control valueLabel(Area area, const TextStyle& style, Align align, const Handle& handle) {
    return control("Label", area, labelData("Value", style, align, handle));
}

Control number(Area area, const TextStyle& style, Align align, const Handle& handle) {
    return control(
        "EditNumberSlider", area,
        {{"version", 2}, {"textStyle", describe(style, align)}, {"editable", true}, {"handleName", handle}});
}

Control plate(Area area, juce::Colour colour) {
    return control("Image", area, {{"version", 1}, {"colour", colourText(colour)}, {"image", ""}});
}

Control image(Point position, const Picture& picture) {
    return control("Image", areaOf(position, picture),
                   {{"version", 1}, {"colour", colourText({})}, {"image", fileName(picture)}}, {picture});
}

Control image(Point position, const Picture& strip, const Handle& frame) {
    return control("Image", areaOf(position, strip),
                   {{"version", 2},
                    {"imageType", "FilmStrip"},
                    {"colour", colourText({})},
                    {"image", fileName(strip)},
                    {"numFrames", strip.frameCount},
                    {"handleName", frame}},
                   {strip});
}

Control knob(Point position, const Picture& strip, const Handle& handle) {
    return draggable(areaOf(position, strip), strip, handle, unitsPerPixel);
}

Control dragArea(Area area, const Handle& handle) {
    return draggable(area, {"nothing", 1, 1, [](auto&&...) {}}, handle,
                     juce::roundToInt(area.getWidth() * unitsPerPixel / 250.0));
}

Control button(Point position, const ButtonFaces& faces, int index, int count, const Handle& handle) {
    return control("GuiButton", areaOf(position, faces.off),
                   {{"version", 2},
                    {"onImage", fileName(faces.on)},
                    {"offImage", fileName(faces.off)},
                    {"numButtonsInGroup", count},
                    {"buttonId", index},
                    {"gestureBehaviour", "Instant"},
                    {"handleName", handle}},
                   {faces.off, faces.on});
}

Control meter(Point position, const ButtonFaces& faces, const char* direction, const Handle& handle,
              const Handle& heldPeak) {
    return control("Meter", areaOf(position, faces.off),
                   {{"version", 3},
                    {"direction", direction},
                    {"invert", false},
                    {"inactiveImage", fileName(faces.off)},
                    {"peakImage", fileName(faces.on)},
                    {"rmsImage", ""},
                    {"peakHandle", handle},
                    {"rmsHandle", "Invalid"},
                    {"peakHoldHandle", heldPeak},
                    {"peakHoldSize", heldPeak == "Invalid" ? 0 : 2 * unitsPerPixel},
                    {"peakHoldColour", colourText(Palette::caption)}},
                   {faces.off, faces.on});
}

Control envelope(Area area, juce::Colour colour) {
    constexpr int handleSize = 36, handleLineWidth = 3,
                  lineWidth = 4;  // units; the letters have a fixed size
    const std::string tint = colourText(colour), none = colourText({});
    return control("Envelope", area,
                   {{"version", 1},
                    {"envelopeType", "ADSR"},
                    {"envelopeStyle", "WithoutHeader"},
                    {"envelopeName", ""},
                    {"backgroundColour", none},
                    {"scaleColour", none},
                    {"lineColour", tint},
                    {"fillColour", colourText(colour.withAlpha(0.2f))},
                    {"highlightColour", colourText(colour.withAlpha(0.2f))},
                    {"lineWidth", lineWidth},
                    {"handleWidth", handleSize},
                    {"handleHeight", handleSize},
                    {"handleShape", "Circle"},
                    {"handleLineWidth", handleLineWidth},
                    {"handleLineColour", tint},
                    {"handleFillColour", colourText(Palette::well)},
                    {"handleTextColour", tint},
                    {"handleLineWidthOnPressed", 1},
                    {"handleLineColourOnPressed", colourText(Palette::text)},
                    {"handleFillColourOnPressed", tint},
                    {"handleTextColourOnPressed", colourText(Palette::well)},
                    {"handleArrowLineColourOnPressed", none},
                    {"handleArrowFillColourOnPressed", none},
                    {"attackHandle", "Attack"},
                    {"decayHandle", "Decay"},
                    {"sustainHandle", "Sustain"},
                    {"releaseHandle", "Release"},
                    {"attackShapeHandle", "Invalid"},
                    {"decayShapeHandle", "Invalid"},
                    {"releaseShapeHandle", "Invalid"},
                    {"forceHideShapeHandles", true},
                    {"forceCurveShape", 0.2}});
}

juce::StringArray writePage(const Definition& tab, const juce::File& folder) {
    Inventory inventory;
    inventory.collect(tab);
    const json tabData = {{"version", 3},
                          {"tabName", tab.name},
                          {"fnKeyIndex", 0},
                          {"fnKeySubIndex", 0},
                          {"xdialBoundsData", json::array()},
                          {"componentName", tab.name},
                          {"initialSize", boundsText({tab.width, tab.height})},
                          {"scale", 1.0 / unitsPerPixel}};
    const json imports = json::array({"Controls.json", "Panels.json"});
    const json page = {{"version", 1},
                       {"componentDefinitions", inventory.describeFile(Definition::Page, imports)},
                       {"info", {{"version", 1}, {"type", "CompleteDescription"}}},
                       {"tabs", json::array({tabData})}};

    juce::StringArray written;
    const auto write = [&](const char* name, const char* key, const json& content) {
        written.add(name);
        return folder.getChildFile(name).replaceWithText(json{{key, content}}.dump());
    };
    bool isWritten =
        folder.createDirectory() && write("GUI-Popout.json", "pageData", page) &&
        write("Panels.json", "componentDefinitions", inventory.describeFile(Definition::Panels)) &&
        write("Controls.json", "componentDefinitions", inventory.describeFile(Definition::Controls));
    for (const auto& [name, picture] : inventory.pictures) {
        written.add(fileName(*picture));
        isWritten = isWritten && writePicture(*picture, folder);
    }
    return isWritten ? written : juce::StringArray();
}

}  // namespace Pages
