/*
 * Supplies one default record that serves every type of control, by holding the union of their
 * members, and merges a test's changes into a copy of it. PageTexts::child places the result in a
 * component's "data". A member that a new record type requires belongs in the defaults, so that
 * existing tests needn't name it.
 */
#pragma once

#include <nlohmann/json.hpp>

// The "data" of a control in a page file, with every member that any record requires. A test patches the
// members that it is about; null removes one.
inline nlohmann::json recordJson(const nlohmann::json& patch = nlohmann::json::object()) {
    // Parsed on the first call only and constant from then on, so one test's patch can't reach the
    // record of another.
    static const nlohmann::json common = nlohmann::json::parse(R"({
        "version": 1, "handleName": "Data", "actions": [], "withNumbers": false,
        "textStyle": {"version": 1, "colour": "ffffffff", "justification": "left", "case": "Original",
                      "font": {"version": 1, "name": "Roboto", "style": "Regular", "height": 12}},
        "onImage": "", "offImage": "", "numButtonsInGroup": 1, "buttonId": 1, "numIndicatorsInGroup": 1,
        "indicatorId": 1, "style": "Horizontal", "type": "Value", "gap": 0, "lineWidth": 2, "image": "",
        "filmStrip": "", "numFrames": 1, "showsTooltip": false, "direction": "Up", "inactive": "", "active": "",
        "path": "", "drawPath": false, "opacity": 1, "dataHandle": "Data", "horizLineGradient": true,
        "horizFillGradient": true, "fillZero": 0, "xPositionHandle": "X", "yPositionHandle": "Y",
        "backgroundInset": 2, "outlineThickness": 1, "knobType": "GenericNoLabel", "separatorType": 1,
        "colour": "ffffffff", "backgroundColour": "ff000000", "foregroundColour": "ffffffff",
        "lineColour": "ffffffff", "clipColour": "ffff0000", "lineColourStart": "ffffffff",
        "lineColourEnd": "ffffffff", "fillColourStart": "", "fillColourEnd": "", "outlineColour": "ffffffff",
        "envelopeType": "ADSR", "envelopeStyle": "WithoutHeader", "envelopeName": "", "scaleColour": "",
        "fillColour": "", "highlightColour": "", "handleWidth": 10, "handleHeight": 10, "handleShape": "Square",
        "handleLineWidth": 1, "handleLineColour": "", "handleFillColour": "ffffffff", "handleTextColour": "",
        "handleLineWidthOnPressed": 1, "handleLineColourOnPressed": "", "handleFillColourOnPressed": "",
        "handleTextColourOnPressed": "", "handleArrowLineColourOnPressed": "",
        "handleArrowFillColourOnPressed": "", "attackHandle": "A", "decayHandle": "D", "sustainHandle": "S",
        "releaseHandle": "R", "attackShapeHandle": "AS", "decayShapeHandle": "DS", "releaseShapeHandle": "RS"})");
    nlohmann::json record = common;
    // Nested objects merge too: {"textStyle": {"font": {"height": 20}}} changes the height and
    // keeps the font's name and the text's colour. Arrays are replaced whole. The patch itself
    // must be an object, since a null patch would make the entire record null; this is why the
    // default is an empty object.
    record.merge_patch(patch);
    return record;
}

// The names of the built-in types, in the order of ComponentDataVariant.
inline constexpr const char* recordTypeNames[] = {
    "GuiButton",      "GuiComboBox",    "Decorator",   "EditNumberSlider",
    "HaloDisplay",    "Image",          "Indicator",   "GuiKnob",
    "Meter",          "Path",           "Plotter",     "XYPad",
    "Button",         "ComboBox",       "Envelope",    "EnvelopeOverlay",
    "Focus",          "Knob",           "KnobOverlay", "Label",
    "MenuOverlay",    "NumericOverlay", "Separator",   "Slider",
    "TextEditOverlay"};
