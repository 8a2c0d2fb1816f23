/*
 * Builds page data from the XML of a legacy file. Panels with the same "XOffset" form one column,
 * which is a tab: the first of them creates it, and each is placed in it as a use of an inner
 * definition that holds the panel's controls. The tabs get their height last, because it is the
 * lowest edge found among all panels. A file that can't be read or has no "Panels" element ends in
 * a PageDataException.
 */
#include "ui/pages/files/LegacyPageFile.h"

#include "engine/util/WholeFile.h"
#include "plugin/facade/GuardedXml.h"
#include "plugin/facade/OutsideText.h"
#include "ui/pages/files/LegacyControlReader.h"

namespace Zel {

namespace {

class LegacyPanelReader {
public:
    LegacyPanelReader(PageData& page, juce::Colour pageColour) : page(page), pageColour(pageColour) {}

    void read(const juce::XmlElement& panel) {
        const int number = panel.getIntAttribute("number");
        // Subnumbers above 4 count as 4, so 7 gives 3, and a missing one gives 0.
        const int64_t sub = std::min<int64_t>(panel.getIntAttribute("subnumber", 1), 4) - 1;
        if (number < 1 || number > 32) return;
        // The panel takes its size from this picture and is left out without it.
        const auto background = controls.sizeOfImage(childText(panel, "Background"));
        if (!background) return;

        juce::String name = panel.getStringAttribute("name");
        // Number 3 without a subnumber becomes "Panel 3,1".
        if (name.isEmpty()) name << "Panel " << number << "," << int(sub + 1);
        const auto bounds = limitedRectangle(0, childInteger(panel, "YOffset"), background->getWidth(),
                                             background->getHeight());
        maxHeight = std::max(maxHeight, limitCoordinate(bounds.getBottom()));

        const auto [column, isNew] = columns.try_emplace(childInteger(panel, "XOffset"));
        // The first panel of a column decides the index, name and width of the tab. Later ones add
        // their contents but change none of these.
        if (isNew)
            column->second = &addTab({uint32_t(number - 1), uint32_t(sub)}, name, int(bounds.getWidth()));
        CustomComponentData use(addPanelDefinition(panel, name), "Invalid");
        use.name = name;
        controls.append(column->second->componentsData, use, bounds).bounds.acceptsHWFocus =
            BoundsData::AcceptsFocus::No;
    }

    void giveTabsTheSameHeight() {
        for (auto& [index, tab] : page.tabs) tab.initialSize.setHeight(int(maxHeight));
    }

private:
    CustomComponentDefinition& addTab(TabIndex index, const juce::String& name, int width) {
        // Panels may share a name, and the stars keep one definition from overwriting another. The
        // tab itself still shows the plain name.
        const juce::String definitionName = page.unusedName(name);
        page.tabs[index] = {definitionName, {0, 0, width, 0}, {}, name};
        CustomComponentDefinition& column = page.localComponentDefinitions[definitionName];
        column.backgroundData = {{pageColour, {}}, {pageColour, {}}};
        return column;
    }

    // Returns the name of the definition.
    juce::String addPanelDefinition(const juce::XmlElement& panel, const juce::String& name) {
        juce::String innerName = page.unusedName(name + " (inner)");
        CustomComponentDefinition& inner = page.localComponentDefinitions[innerName];
        inner.backgroundData = {{pageColour, childText(panel, "BackgroundSelected")},
                                {pageColour, childText(panel, "Background")}};
        inner.componentsData = controls.readControls(panel);
        return innerName;
    }

    PageData& page;
    const juce::Colour pageColour;
    // One reader serves all panels, so the limit on controls holds for the whole file and a shared
    // picture is measured once.
    LegacyControlReader controls{page};
    // The pointers lead into page.localComponentDefinitions, whose elements stay in place while
    // inner definitions are inserted.
    std::map<int, CustomComponentDefinition*> columns;  // by "XOffset"
    float maxHeight = 0.0f;
};

}  // namespace

PageData readLegacyPageFile(const juce::File& file, const juce::File& folder) {
    // An unreadable file becomes an empty text, which then fails in the parser like any malformed
    // one.
    return parseLegacyPage(H3M::readWholeFile(pathOf(file), PageLimits::fileBytes).value_or(""), folder);
}

PageData parseLegacyPage(std::string_view xml, const juce::File& folder) {
    const std::unique_ptr<juce::XmlElement> document = parseGuardedXml(xml);
    const juce::XmlElement* panels = document ? document->getChildByName("Panels") : nullptr;
    if (!panels) throw PageDataException("XML file is invalid");

    PageData page;
    // The folder has to be set before the first panel is read, because picture names are resolved
    // against it.
    page.folder = folder;
    LegacyPanelReader reader(page, childColour(*panels, "BackgroundColor"));
    for (const juce::XmlElement* panel : panels->getChildWithTagNameIterator("Panel")) reader.read(*panel);
    reader.giveTabsTheSameHeight();
    return page;
}

}  // namespace Zel
