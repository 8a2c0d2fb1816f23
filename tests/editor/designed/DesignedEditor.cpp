/*
 * Opens the plug-in's editor on the page files of the build and pairs its components with the
 * records they were made from. SetUp() loads the page description a second time for the tests, and
 * collectControls() walks it in step with the component tree to produce PlacedControl entries.
 * Tests pick from these entries, operate the controls through the window, and wait for the engine
 * and the labels to catch up. The entries point into the open editor and into page, so both must
 * outlive them.
 */
#include "tests/editor/designed/DesignedEditor.h"

#include "engine/instruments/fm/VO6Parameters.h"
#include "tests/support/Folders.h"
#include "ui/touch/connectables/CustomComponent.h"

namespace Zel {

namespace {

// Walks a definition and its components side by side, as the page builder made them.
void collectControls(const MergedDefinitions& definitions, const CustomComponentDefinition& definition,
                     juce::Component& parent, const HandleRemapping& inherited,
                     std::vector<PlacedControl>& found) {
    size_t count = 0;
    for (juce::Component* child : parent.getChildren()) {
        auto* const component = dynamic_cast<ConnectableComponent*>(child);
        // Skipped before counting, as a counted touch target would shift the pairing of all later
        // siblings.
        if (!component) continue;  // a touch target
        // A definition can be repeated, which lines up its components several times over. With
        // three components, the child at place 7 has record 7 % 3 = 1 and belongs to repeat 7 / 3
        // = 2, counted from 0.
        const size_t perRepeat = definition.componentsData.size(), place = count++;
        const ComponentDefinition& described = definition.componentsData[place % perRepeat];
        const HandleRemapping remapping(inherited, described.handleRemapping, int(place / perRepeat));

        PlacedControl control{component, &described.data, nullptr, {}, {}};
        for (const juce::String& name : recordOf(described.data).getHandleNames())
            control.handles.push_back(remapping.remap(name));
        for (const juce::String& name : described.bounds.additionalInvalidatingHandles)
            control.enablingHandles.push_back(remapping.remap(name));
        if (const auto* custom = control.as<CustomComponentData>()) {
            control.definition = definitions.at(custom->typeName).definition.get();
            // A custom component with actions is represented by what its Data handle maps to, and
            // parameterIndex() then looks at that.
            if (!control.definition->actions.empty()) control.handles = {remapping.remap("Data")};
        }
        found.push_back(control);
        // Passing on this level's remapping lets handles further down resolve through all the
        // levels above them.
        if (control.definition) collectControls(definitions, *control.definition, *child, remapping, found);
    }
}

// Showing a panel makes it build its contents, and hiding it again restores the view. The
// recursion comes afterwards, so that it also reaches panels which have only just been built.
void buildHiddenPanels(juce::Component& parent) {
    for (juce::Component* child : parent.getChildren()) {
        if (auto* panel = dynamic_cast<CustomComponent*>(child); panel && !panel->isVisible()) {
            panel->setVisible(true);
            panel->setVisible(false);
        }
        buildHiddenPanels(*child);
    }
}

}  // namespace

// For example, 12 for the handle "Parameter 12".
int PlacedControl::parameterIndex() const {
    const bool isParameter = !handles.empty() && handles.front().startsWith("Parameter ");
    return isParameter ? handles.front().getTrailingIntValue() : -1;
}

bool PlacedControl::showsName() const {
    const auto* const data = as<TouchConnectableLabelData>();
    return data && data->type == TouchConnectableLabelData::LabelType::Name;
}

bool PlacedControl::showsValue() const {
    const auto* const data = as<TouchConnectableLabelData>();
    return as<ConnectableEditNumberSliderData>() ||
           (data && data->type == TouchConnectableLabelData::LabelType::Value);
}

// The name must be one of the list's, as the search ends at a match.
int effectNamed(std::string_view name) {
    int type = 0;
    while (H3M::SlotEffects::types[type].name != name) ++type;
    return type;
}

void DesignedEditor::SetUp() {
    // The link must exist before load(), so that the plug-in finds the build's content in its
    // folder.
    std::filesystem::create_directory_symlink(builtContent(), content.folder.path("content"));
    page = InstalledPage::load().description;
    load();
    openEditor();
    ASSERT_TRUE(pageEditor());
}

std::vector<PlacedControl> DesignedEditor::allControls() {
    buildHiddenPanels(*editor);
    return builtControls();
}

// Starts at the first tab and takes the editor's first ConnectableComponent for that tab's root.
// Panels that haven't been built contribute themselves but no contents; allControls() builds them
// first.
std::vector<PlacedControl> DesignedEditor::builtControls() const {
    const juce::String& tab = page.pageData->tabs.begin()->second.componentName;
    std::vector<PlacedControl> found;
    collectControls(*page.definitions, *page.definitions->at(tab).definition,
                    *findDescendant<ConnectableComponent>(*editor), {}, found);
    return found;
}

std::vector<PlacedControl> DesignedEditor::controlsInSight() {
    std::vector<PlacedControl> controls = builtControls();
    // Asking the parent instead of the control itself admits a control whose sibling, such as a
    // touch target, takes the press. Something from elsewhere that covers the centre rules the
    // control out.
    std::erase_if(controls, [&](const PlacedControl& control) {
        return !control.component->isShowing() ||
               !control.component->getParentComponent()->isParentOf(
                   window.getComponentAt(window.centreOf(*control.component)));
    });
    return controls;
}

void DesignedEditor::showView(const juce::String& name) {
    window.click(control("Show " + name));
    EXPECT_TRUE(window.runUntil([&] { return control(name).isShowing(); }));
}

// Compares the end of the name, so whatever a program has in front of it doesn't matter. The first
// match wins.
void DesignedEditor::loadProgram(const juce::String& name) {
    for (int index = 0; index < plugin->getNumPrograms(); ++index)
        if (plugin->getProgramName(index).endsWith(name)) return plugin->setCurrentProgram(index);
    ADD_FAILURE() << "There is no program " << name;
}

void DesignedEditor::chooseEffect(int slot, int type) {
    namespace VO6 = H3M::VO6;
    // A slot's parameters are consecutive: the choice of the effect, then its values. Slot 2
    // begins at FxA + 2 * slotSize, and its first value is one further.
    const int choice = VO6::FxA + slot * VO6::slotSize;
    const auto& values = H3M::SlotEffects::describe()[size_t(type)];
    parameter(choice).setValue(H3M::SlotEffects::choices.fromStep(type));
    // The new names arrive some time after the choice. Values that the effect doesn't use must
    // have lost their names too, or those of the previous effect could pass for its own.
    EXPECT_TRUE(playUntil([&] {
        for (size_t value = 0; value < size_t(H3M::EffectSlot::valueCount); ++value) {
            const juce::String name = plugin->getFacade().getParameterName(choice + 1 + int(value));
            if (name != (value < values.size() ? values[value].name : "")) return false;
        }
        return true;
    }));
}

// The controls are gathered once, before the wait, so their components must stay in place during
// it.
std::string DesignedEditor::staleTexts() {
    const std::vector<PlacedControl> controls = builtControls();
    const PluginWrapper& facade = plugin->getFacade();
    juce::String stale;
    playUntil([&] {
        // Starts afresh on each pass, so that after a wait without success the result holds just
        // what the last pass found.
        stale.clear();
        for (const PlacedControl& control : controls) {
            const int index = control.parameterIndex();
            if (index < 0 || !(control.showsName() || control.showsValue())) continue;
            const juce::String due =
                control.showsName() ? facade.getParameterName(index) : facade.getParameterText(index);
            const juce::String shown = control.label()->getText();
            if (shown.trim() != due.trim()) stale << index << " shows " << shown << " for " << due << "\n";
        }
        return stale.isEmpty();
    });
    return stale.toStdString();
}

}  // namespace Zel
