#include "ui/pages/files/PageData.h"

#include "engine/util/WholeFile.h"
#include "plugin/facade/OutsideText.h"
#include "ui/pages/files/LegacyPageFile.h"
#include "ui/values/JsonArchive.h"

namespace Zel {

namespace {

juce::Rectangle<int> loadRectangle(JsonArchive& archive, const char* name) {
    juce::String text;
    loadString(archive, name, text);
    const auto area = juce::Rectangle<int>::fromString(text);
    return limitedRectangle(area.getX(), area.getY(), area.getWidth(), area.getHeight()).toNearestInt();
}

void loadOffsetInfo(JsonArchive& archive, OffsetInfo& info) {
    requireVersion(archive, 1);
    loadEnumByName(archive, "type", info.type);
    if (info.type == OffsetInfo::DescriptionType::PartialDescription) archive.load("offset", info.offset);
}

// Up to version 1 a tab brings its own definition, which joins those of the page.
void loadOwnDefinition(JsonArchive& archive, TabData& tab, PageData& page) {
    tab.componentName = page.unusedName(tab.tabName.isEmpty() ? "tab" : tab.tabName);
    tab.initialSize = {0, 0, 1280, 628};
    loadCustomComponentDefinition(archive, "componentDefinition",
                                  page.localComponentDefinitions[tab.componentName]);
}

void loadTab(JsonArchive& archive, PageData& page) {
    const uint32_t version = loadVersion(archive, 3);
    TabData tab;
    int32_t index = 0, subIndex = 0;
    loadString(archive, "tabName", tab.tabName);
    archive.load("fnKeyIndex", index);
    archive.load("fnKeySubIndex", subIndex);
    archive.loadList("xdialBoundsData", [&] { tab.xdialBounds.push_back(loadRectangle(archive, nullptr)); });
    if (version <= 1) {
        loadOwnDefinition(archive, tab, page);
    } else {
        loadString(archive, "componentName", tab.componentName);
        tab.initialSize = loadRectangle(archive, "initialSize");
    }
    if (version == 3) archive.load("scale", tab.scale);
    if (tab.scale < 0.05f || tab.scale > 8.0f) tab.scale = 1.0f;
    page.tabs[{uint32_t(index), uint32_t(subIndex)}] = std::move(tab);
}

void loadPageData(JsonArchive& archive, PageData& page) {
    requireVersion(archive, 1);
    loadComponentDefinitions(archive, "componentDefinitions", page);
    archive.loadOptionalList("replacementStrings",
                             [&] { loadMapEntry(archive, page.replacementStrings, loadStringList); });
    archive.loadOptional([&] { archive.load("useMacRepaintManager", page.useMacRepaintManager); });
    archive.loadObject("info", [&] { loadOffsetInfo(archive, page.info); });
    archive.loadList("tabs", [&] { archive.loadObject(nullptr, [&] { loadTab(archive, page); }); });
}

}  // namespace

PageData readPageDataFile(const juce::File& file) {
    if (file.hasFileExtension(".xml")) return readLegacyPageFile(file, file.getParentDirectory());
    const std::optional<std::string> text = H3M::readWholeFile(pathOf(file), PageLimits::fileBytes);
    if (!text) throw PageDataException("Page data file can't be read");
    return parsePageData(*text, file.getParentDirectory());
}

PageData parsePageData(std::string_view json, const juce::File& folder) {
    PageData page;
    page.folder = folder;
    JsonArchive archive(json);
    archive.loadObject("pageData", [&] { loadPageData(archive, page); });
    return page;
}

}  // namespace Zel
