#pragma once

#include <functional>

#include "ui/assets/AssetsCache.h"
#include "ui/binding/models/StandardModifiersDataModelInitialisationInterface.h"
#include "ui/pages/files/MergedDefinitions.h"
#include "ui/pages/files/PageData.h"

namespace Zel {

// Room for what a control surface remembers about a tab. Nothing here uses it.
struct FocusMemory {
    uint64_t words[2] = {};
};

// What one tab is built from. The default one has no tab.
struct TabDescription {
    std::shared_ptr<AssetsCacheInterface> assets;
    juce::File folder;
    juce::String name;
    int offset = 0;
    TabIndex tabIndex;
    std::shared_ptr<const TabData> tab;
    std::shared_ptr<const MergedDefinitions> definitions;
    std::shared_ptr<FocusMemory> focusMemory;
    float scale = 1.0f;
};

// Everything that editors need to build their page. The processor loads it once and keeps it; copies share
// all but the scale, so local values outlive an editor. Message thread, once it is loaded.
struct PageDescription final : StandardModifiersDataModelInitialisationInterface {
    bool isValid() const { return assets && pageData && definitions && focusMemory; }
    PageDescription withScale(float newScale) const;

    // In the order of their indices. Entries that no tab describes are skipped.
    void forEachTab(const std::function<void(TabIndex, const TabDescription&)>& visit) const;
    TabDescription getTabDescription(TabIndex index) const;
    std::shared_ptr<FocusMemory> getFocusMemory(TabIndex index) const;

    std::shared_ptr<const ReplacementStrings> getReplacementStrings() const override;
    std::shared_ptr<LocalStorageInterface> getLocalStorage() const override { return localStorage; }

    std::shared_ptr<AssetsCacheInterface> assets;
    std::shared_ptr<const PageData> pageData;
    std::shared_ptr<const MergedDefinitions> definitions;
    std::shared_ptr<std::map<TabIndex, FocusMemory>> focusMemory;
    std::shared_ptr<SimpleLocalStorage> localStorage;
    float scale = 1.0f;
};

// Reads a page file and its imports, but no pictures. The result is not valid if the file is missing or
// damaged, or if its tabs exceed the PageLimits. Any thread.
PageDescription loadPageDescription(const juce::File& file, float scale);
PageDescription describePage(PageData data, float scale);

// The page that the plug-in shows, from the pages folder of its content.
struct InstalledPage {
    static InstalledPage load();

    PageDescription description;
    float pageFileScale = 1.0f;  // a page for the touch screen is shrunk for the desktop
};

}  // namespace Zel
