/*
 * Loads the stored scale into the toolbar on construction and writes each later choice back to the
 * settings. In between, the toolbar's scale property is what holds the current value.
 */
#include "editor/shell/PluginWrapperEditorWithToolbar.h"

#include "editor/style/Palette.h"
#include "plugin/facade/SettingsStore.h"

namespace Zel {
namespace {

constexpr const char* guiScaleKey = "GUI Scale";

// At a scale far outside the menu's range, the menu would be out of reach.
float readGuiScale(juce::PropertiesFile& settings) {
    const double scale = reloadSettings(settings).getDoubleValue(guiScaleKey, 1.0);
    // Values outside the range aren't clamped: 3.0 gives 1.0, not 2.0. NaN fails both comparisons
    // and gives 1.0 as well.
    return scale >= 0.5 && scale <= 2.0 ? float(scale) : 1.0f;
}

}  // namespace

PluginWrapperEditorWithToolbar::PluginWrapperEditorWithToolbar(const EditorServices& services)
    : AudioProcessorEditor(*services.wrapper.getProcessor()),
      settings(*services.properties.getUserSettings()),
      toolbar(services) {
    toolbar.scale.set(readGuiScale(settings));
    // setGuiScale is virtual, so a later change runs the subclass's override through this pointer.
    toolbar.scale.connect(this, &PluginWrapperEditorWithToolbar::setGuiScale);
    addAndMakeVisible(toolbar);
    setOpaque(true);
}

void PluginWrapperEditorWithToolbar::paint(juce::Graphics& g) {
    g.fillAll(paletteColour(72));
}

void PluginWrapperEditorWithToolbar::resized() {
    toolbar.setBounds(0, 0, getWidth(), toolbarHeight);
}

void PluginWrapperEditorWithToolbar::setGuiScale(float scale) {
    storeSetting(settings, guiScaleKey, double(scale));
}

}  // namespace Zel
