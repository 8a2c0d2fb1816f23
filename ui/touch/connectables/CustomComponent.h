#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/filmstrips/FilmStripFrame.h"
#include "ui/touch/records/CustomComponentData.h"
#include "ui/values/ImageAndColour.h"
#include "ui/values/OverlayAction.h"

namespace Zel {

// A composite control that a page file defines: a background that follows the focus, and actions for presses
// anywhere on it. The page builder adds its children.
class CustomComponent final : public ConnectableComponent, public TypedSignalListener<void> {
public:
    using Data = CustomComponentData;

    // What the definition says about the component itself.
    struct Settings {
        BackgroundData backgroundData;
        bool ignoreMousePresses = false;      // its children still take them
        bool disableCoarseDataWheel = false;  // for control surfaces
    };

    CustomComponent(const BoundsData& bounds, const Data& data, PageAssets& assets,
                    const ResolvedHandles& handles, OverlayActionList actions, const Settings& settings);
    ~CustomComponent() override;

    void paint(juce::Graphics& g) override;

    const bool disableCoarseDataWheel;

private:
    class BackgroundPainter {
    public:
        BackgroundPainter(const ImageAndColour& background, PageAssets& assets, Property<bool>& active);

        void paint(juce::Graphics& g) const;

    private:
        const juce::Colour colour;
        FilmStripFrame picture;
    };

    class InternalMouseListener final : public juce::MouseListener {
    public:
        explicit InternalMouseListener(CustomComponent& owner) : owner(owner) {}

        void mouseDown(const juce::MouseEvent&) override { owner.run(Data::Actions::MouseDown); }
        void mouseDoubleClick(const juce::MouseEvent&) override { owner.run(Data::Actions::DoubleClick); }

    private:
        CustomComponent& owner;
    };

    void run(Data::Actions kind);

    BackgroundPainter focussedBackground, unfocussedBackground;
    InternalMouseListener mouseListener{*this};
    const OverlayActionList actions;
};

}  // namespace Zel
