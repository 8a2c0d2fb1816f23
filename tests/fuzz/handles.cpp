// Handles made from the grammar are bound, edited and released in any order, while the model comes and goes.
#include <array>

#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/PluginContent.h"
#include "tests/support/ui/TestElement.h"
#include "tests/support/ui/TestPageSettings.h"
#include "ui/binding/DrexPluginDataModel.h"
#include "ui/binding/menus/DataModelToMenuItem.h"

using namespace Zel;

namespace {

// In these, "@" stands for a handle, "#" for a small number and "$" for any text.
constexpr const char* plainHandles[] = {"Parameter #",
                                        "Parameter 115",
                                        "Automation Parameter 409#",
                                        "Parameter/Named/Rate",
                                        "Info/Index/#",
                                        "Info/Named/Output Left",
                                        "PageIndex 1,#",
                                        "PageIndex/Set/1,#",
                                        "CurrentSubTab",
                                        "SubTab/#",
                                        "Local/#/Tab",
                                        "Fixed/displayRange # # valueRange # # fineIncrement # "
                                        "coarseIncrement # defaultValue # displayString '$' "
                                        "name $ value #",
                                        "$"};
constexpr const char* modifiers[] = {"Hold/@",
                                     "Invert/@",
                                     "AsDB/@",
                                     "Max[@, @]",
                                     "Min[@, @]",
                                     "NonZero/@",
                                     "DisableCoarseIncrement/@",
                                     "FromGesture/@",
                                     "FilterEmptyStrings/@",
                                     "IndexedEnabling/#/#/@",
                                     "RangedEnabling/#/#/#/@",
                                     "ModulatedParameter[@,@]",
                                     "ModulatedParameter[@,@,@,@,@]",
                                     "WithPrefix[$]/@",
                                     "WithSuffix[$]/@",
                                     "AffineMap[#,#]/@",
                                     "DisplayValue[$]/@",
                                     "DisplayValue[%$f]/@"};

// Turns the input into decisions, one byte each from front to back, so the same input gives the
// same decisions. Once the bytes are used up, each choice is 0.
class Choices {
public:
    Choices(const uint8_t* data, size_t size) : bytes(data, size) {}

    bool isExhausted() const { return bytes.empty(); }
    // The count must be at least 1, and up to 256 each value can be reached. Byte 200 with a count
    // of 14 gives 200 - 196 = 4.
    unsigned below(size_t count) {
        if (bytes.empty()) return 0;
        const uint8_t byte = bytes[0];
        bytes = bytes.subspan(1);
        return unsigned(byte % count);
    }
    template <class List>
    auto& oneOf(List& list) {
        return list[below(std::size(list))];
    }
    double value() {
        static constexpr double values[] = {0.0, 0.3, 0.5, 1.0, 2.0, -1.0, 1e30, NAN, -INFINITY};
        return oneOf(values);
    }
    juce::String text() {
        juce::String text;
        // Up to four characters of printable ASCII, from 32 to 32 + 94 = 126.
        for (unsigned left = below(5); left > 0; --left) text += char(' ' + below(95));
        return text;
    }
    // Fills in one template. Three times in four it is a modifier, until depth reaches 0 and only
    // plain handles are left, so at most three modifiers lie inside each other. With no bytes left
    // the result is "Parameter -1", the first plain handle with 0 - 1 as its number.
    juce::String handle(int depth = 3) {
        juce::String handle;
        for (const char symbol :
             std::string_view(depth > 0 && below(4) ? oneOf(modifiers) : oneOf(plainHandles)))
            handle += symbol == '@'   ? this->handle(depth - 1)
                      : symbol == '#' ? juce::String(int(below(6)) - 1)
                      : symbol == '$' ? text()
                                      : juce::String::charToString(symbol);
        return handle;
    }

private:
    std::span<const uint8_t> bytes;
};

// Accepts null, because a control has no element before it is bound or after a release.
void readEverything(const ElementPointer& element, double value) {
    if (!element) return;
    element->getDisplayRange();
    element->getDefaultValue();
    element->getValueForText(element->getText() + element->getName() + element->getTextForValue(value));
    element->getHierarchicalTextForValue(value);
    element->getNumericInputDisplayData();
    element->getFloatArray();
}

// Six controls share one model, page and map, and act() does one thing to a control or to what
// they share. Controls keep their elements when the model is closed or replaced, so old elements
// are used beside new ones.
class Editor {
public:
    Editor(PluginWrapperBase& plugin, Choices& choices) : plugin(plugin), choices(choices) { openModel(); }
    // Listeners go first, because their callbacks use the controls and the model, and the model is
    // the first member to be destroyed.
    ~Editor() {
        for (Control& control : controls) control.listener.reset();
    }

