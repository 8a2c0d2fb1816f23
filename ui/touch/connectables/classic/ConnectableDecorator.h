#pragma once

#include "ui/touch/buttons/TouchImageComponent.h"
#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/records/classic/ConnectableDecoratorData.h"

namespace Zel {

// The arrow beside a menu. Its element only decides whether it is shown.
class ConnectableDecorator final : public ConnectableComponent {
public:
    using Data = ConnectableDecoratorData;

    ConnectableDecorator(const BoundsData& bounds, const Data& data, PageAssets&,
                         const ResolvedHandles& handles)
        : ConnectableComponent(data.name, handles, bounds),
          arrow(data.backgroundColour, data.foregroundColour) {
        if (data.type == Data::DecoratorType::DownArrow) addAndMakeVisible(arrow);
    }

    void resized() override { arrow.setBounds(getLocalBounds()); }

private:
    TouchDownArrowImageComponent arrow;
};

}  // namespace Zel
