#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/records/touch/TouchConnectableFocusComponentData.h"

namespace Zel {

// A rounded frame with a fill inside it.
class TouchFocusComponent final : public juce::Component {
public:
    explicit TouchFocusComponent(const TouchConnectableFocusComponentData& data) : data(data) {}

    void paint(juce::Graphics& g) override;

private:
    const TouchConnectableFocusComponentData data;
};

// The frame as a control. Pages usually show it only while its parent has the focus.
class TouchConnectableFocusComponent final : public ConnectableComponent {
public:
    using Data = TouchConnectableFocusComponentData;

    TouchConnectableFocusComponent(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                   const ResolvedHandles& handles);

    void resized() override { frame.setBounds(getLocalBounds()); }

private:
    TouchFocusComponent frame;
};

}  // namespace Zel
