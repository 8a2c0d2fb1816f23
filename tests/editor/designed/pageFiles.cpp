// Mistakes in page files are silent, so these tests question the editor that was built from them.
#include "editor/style/Fonts.h"
#include "engine/instruments/fm/VO6Parameters.h"
#include "tests/editor/designed/DesignedEditor.h"
#include "ui/assets/ImageFiles.h"

namespace Zel {
namespace {

namespace VO6 = H3M::VO6;
using H3M::SlotEffects::typeCount;

// A custom component counts if it has actions of its own; otherwise the controls inside it are
// listed separately.
bool takesInput(const PlacedControl& control) {
    return control.as<ConnectableKnobData>() || control.as<ConnectableButtonData>() ||
           control.as<ConnectableEditNumberSliderData>() ||
           (control.definition && !control.definition->actions.empty());
}

TEST_F(DesignedEditor, EveryHandleIsValidAndEveryControlLiesInsideItsParent) {
    DrexPluginDataModel model(&plugin->getQueues(), &plugin->getFacade());
    model.initialise(page);
    const auto isValid = [&](const juce::String& handle) {
        const ElementPointer element = model.getElement(handle);
        return element && element->isValid();
    };
    for (const PlacedControl& control : allControls()) {
        for (const juce::String& handle : control.handles)
            EXPECT_TRUE(handle == "Invalid" || isValid(handle)) << handle;
        for (const juce::String& handle : control.enablingHandles) {
            // Strips what is wrapped around the inner handle: "X/3/Parameter 12" becomes
            // "3/Parameter 12" here, and then "Parameter 12" without the leading digits and
            // slashes.
            const juce::String inner = handle.fromFirstOccurrenceOf("/", false, false);
            EXPECT_TRUE(model.getElement(handle) && isValid(inner.trimCharactersAtStart("0123456789/")))
                << handle;
        }
        const juce::Component &component = *control.component, &parent = *component.getParentComponent();
        EXPECT_FALSE(component.getBounds().isEmpty());
        // A component's bounds are relative to its parent, so they compare directly with the
        // parent's local bounds.
        EXPECT_TRUE(parent.getLocalBounds().contains(component.getBounds()))
            << component.getName() << " in " << parent.getName();
    }
}

TEST_F(DesignedEditor, EveryPictureDecodesAndFillsItsControl) {
    // The frames of a picture lie below one another: a control of 40 by 40 with 64 frames needs a
    // picture of 40 by 2560. An empty name means that the control has no such picture.
    const auto check = [&](const PlacedControl& control, const juce::String& name, int frameCount) {
        if (name.isEmpty()) return;
        const juce::Image picture = loadImageAsset(page.pageData->folder.getChildFile(name));
        ASSERT_TRUE(picture.isValid()) << name;
        // This one has to decode, but its size is free.
        if (name == "nothing.png") return;
        EXPECT_EQ(picture.getWidth(), control.component->getWidth()) << name;
        EXPECT_EQ(picture.getHeight(), control.component->getHeight() * frameCount) << name;
    };
    for (const PlacedControl& control : allControls()) {
        if (const auto* knob = control.as<ConnectableKnobData>())
            check(control, knob->filmStrip, knob->numFrames);
        if (const auto* image = control.as<ConnectableImageComponentData>())
            check(control, image->image, control.handles.empty() ? 1 : int(image->numFrames));
        if (const auto* button = control.as<ConnectableButtonData>())
            for (const juce::String& name : {button->onImage, button->offImage}) check(control, name, 1);
        if (const auto* meter = control.as<ConnectableMeterData>())
            for (const juce::String& name : {meter->inactiveImage, meter->peakImage}) check(control, name, 1);
    }
}

TEST_F(DesignedEditor, APressAtTheCentreOfSomeControlWritesEveryParameter) {
    std::set<int> written;
    const auto tryControl = [&](const PlacedControl& control) {
        const int index = control.parameterIndex();
        const TestWindow::Point centre = window.centreOf(*control.component);
        const juce::Component* const hit = window.getComponentAt(centre);
        // A failed assertion leaves this lambda alone: the parameter then isn't noted as written,
        // and the test goes on with the next control.
        ASSERT_TRUE(hit == control.component || control.component->isParentOf(hit)) << index;
        written.insert(index);
        if (control.definition) return;  // a list opens a window, which the standalone program's test tries

        const auto* const button = control.as<ConnectableButtonData>();
        // The wait below looks for a departure from this value, so it must be one that the press
        // changes: 1 for a button whose id is 0, and 0 for the rest.
        const float start = button && button->buttonId == 0 ? 1.0f : 0.0f;
        parameter(index).setValue(start);
        // Lets the start value take effect before the gesture, so that its late arrival can't
        // interfere with the change being waited for.
        processBlock();
        plugin->getQueues().processAll();
        // The drag goes upwards because the control starts at its lowest value, from which a
        // downward drag would change nothing.
        button ? window.click(centre) : window.drag(centre, centre.translated(0, -200), 2);
        EXPECT_TRUE(playUntil([&] { return parameter(index).getValue() != start; })) << index;
    };
    const auto tryView = [&] {
        for (const PlacedControl& control : controlsInSight())
            if (takesInput(control) && control.parameterIndex() >= 0) tryControl(control);
    };
    for (const char* view : views) {
        showView(view);
        tryView();
    }
    for (const char* effect : {"MultiTapDelay", "ParametricEQ"}) {  // one fills the dials, the other the rows
        // All slots get the effect, because the value controls of a slot depend on the effect
        // chosen in it.
        for (int slot = 0; slot < VO6::slotCount; ++slot) chooseEffect(slot, effectNamed(effect));
        EXPECT_EQ(staleTexts(), "");
        tryView();
    }
    // The views and both effects have to cover the parameters between them, so a new parameter
    // without a control fails here.
    for (int index = 0; index < plugin->getParameters().size(); ++index)
        EXPECT_TRUE(written.contains(index)) << "no control for " << parameter(index).getName(100);
}

TEST_F(DesignedEditor, NoTextIsWiderThanItsLabel) {
    const PluginWrapper& facade = plugin->getFacade();
    constexpr int labelMargin = 2;
    const auto checkView = [&] {
        for (const PlacedControl& control : controlsInSight()) {
            // A custom component would lend the label of a control inside it, which is in the list
            // by itself.
            if (control.definition || !control.label()) continue;
            juce::StringArray texts(control.label()->getText());
            if (control.showsValue() && control.parameterIndex() >= 0)
                for (int step = 0; step <= 200; ++step)
                    texts.add(facade.textForValue(control.parameterIndex(), float(step) / 200).trim());
            const juce::Font font = control.label()->getFont();
            const auto widthOf = [&](const juce::String& text) { return measureText(font, text); };
            const juce::String& widest = *std::ranges::max_element(texts, {}, widthOf);
            // The margin applies on both sides: a label 100 wide has room for 96.
            EXPECT_LE(widthOf(widest), control.label()->getWidth() - 2 * labelMargin) << widest;
        }
    };
    for (const char* view : views) {
        showView(view);
        checkView();
    }
    for (int type = 1; type < typeCount; ++type) {
        chooseEffect(0, type);
        // Waits for the labels to show the new effect, as the texts of the previous one would be
        // measured otherwise.
        EXPECT_EQ(staleTexts(), "");
        checkView();
        snapshotOf(control("Slot"), H3M::SlotEffects::types[type].name);
    }
}

// With KYT9_SNAPSHOTS naming a folder, this is the way to look at the design.
TEST_F(DesignedEditor, EveryViewIsPaintedWholeAtEveryScale) {
    // Large enough for the greatest scale, at which the editor takes 2240 by 1299.
    window.setSize(2300, 1400);
    loadProgram("Amber Tines");
    EXPECT_EQ(staleTexts(), "");
    for (const int key : {48, 60, 64, 67}) midi.addEvent(juce::MidiMessage::noteOn(1, key, 0.9f), 0);
    const juce::Label& voices = *findDescendant<juce::Label>(control("Voices"));
    // The four notes must have reached the engine and its count the label before the picture is
    // taken.
    EXPECT_TRUE(playUntil([&] { return voices.getText() == "Voices: 4"; }));
    snapshotOf(*editor, "editor");  // for docs/editor.png

    showView("Effects");
    chooseEffect(0, effectNamed("ParametricEQ"));
    chooseEffect(1, effectNamed("MultiTapDelay"));
    EXPECT_EQ(staleTexts(), "");
    for (const int percent : {50, 100, 200}) {
        chooseScale(float(percent) / 100);
        EXPECT_EQ(editor->getWidth(), 1120 * percent / 100);
        // The upper 35 rows keep their height at any scale, and just the page below them grows: at
        // 50 percent the editor is 560 by 35 + 316 = 351.
        EXPECT_EQ(editor->getHeight(), 35 + 632 * percent / 100);
        for (const juce::String view : views) {
            showView(view);
            const juce::Image picture = snapshotOf(*editor, view + "-" + juce::String(percent));
            // Row 36 lies just inside the page, below the fixed rows. If the page didn't reach the
            // far corner, the pixel there would differ from its background.
            EXPECT_EQ(picture.getPixelAt(picture.getWidth() - 1, picture.getHeight() - 1),
                      picture.getPixelAt(0, 36));
        }
    }
}

}  // namespace
}  // namespace Zel
