/*
 * Puts a page together from its data and hands out one tab of it at a time. describePage fills the
 * fields in a fixed order, because forEachTab and getTabDescription give nothing until everything
 * that isValid checks is set. A page that can't be read or that exceeds the limits comes out of
 * loadPageDescription as a default description, not as an exception. Pointers to a tab, to focus
 * memory or to the replacement strings share ownership of the whole that they lie in, so they stay
 * good after the description is gone.
 */
#include "ui/pages/PageDescription.h"

#include "plugin/facade/ContentFolders.h"
#include "plugin/facade/OutsideText.h"

namespace Zel {

PageDescription PageDescription::withScale(float newScale) const {
    PageDescription scaled = *this;
    scaled.scale = newScale;
    return scaled;
}

void PageDescription::forEachTab(const std::function<void(TabIndex, const TabDescription&)>& visit) const {
    if (!isValid()) return;
    for (const auto& [index, data] : pageData->tabs)
        if (const TabDescription description = getTabDescription(index); description.tab)
            visit(index, description);
}

TabDescription PageDescription::getTabDescription(TabIndex index) const {
    if (!isValid()) return {};
    // A partial description is read from its entry at {0, 0} whatever index is asked for. With an
    // info.offset of 8, index 3 gets the name "4" and the offset 24.
    const bool isPartial = pageData->info.type == OffsetInfo::DescriptionType::PartialDescription;
    const auto found = pageData->tabs.find(isPartial ? TabIndex{0, 0} : index);
    if (found == pageData->tabs.end()) return {};
    return {.assets = assets,
            .folder = pageData->folder,
            .name = isPartial ? juce::String(index.index + 1) : found->second.tabName,
            .offset = isPartial ? int(index.index * uint32_t(pageData->info.offset)) : 0,
            .tabIndex = index,
            .tab = {pageData, &found->second},
            .definitions = definitions,
            .focusMemory = getFocusMemory(index),
            .scale = scale};
}

std::shared_ptr<FocusMemory> PageDescription::getFocusMemory(TabIndex index) const {
    if (!focusMemory) return nullptr;
    // The first request for an index creates its entry. Later insertions don't move it, so earlier
    // pointers stay good.
    return {focusMemory, &(*focusMemory)[index]};
}

std::shared_ptr<const ReplacementStrings> PageDescription::getReplacementStrings() const {
    if (!pageData) return nullptr;
    return {pageData, &pageData->replacementStrings};
}

PageDescription describePage(PageData data, float scale) {
    PageDescription page;
    page.pageData = std::make_shared<const PageData>(std::move(data));
    page.definitions = std::make_shared<const MergedDefinitions>(mergeDefinitions(page.pageData));
    page.focusMemory = std::make_shared<std::map<TabIndex, FocusMemory>>();
    page.localStorage = std::make_shared<SimpleLocalStorage>();
    page.scale = scale;

    ControlMeasurement controls(*page.definitions);
    // This cache only makes the page valid, so that forEachTab visits its tabs. Its successor gets
    // the memory that the controls leave over.
    page.assets = std::make_shared<AssetsCache>();
    page.forEachTab([&](TabIndex, const TabDescription& tab) { controls.addTab(tab.tab->componentName); });
    if (!controls.isWithinLimits()) return {};
    page.assets = std::make_shared<AssetsCache>(PictureMemory(PageLimits::memory - controls.getMemory()));
    return page;
}

PageDescription loadPageDescription(const juce::File& file, float scale) {
    try {
        return describePage(readPageDataFile(file), scale);
    } catch (const std::exception&) {
        return {};
    }
}

InstalledPage InstalledPage::load() {
    // The first file that exists is taken even if it then fails to load.
    const std::pair<const char*, float> candidates[] = {{"GUI-Popout.json", 1.0f}, {"TUI.json", 0.57f}};
    const juce::File folder = pagesFolder();
    for (const auto& [name, pageFileScale] : candidates) {
        const juce::File file = folder.getChildFile(name);
        std::error_code error;
        if (std::filesystem::is_regular_file(pathOf(file), error))
            return {loadPageDescription(file, 1.0f), pageFileScale};
    }
    return {};
}

}  // namespace Zel
