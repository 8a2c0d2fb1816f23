/*
 * Builds the JSON of page files from the inside out: actions, backgrounds and children go into
 * definitions, and these go with tabs into a page. Each builder fills in a complete default object
 * and, where it takes a patch, merges that last, so a test states only what differs. Tables become
 * lists of key and value objects through keysAndValues, in the sorted order of the maps.
 */
#pragma once

#include <map>
#include <string>
#include <vector>

#include "tests/support/ui/RecordTexts.h"

// The objects of a page file, each with the members that it must have. A patch changes or adds others; null
// removes one.
namespace PageTexts {

using nlohmann::json;
using Definitions = std::map<std::string, json>;
using Remapping = std::map<std::string, std::string>;

// The null check matters because merging a null patch would turn the whole object into null.
// Objects merge member by member, while an array in a patch replaces the old array entirely.
inline json patched(json object, const json& patch) {
    if (!patch.is_null()) object.merge_patch(patch);
    return object;
}

inline json keysAndValues(const auto& map) {
    json list = json::array();
    // The nested braces make an object: the entry "Data" to "Volume" becomes {"key": "Data",
    // "value": "Volume"}.
    for (const auto& [key, value] : map) list.push_back({{"key", key}, {"value", value}});
    return list;
}

inline json remapping(const Remapping& table) {
    return {{"version", 1}, {"map", keysAndValues(table)}};
}

// A child of that type and name, whose handle "Data" stands for the given one.
inline json child(const std::string& type, const std::string& name, const std::string& bounds = "0 0 10 10",
                  const std::string& handle = "", const json& dataPatch = json::object()) {
    // An empty handle gives an empty remapping, not one from "Data" to an empty text.
    return {
        {"version", 2},
        {"componentData", {{"version", 1}, {"name", name}, {"type", type}, {"data", recordJson(dataPatch)}}},
        {"handle remapping", remapping(handle.empty() ? Remapping() : Remapping{{"Data", handle}})},
        {"bounds",
         {{"version", 2},
          {"acceptsHWFocus", "Yes"},
          {"showWhenDataModelInvalid", "Show"},
          {"whenVisible", "Always"},
          {"boundsType", "Absolute"},
          {"bounds", bounds},
          {"additionalInvalidatingHandles", json::array()}}}};
}

// The patch applies to the outer "bounds" object, so a new position is its inner member:
// {"bounds": "5 5 20 20"} keeps the visibility settings.
inline json withBounds(const json& component, const json& boundsPatch) {
    return patched(component, {{"bounds", boundsPatch}});
}

inline json action(const std::string& handler, const std::string& additionalData = "",
                   const Remapping& table = {}) {
    return {
        {"version", 2},         {"onAction", "Mouse Down"},         {"handler", handler},
        {"handleName", "Data"}, {"additionalData", additionalData}, {"handle remapping", remapping(table)}};
}

inline json background(const std::string& colour, const std::string& image = "",
                       const std::string& focussedImage = "") {
    const json state = {{"version", 1}, {"colour", colour}, {"image", image}};
    // The two states share the colour and differ only in the image. Without a focussedImage the
    // focussed state has an empty image; it doesn't fall back to the other one.
    return {{"version", 1}, {"focussed", patched(state, {{"image", focussedImage}})}, {"unfocussed", state}};
}

inline json definition(const std::vector<json>& children = {}, const json& patch = {}) {
    // Since arrays are replaced, a patch with "componentsData" discards the children given here.
    return patched({{"version", 3},
                    {"actions", json::array()},
                    {"backgroundData", background("ff202020")},
                    {"ignoreMousePresses", false},
                    {"disableCoarseDataWheel", false},
                    {"componentsData", children}},
                   patch);
}

// The whole of an imported file.
inline json definitionsFile(const Definitions& definitions, const std::vector<std::string>& imports = {}) {
    return {{"componentDefinitions",
             {{"version", 2},
              {"importFiles", imports},
              {"localComponentDefinitions", keysAndValues(definitions)}}}};
}

inline json tab(const std::string& componentName, const std::string& size = "0 0 400 200", int index = 0,
                const json& patch = {}) {
    // The component's name also serves as the tab's title unless the patch changes "tabName".
    return patched({{"version", 3},
                    {"tabName", componentName},
                    {"fnKeyIndex", index},
                    {"fnKeySubIndex", 0},
                    {"xdialBoundsData", json::array()},
                    {"componentName", componentName},
                    {"initialSize", size},
                    {"scale", 1}},
                   patch);
}

// The whole of a page file. The patch applies to its "pageData".
inline json pageFile(const Definitions& definitions, const std::vector<json>& tabs = {tab("Main")},
                     const json& patch = {}) {
    json page = definitionsFile(definitions);
    // Adds these members beside "componentDefinitions"; the patch comes afterwards and can
    // therefore change or remove any of them.
    page.update(
        {{"version", 1}, {"info", {{"version", 1}, {"type", "CompleteDescription"}}}, {"tabs", tabs}});
    return {{"pageData", patched(page, patch)}};
}

// Has the shape of a patch for pageFile: merged there, it replaces the empty import list and keeps
// the version and the local definitions.
inline json importing(const std::vector<std::string>& names) {
    return {{"componentDefinitions", {{"importFiles", names}}}};
}

}  // namespace PageTexts
