#pragma once

#include <gtest/gtest.h>

#include "tests/support/ui/TestElement.h"
#include "tests/support/ui/TestPictures.h"
#include "tests/support/ui/TestWindow.h"
#include "ui/assets/FilmStripMemoryPainter.h"
#include "ui/assets/PageAssets.h"
#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/connectables/overlays/TouchConnectableOverlay.h"
#include "ui/touch/input/OverlaySupport.h"
#include "ui/touch/records/TouchOverlayData.h"

namespace Zel {

// Pictures by file name. Other names don't load.
struct PicturesInMemory final : AssetsCacheInterface {
    std::shared_ptr<FutureImage> getImage(const juce::File& file) override {
        return makeFuture([image = images[file.getFileName()]] { return image; });
    }
    std::shared_ptr<FutureFilmStrip> getFilmStripPainter(const juce::File& file, int numFrames) override {
        std::shared_ptr<FilmStripPainter::SharedInterface> painter;
        if (const juce::Image image = images[file.getFileName()]; image.isValid())
            painter = std::make_shared<FilmStripMemoryPainter>(image, numFrames);
        return makeFuture([painter] { return painter; });
    }

    std::map<juce::String, juce::Image> images;
};

// Builds controls in a test window as a page does.
struct ControlBench {
    using Area = juce::Rectangle<int>;

    // All of the record's handles are bound to `element`, except those in `otherElements`.
    template <class Control>
    Control& add(const typename Control::Data& data = {}, Area area = {100, 100}) {
        if (bounds.boundsType == BoundsData::BoundsType::Absolute) bounds.bounds = area.toFloat();
        ResolvedHandles handles;
        for (const juce::String& name : data.getHandleNames())
            handles.add(name, otherElements.contains(name) ? otherElements[name] : element);
        PageAssets assets(pictures);
        data.registerAssets(assets, juce::File::getSpecialLocation(juce::File::tempDirectory));

        if constexpr (std::is_base_of_v<TouchOverlayData, typename Control::Data>) {
            const OverlayActionList actions{
                {TouchConnectableOverlay::focusLostKind, [this](const juce::Component*) { ++closings; }}};
            controls.push_back(
                std::make_unique<Control>(bounds, data, assets, handles, actions, overlaySupport));
        } else {
            controls.push_back(std::make_unique<Control>(bounds, data, assets, handles));
        }
        controls.back()->parentActive.set(true);
        window.addChildComponent(*controls.back());
        juce::Desktop::getInstance().getAnimator().cancelAllAnimations(true);
        return static_cast<Control&>(*controls.back());
    }

    void tap(std::initializer_list<const char*> componentNames) {
        for (const char* name : componentNames) window.click(*findDescendant(window, name));
    }
    // Replaces the text of the number field at a point.
    void typeNumber(TestWindow::Point point, const juce::String& text) {
        window.doubleClick(point);
        window.type(text);
        window.pressKey(juce::KeyPress(juce::KeyPress::returnKey));
        HeadlessGui::runUntil([&] { return !findDescendant<juce::TextEditor>(window); });
    }
    juce::String labelTextOf(const juce::Component& control) {
        return findDescendant<juce::Label>(control)->getText();
    }

    TestWindow window;
    std::shared_ptr<TestElement> element = TestElement::make();
    std::map<juce::String, ElementPointer> otherElements;
    const std::shared_ptr<PicturesInMemory> pictures = std::make_shared<PicturesInMemory>();
    BoundsData bounds;
    NullOverlaySupport overlaySupport;
    int closings = 0;  // how often an overlay has run its close actions
    std::vector<std::unique_ptr<ConnectableComponent>> controls;
};

struct Controls : testing::Test, ControlBench {};

}  // namespace Zel
