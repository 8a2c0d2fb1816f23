#include "ui/pages/ComponentFactory.h"

#include <unordered_set>

#include "ui/pages/ControlTypes.h"
#include "ui/touch/connectables/CustomComponent.h"

namespace Zel {

namespace {

class AssetRegistration {
public:
    AssetRegistration(const MergedDefinitions& definitions, PageAssets& assets)
        : definitions(definitions), assets(assets) {}

    void add(const ComponentDataVariant& data, const juce::File& folder) {
        recordOf(data).registerAssets(assets, folder);
        if (const auto* custom = std::get_if<CustomComponentData>(&data))
            registerCustomComponentAssets(custom->typeName);
    }

private:
    void registerCustomComponentAssets(const juce::String& name) {
        if (!visited.insert(name).second) return;
        const auto found = definitions.find(name);
        if (found == definitions.end()) return;
        const auto& [definition, folder] = found->second;
        assets.addFilmStrip(1, definition->backgroundData.focussed.image, folder);
        assets.addFilmStrip(1, definition->backgroundData.unfocussed.image, folder);
        for (const ComponentDefinition& child : definition->componentsData) add(child.data, folder);
    }

    const MergedDefinitions& definitions;
    PageAssets& assets;
    std::unordered_set<juce::String> visited;
};

// The remapping inside a child. Most children add nothing, and share their parent's instead of copying it.
class ChildRemapping {
public:
    ChildRemapping(const HandleRemapping& parent, const HandleRemapping& child, int repeatIndex)
        : parent(parent) {
        if (!child.table.empty() || !child.patterns.empty()) extended.emplace(parent, child, repeatIndex);
    }

    const HandleRemapping& get() const { return extended ? *extended : parent; }

private:
    const HandleRemapping& parent;
    std::optional<HandleRemapping> extended;
};

void addChildren(ComponentHolder& parent, const CustomComponentDefinition& definition,
                 const ComponentBuildContext& context, const HandleRemapping& remapping) {
    for (int repeat = 0; repeat < int(definition.timesLaidOut()); ++repeat)
        for (const ComponentDefinition& child : definition.componentsData) {
            BoundsData placed = child.bounds;
            placed.bounds.setX(
                limitCoordinate(placed.bounds.getX() + float(repeat) * placed.bounds.getWidth()));
            parent.addChild(buildComponent(context, child.data, placed,
                                           ChildRemapping(remapping, child.handleRemapping, repeat).get()));
        }
}

// Builds the control of whichever record a variant holds.
struct ComponentBuilder {
    using Holder = std::unique_ptr<ComponentHolder>;

    template <class Record>
    Holder operator()(const Record& record) const {
        return buildFromList(record, ControlTypes());
    }

    Holder operator()(const CustomComponentData& record) const {
        const auto found = context.definitions->find(record.typeName);
        if (found == context.definitions->end()) return hold<ConnectableNullComponent>(bounds);
        return buildCustomComponent(record, *found->second.definition);
    }

    template <class Record, class Control, class... Others>
    Holder buildFromList(const Record& record, ControlList<Control, Others...>) const {
        if constexpr (!std::is_same_v<typename Control::Data, Record>)
            return buildFromList(record, ControlList<Others...>());
        else if constexpr (std::is_base_of_v<TouchOverlayData, Record>)
            return hold<Control>(bounds, record, *context.assets, handlesOf(record), actionsOf(record),
                                 context.overlaySupport);
        else
            return hold<Control>(bounds, record, *context.assets, handlesOf(record));
    }

    Holder buildCustomComponent(const CustomComponentData& record,
                                const CustomComponentDefinition& definition) const {
        const CustomComponent::Settings settings{definition.backgroundData, definition.ignoreMousePresses,
                                                 definition.disableCoarseDataWheel};
        auto control = std::make_unique<CustomComponent>(bounds, record, *context.assets, handlesOf(record),
                                                         actionsOf(definition), settings);
        return std::make_unique<ComponentHolder>(
            std::move(control),
            [context = context, remapping = remapping, &definition](ComponentHolder& parent) {
                addChildren(parent, definition, context, remapping);
            });
    }

    ResolvedHandles handlesOf(const ComponentDataBase& record) const {
        return resolveComponentHandles(record, bounds, context.dataModel, remapping);
    }

    OverlayActionList actionsOf(const TouchOverlayData& record) const {
        OverlayActionList list;
        for (const auto& action : record.actions) list.push_back(makeAction(action, remapping));
        return list;
    }

    OverlayActionList actionsOf(const CustomComponentDefinition& definition) const {
        OverlayActionList list;
        for (const auto& action : definition.actions)
            list.push_back(makeAction(action, ChildRemapping(remapping, action.handleRemapping, 0).get()));
        return list;
    }

    OverlayAction makeAction(const auto& action, const HandleRemapping& actionRemapping) const {
        return {int32_t(action.onAction),
                context.actionHandlers.createActionHandler(action, context.dataModel, actionRemapping)};
    }

    template <class Control, class... Arguments>
    static Holder hold(Arguments&&... arguments) {
        return std::make_unique<ComponentHolder>(
            std::make_unique<Control>(std::forward<Arguments>(arguments)...));
    }

    const ComponentBuildContext& context;
    const BoundsData& bounds;
    const HandleRemapping& remapping;
};

}  // namespace

void registerComponentAssets(const ComponentDataVariant& data, const MergedDefinitions& definitions,
                             const juce::File& folder, PageAssets& assets) {
    AssetRegistration(definitions, assets).add(data, folder);
}

std::unique_ptr<ComponentHolder> buildComponent(const ComponentBuildContext& context,
                                                const ComponentDataVariant& data, const BoundsData& bounds,
                                                const HandleRemapping& remapping) {
    return std::visit(ComponentBuilder{context, bounds, remapping}, data);
}

std::unique_ptr<ComponentHolder> buildComponentTree(const TabDescription& tab,
                                                    NumericDataModel<juce::String>& dataModel,
                                                    ActionHandlerFactory& actionHandlers,
                                                    OverlaySupport& overlaySupport) {
    BoundsData bounds;
    bounds.acceptsHWFocus = BoundsData::AcceptsFocus::Children;
    bounds.bounds = tab.tab->initialSize.toFloat();
    bounds.transform = juce::AffineTransform::scale(tab.tab->scale * tab.scale);

    const ComponentDataVariant root = CustomComponentData(tab.tab->componentName, "Invalid");
    const auto assets = std::make_shared<PageAssets>(tab.assets);
    registerComponentAssets(root, *tab.definitions, tab.folder, *assets);
    return buildComponent({dataModel, actionHandlers, tab.definitions, assets, overlaySupport}, root, bounds,
                          {});
}

}  // namespace Zel
