/*
 * Chooses a control for a parameter and translates between the control's state and the host's
 * value from 0 to 1. Edits go through setParameter, either inside a drag's gesture or in a short
 * gesture of their own. In the other direction, showValue sets the state without a notification,
 * so a value from the host isn't sent back as an edit.
 */
#include "editor/generic/ParamControls.h"

#include "editor/style/Fonts.h"
#include "editor/style/Palette.h"

namespace Zel {

std::unique_ptr<ParamControl> ParamControl::create(PluginWrapper& wrapper, int index) {
    const int steps = wrapper.getParameterNumSteps(index);
    if (steps == 2 && wrapper.textForValue(index, 0.0f).startsWithIgnoreCase("Off"))
        return std::make_unique<ParamCheckbox>(wrapper, index);
    // JUCE's default step count marks a continuous parameter. A drop-down also needs a text for
    // every step, not just for the current value, and more than one step, as valueOfItem divides
    // by steps - 1.
    const bool isStepped = steps > 1 && steps != juce::AudioProcessor::getDefaultNumParameterSteps();
    if (isStepped && wrapper.hasParameterTextMixin())
        return std::make_unique<ParamDropdown>(wrapper, index, steps);
    return std::make_unique<ParamSlider>(wrapper, index);
}

void ParamControl::setParameter(float value) {
    // An unchanged value isn't sent again.
    if (value != wrapper.getParameter(index)) wrapper.setParameterNotifyingHost(index, value);
}

void ParamControl::setParameterInGesture(float value) {
    wrapper.beginGesture(index);
    setParameter(value);
    wrapper.endGestureLater(index);
}

// ParamDropdown

ParamDropdown::ParamDropdown(PluginWrapper& wrapper, int index, int steps)
    : ExtendedComboBox({}, Style::standard, paletteColour(45),
                       robotoFont(FontStyle::SemiBold, 12.0f * robotoHeightPerPoint)),
      ParamControl(wrapper, index),
      steps(steps) {
    if (auto* const extended =
            dynamic_cast<AudioPluginInstanceExtendedParameters*>(wrapper.getProcessor().get()))
        subMenuCharacter = extended->getParameterSubMenuCharacter(index);
    onChange = [this] {
        // An id of 0 means that nothing is selected.
        if (getSelectedId() != 0) setParameterInGesture(valueOfItem(getSelectedId()));
    };
}

void ParamDropdown::showValue(float value) {
    // The items must exist before one can be selected, and their texts are fetched anew each time.
    // With 5 steps, 0.5 selects item 3, whose value is 2 / 4 = 0.5 again.
    fillItems();
    setSelectedId(juce::roundToInt(float(steps - 1) * value) + 1, juce::dontSendNotification);
}

void ParamDropdown::fillItems() {
    getRootMenu()->clear();
    for (int itemId = 1; itemId <= steps; ++itemId) {
        juce::StringArray texts = wrapper.displayText(index, valueOfItem(itemId));
        const int split =
            subMenuCharacter != 0 && texts.size() == 1 ? texts[0].indexOfChar(subMenuCharacter) : -1;
        // With '/' as the character, "Saw/Bright" becomes the item "Bright" in the submenu "Saw".
        // Only the first such character splits.
        if (split >= 0) texts = {texts[0].substring(0, split), texts[0].substring(split + 1)};

        const bool hasSubMenu = texts.size() > 1;
        const juce::String& text = texts[hasSubMenu ? 1 : 0];
        // A step without text gets no item, but its id stays reserved, so the later ids still
        // match their values.
        if (text.isNotEmpty()) addItemToSubMenu(hasSubMenu ? texts[0] : juce::String(), text, itemId);
    }
}

// ParamSlider

ParamSlider::ParamSlider(PluginWrapper& wrapper, int index)
    : SliderWithOutline(LinearBar, NoTextBox), ParamControl(wrapper, index) {
    setRange(0.0, 1.0);
    setTextBoxStyle(TextBoxAbove, false, 0, 0);  // in the bar style, the text lies across the whole slider
    setScrollWheelEnabled(false);
}

ParamSlider::~ParamSlider() {
    // A rebuild can delete the slider in the middle of a drag, and stoppedDragging would then not
    // close the gesture.
    if (isDragging) wrapper.endGestureLater(index);
}

void ParamSlider::showValue(float value) {
    setValue(value, juce::dontSendNotification);
    // The text can change while the value stays the same, which setValue alone wouldn't show.
    updateText();
}

juce::String ParamSlider::getTextFromValue(double value) {
    // Without the mixin, the wrapper is asked for the parameter's current text and the given value
    // is ignored.
    return wrapper.hasParameterTextMixin() ? wrapper.textForValue(index, float(value))
                                           : wrapper.getParameterText(index);
}

void ParamSlider::startedDragging() {
    isDragging = true;
    wrapper.beginGesture(index);
}

void ParamSlider::stoppedDragging() {
    isDragging = false;
    wrapper.endGestureLater(index);
}

// An Alt-click changes the value without a drag.
void ParamSlider::valueChanged() {
    // A drag has already opened a gesture, so its changes are sent without another one.
    if (isDragging)
        setParameter(float(getValue()));
    else
        setParameterInGesture(float(getValue()));
}

}  // namespace Zel
