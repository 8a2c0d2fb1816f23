#pragma once

#include "ui/assets/PageAssets.h"
#include "ui/pages/ActionHandlerFactory.h"
#include "ui/pages/ComponentHolder.h"
#include "ui/pages/PageDescription.h"
#include "ui/touch/input/OverlaySupport.h"

namespace Zel {

// What stays the same for all controls of one component tree, which must not outlive the references.
struct ComponentBuildContext {
    NumericDataModel<juce::String>& dataModel;
    ActionHandlerFactory& actionHandlers;
    std::shared_ptr<const MergedDefinitions> definitions;
    std::shared_ptr<PageAssets> assets;
    OverlaySupport& overlaySupport;
};

// The first pass: starts decoding every picture that a control and its descendants name.
void registerComponentAssets(const ComponentDataVariant& data, const MergedDefinitions& definitions,
                             const juce::File& folder, PageAssets& assets);

// The second pass: builds the control, and its descendants as they become visible. The definitions must be
// within the PageLimits. Message thread.
std::unique_ptr<ComponentHolder> buildComponent(const ComponentBuildContext& context,
                                                const ComponentDataVariant& data, const BoundsData& bounds,
                                                const HandleRemapping& remapping);

// Both passes for a tab, whose root is scaled by a transform.
std::unique_ptr<ComponentHolder> buildComponentTree(const TabDescription& tab,
                                                    NumericDataModel<juce::String>& dataModel,
                                                    ActionHandlerFactory& actionHandlers,
                                                    OverlaySupport& overlaySupport);

}  // namespace Zel