    void act() {
        // This takes a byte if one is left, so the loop around act() comes to an end.
        Control& control = choices.oneOf(controls);
        // The copy holds on to the element for the whole action, even if a callback resets the
        // control's own pointer.
        const ElementPointer element = control.element;
        switch (choices.below(14)) {
            case 0:
            case 1:
                return bind(control);
            case 2:
                return listen(control);
            case 3:
                return control.listener.reset();
            case 4:
                return control.element.reset();
            case 5:
                control.menu.emplace(element);
                return;
            case 6:
                return control.menu.reset();
            case 7:
                return element ? element->setValue(choices.value()) : void();
            case 8:
                return element ? element->setGestureActive(choices.below(2)) : void();
            case 9:
                return readEverything(element, choices.value());
            case 10:
                // Opening also replaces a live model, whose elements may still be bound.
                return choices.below(2) ? model.reset() : openModel();
            case 11:
                return changePage(control.handle);
            case 12:
                return changeMap();
            case 13:
                return runPlugin();
        }
    }

private:
    struct Control {
        juce::String handle;
        // Declared before the listener and the menu, so it is destroyed after them.
        ElementPointer element;
        std::optional<RecordingListener> listener;
        std::optional<DataModelToMenuItem> menu;
    };

    void openModel() {
        model.emplace(&plugin.getQueues(), &plugin.getFacade());
        // Map and page outlast each model, so a new one starts with all earlier edits.
        model->parameterMap.set(&map);
        model->initialise(page);
    }
    void bind(Control& control) {
        // Drawn even without a model; the control then keeps its old element, but changePage()
        // uses the new handle.
        control.handle = choices.handle();
        if (model) control.element = model->getElement(control.handle);
    }
    // The listener reads its element, and may release another one or ask for a new one.
    void listen(Control& control) {
        if (!control.element) return;
        control.listener.emplace(control.element);
        control.listener->onChange = [this, &control] {
            readEverything(ElementPointer(control.element), 0.5);
            // Compared with 1 and not 0, so that callbacks neither release nor request anything
            // after the last byte.
            if (choices.below(4) == 1) choices.oneOf(controls).element.reset();
            if (choices.below(4) == 1 && model) model->getElement(choices.handle());
        };
    }
    void changePage(const juce::String& handle) {
        page.strings[handle].assign(choices.below(4), choices.text());
        if (model) model->initialise(page);
    }
    void changeMap() {
        // The range is -1 to 2, which includes a number below the first parameter.
        const int parameter = int(automationParameterOf(int(choices.below(4)) - 1));
        map.setOfferedParameter(parameter, choices.text());
        map.setParameter({0, int(choices.below(3)), int(choices.below(3))}, parameter);
        if (model) model->tab.set({choices.below(3) - 1, choices.below(3) - 1});
    }
    void runPlugin() {
        plugin.getParameters()[int(choices.below(4))]->setValue(float(choices.below(5)) / 4.0f);
        juce::AudioBuffer<float> audio(2, 16);
        juce::MidiBuffer midi;
        plugin.processBlock(audio, midi);
        // Otherwise messages stay queued and arrive after later actions, perhaps when the model
        // has changed.
        if (choices.below(2)) plugin.getQueues().processAll();
        if (choices.below(4) == 1) plugin.getFacade().programsChanged();
    }

    PluginWrapperBase& plugin;
    Choices& choices;
    ProgramEditParameterMap map;
    TestPageSettings page;
    std::array<Control, 6> controls;
    std::optional<DrexPluginDataModel> model;
};

// Built once and kept for all inputs, so the plug-in's state carries over. JUCE is the first
// member and therefore starts first and shuts down last.
struct Host {
    Host() { plugin.prepareToPlay(48000.0, 16); }

    const juce::ScopedJuceInitialiser_GUI juce;
    PluginContent content;
    PluginWrapperBase plugin;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static Host host;
    Choices choices(data, size);
    {
        Editor editor(host.plugin, choices);
        while (!choices.isExhausted()) editor.act();
    }
    // Delivers what is still queued after the editor and its model are gone, before the next input
    // opens another.
    host.plugin.getQueues().processAll();
    return 0;
}
