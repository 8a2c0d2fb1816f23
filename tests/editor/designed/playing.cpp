// What a musician does with the editor.
#include "engine/instruments/fm/VO6Parameters.h"
#include "tests/editor/designed/DesignedEditor.h"
#include "tests/support/ui/TestElement.h"
#include "ui/touch/connectables/TypedNumbers.h"
#include "ui/touch/envelope/TouchEnvelope.h"

namespace Zel {
namespace {

namespace VO6 = H3M::VO6;

// Records "(" and ")" for the gestures that the host is notified of, for each parameter.
struct HostGestures final : juce::AudioProcessorParameter::Listener {
    explicit HostGestures(juce::AudioProcessor& plugin) : plugin(plugin) {
        for (auto* parameter : plugin.getParameters()) parameter->addListener(this);
    }
    ~HostGestures() override {
        for (auto* parameter : plugin.getParameters()) parameter->removeListener(this);
    }
    void parameterValueChanged(int, float) override {}
    void parameterGestureChanged(int index, bool begins) override { received[index] += begins ? "(" : ")"; }

    juce::AudioProcessor& plugin;
    std::map<int, std::string> received;
};

std::vector<float> valuesOf(const juce::AudioProcessor& plugin) {
    std::vector<float> values;
    for (const auto* parameter : plugin.getParameters()) values.push_back(parameter->getValue());
    return values;
}

TEST_F(DesignedEditor, ASlotShowsTheNamesAndDefaultsOfEachEffectAndNoMore) {
    constexpr int slot = 1, choice = VO6::FxA + slot * VO6::slotSize;
    showView("Effects");
    const std::vector<float> before = valuesOf(*plugin);
    for (int type = H3M::SlotEffects::typeCount - 1; type >= 0; --type) {
        SCOPED_TRACE(H3M::SlotEffects::types[type].name);
        const auto& values = H3M::SlotEffects::describe()[size_t(type)];
        chooseEffect(slot, type);
        EXPECT_EQ(staleTexts(), "");
        size_t count = 0;
        for (const PlacedControl& control : controlsInSight()) {
            const int value = control.parameterIndex() - choice - 1;
            if (value < 0 || value >= H3M::EffectSlot::valueCount || !control.showsName()) continue;
            ASSERT_EQ(size_t(value), count++);
            EXPECT_EQ(control.label()->getText(), values.at(size_t(value)).name);
            EXPECT_NEAR(parameter(control.parameterIndex()).getValue(), values[size_t(value)].defaultValue,
                        1e-6);
        }
        EXPECT_EQ(count, values.size());
        std::vector<float> others = valuesOf(*plugin);
        std::copy_n(before.begin() + choice, VO6::slotSize, others.begin() + choice);
        EXPECT_EQ(others, before);
    }
}

TEST_F(DesignedEditor, AltClickOnAKnobOrItsNumberGivesTheDefaultOfTheChosenEffect) {
    constexpr int chorus = 1, rate = VO6::FxA + 1;
    const float due = H3M::SlotEffects::describe()[chorus][0].defaultValue;
    showView("Effects");
    chooseEffect(0, chorus);
    EXPECT_EQ(staleTexts(), "");
    int count = 0;
    for (const PlacedControl& control : controlsInSight()) {
        const bool isMeant =
            control.as<ConnectableKnobData>() || control.as<ConnectableEditNumberSliderData>();
        if (!isMeant || control.parameterIndex() != rate) continue;
        parameter(rate).setValue(1.0f);
        EXPECT_EQ(staleTexts(), "");
        window.holdModifiers(juce::ModifierKeys::altModifier);
        window.click(*control.component);
        window.holdModifiers({});
        EXPECT_TRUE(playUntil([&] { return std::abs(parameter(rate).getValue() - due) < 0.001f; }));
        ++count;
    }
    EXPECT_EQ(count, 2);
}

TEST_F(DesignedEditor, AClickTurnsEverySwitchOfAnEffectOnAndOff) {
    showView("Effects");
    std::ptrdiff_t count = 0, due = 0;
    for (int type = 1; type < H3M::SlotEffects::typeCount; ++type) {
        due += std::ranges::count_if(H3M::SlotEffects::describe()[size_t(type)], [](const auto& value) {
            return value.type->getStepCount() == 1 && value.type->formatValue(0.0f) == "Off";
        });
        chooseEffect(0, type);
        EXPECT_EQ(staleTexts(), "");
        for (const PlacedControl& control : controlsInSight()) {
            const int index = control.parameterIndex();
            if (!control.as<ConnectableButtonData>() || index <= VO6::FxA) continue;
            const float before = parameter(index).getValue();
            for (const float due : {1.0f - before, before}) {
                window.click(*control.component);
                EXPECT_TRUE(playUntil([&] { return parameter(index).getValue() == due; }))
                    << H3M::SlotEffects::types[type].name << " " << index;
            }
            ++count;
        }
    }
    EXPECT_GT(due, 0);
    EXPECT_EQ(count, due);
}

TEST_F(DesignedEditor, TypedNumbersMeanWhatTheySay) {
    struct Case {
        const char *view, *effect, *name, *shown, *typed, *due;
    };
    const Case cases[] = {
        {"Synth", "Off", "Filter Attack", "100 ms", "250", "250 ms"},
        {"Synth", "Off", "Cutoff", "632 Hz", "440", "440 Hz"},
        {"Synth", "Off", "Cutoff", "632 Hz", "5", "20.0 Hz"},
        {"Synth", "Off", "Cutoff", "2.52 kHz", "3 kHz", "3.00 kHz"},
        {"Synth", "Off", "Op 1 Decay", "1.53 s", "2.5", "2.5 ms"},
        {"Synth", "Off", "Op 1 Decay", "1.53 s", "2,5", "2.5 ms"},
        {"Synth", "Off", "Op 1 Decay", "100 ms", "2.5 s", "2.50 s"},
        {"Synth", "Off", "Op 1 Pan", "R 50", "-25", "L 25"},
        {"Modulation", "Off", "LFO 1 Fade", "13.20s fadein", "12", "12.00s fadein"},
        {"Modulation", "Off", "LFO 1 Fade", "5.00s fadeout", "12", "12.00s fadeout"},
        {"Modulation", "Off", "LFO 1 Fade", "13.20s fadein", "500 ms", "0.50s fadein"},
        {"Synth", "Off", "Op 1 Pan", "R 50", "l 25", "L 25"},
        {"Synth", "Off", "Cutoff", "632 Hz", "3khz", "3.00 kHz"},
        {"Effects", "Delay", "Time", "8D", "1/16", "16"},
        {"Effects", "Delay", "Time", "8D", "1/4", "1"},
        {"Effects", "Delay", "Time", "8D", "4", "1"},
        {"Effects", "Delay", "Time", "8D", "1/2", "2/4"},
        {"Effects", "Delay", "Time", "8D", "1/1", "4/4"},
        {"Effects", "Compressor", "Attack", "2.51 ms", "10", "10.0 ms"},
        {"Effects", "Compressor", "Attack", "2.51 ms", "117 us", "117 us"},
        {"Effects", "Compressor", "Attack", "2.51 ms", "0.5", "500 us"},
        {"Effects", "Compressor", "Ratio", "2.0:1", "2.5", "2.5:1"},
        {"Effects", "Expander", "Ratio", "1:2.0", "2.5", "1:2.5"},
        {"Effects", "FuzzWah", "Tone", "2.00 kHz", "5000", "5.00 kHz"},
        {"Effects", "FuzzWah", "Tone", "2.00 kHz", "5", "5.00 kHz"},
        {"Effects", "ParametricEQ", "Low Mid Freq", "196 Hz", "250", "250 Hz"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(juce::String(c.name) + ": " + c.typed);
        showView(c.view);
        chooseEffect(0, effectNamed(c.effect));
        const PluginWrapper& facade = plugin->getFacade();
        int index = 0;
        while (facade.getParameterName(index) != c.name) ++index;
        parameter(index).setValue(facade.valueForText(index, c.shown));
        EXPECT_EQ(staleTexts(), "");
        for (const PlacedControl& control : controlsInSight()) {
            if (!control.as<ConnectableEditNumberSliderData>() || control.parameterIndex() != index) continue;
            EXPECT_EQ(control.label()->getText(), c.shown);
            window.doubleClick(*control.component);
            window.type(c.typed);
            window.pressKey(juce::KeyPress(juce::KeyPress::returnKey));
        }
        EXPECT_TRUE(playUntil([&] { return facade.getParameterText(index).trim() == c.due; }))
            << facade.getParameterText(index);
    }
}

// Note lengths are the hard ones: "8", "8T" and "8/4" are all in one list.
TEST_F(DesignedEditor, EveryTextOfANumberFieldCanBeTypedOverAnyOther) {
    PluginWrapper& facade = plugin->getFacade();
    DrexPluginDataModel model(&plugin->getQueues(), &facade);
    const auto type = [](juce::TextEditor& editor, const juce::String& text) {
        for (int i = 0; i < text.length(); ++i) editor.insertTextAtCaret(text.substring(i, i + 1));
    };
    const auto checkField = [&](int index) {
        RecordingListener listener;  // only what is listened to follows the plug-in
        const DataModelElementAccessor accessor(model.getElement("Parameter " + juce::String(index)),
                                                &listener);
        std::vector<double> values{0.0, 0.3, 0.5, 0.62, 0.9, 1.0};
        if (const int steps = facade.getParameterNumSteps(index); steps <= 100) {
            values.clear();
            for (int step = 0; step < steps; ++step) values.push_back(step / (steps - 1.0));
        }
        for (const double value : values) {
            accessor.setValue(value);
            const juce::String shown = accessor.getText().trim();
            NumericDisplayDataInputFilter filter(accessor);
            juce::TextEditor editor;
            editor.setInputFilter(&filter, false);
            if (shown.substring(0, 1).containsAnyOf("123456789")) {
                editor.setText(shown);
                editor.setHighlightedRegion({0, 1});
                type(editor, shown.substring(0, 1));
                EXPECT_EQ(editor.getText(), shown) << accessor.getName();
            }
            for (const double due : values) {
                const juce::String text = accessor.getTextForValue(due).trim();
                editor.setText(shown);
                editor.selectAll();
                type(editor, text);
                EXPECT_EQ(accessor.getTextForValue(filter.valueFor(editor.getText()).value_or(value)).trim(),
                          text)
                    << accessor.getName() << " showed " << shown;
            }
        }
    };
    // Switches decide whether times and rates are note lengths.
    const auto checkFieldsInSight = [&] {
        for (const float position : {0.0f, 1.0f}) {
            for (int index = 0; index < VO6::parameterCount; ++index)
                if (facade.getParameterNumSteps(index) == 2) parameter(index).setValue(position);
            EXPECT_EQ(staleTexts(), "");
            for (const PlacedControl& control : controlsInSight())
                if (control.as<ConnectableEditNumberSliderData>() && control.parameterIndex() >= 0)
                    checkField(control.parameterIndex());
        }
    };
    for (const char* view : {"Synth", "Modulation"}) {
        showView(view);
        checkFieldsInSight();
    }
    showView("Effects");
    for (int effect = 1; effect < H3M::SlotEffects::typeCount; ++effect) {
        SCOPED_TRACE(H3M::SlotEffects::types[effect].name);
        for (int slot = 0; slot < VO6::slotCount; ++slot) chooseEffect(slot, slot == 0 ? effect : 0);
        checkFieldsInSight();
    }
}

TEST_F(DesignedEditor, ItShowsEveryProgramAndWritesNothing) {
    PluginWrapperBase withoutEditor;
    withoutEditor.prepareToPlay(48000.0, audio.getNumSamples());
    HostGestures host(*plugin);
    ASSERT_GT(plugin->getNumPrograms(), 1);
    for (int program = 0; program < plugin->getNumPrograms(); ++program) {
        SCOPED_TRACE(plugin->getProgramName(program));
        plugin->setCurrentProgram(program);
        withoutEditor.setCurrentProgram(program);
        EXPECT_EQ(staleTexts(), "");
        EXPECT_TRUE(playUntil([&] { return valuesOf(*plugin) == valuesOf(withoutEditor); }));
        EXPECT_FALSE(plugin->getFacade().presetModified.get());
    }
    EXPECT_TRUE(host.received.empty());
}

TEST_F(DesignedEditor, DraggingADecayHandleIsOneGestureThatChangesTheNumberAndTheNote) {
    constexpr int operator2 = VO6::Op1 + int(VO6::operatorSize);
    constexpr int decay = operator2 + H3M::FmSettings::FirstStage + H3M::FmEnvelope::Decay;
    // The roughness of a note's second half second grows with the level of its modulator.
    const auto playNote = [&] {
        double edges = 0.0, energy = 0.0;
        plugin->reset();
        processBlock();
        midi.addEvent(juce::MidiMessage::noteOn(1, 60, 1.0f), 0);
        for (int block = 0; block < 750; ++block) {
            processBlock();
            for (int i = 1; block >= 375 && i < audio.getNumSamples(); ++i) {
                edges += std::pow(audio.getSample(0, i) - audio.getSample(0, i - 1), 2);
                energy += std::pow(audio.getSample(0, i), 2);
            }
        }
        return edges / energy;
    };
    loadProgram("Amber Tines");
    for (int slot = 0; slot < VO6::slotCount; ++slot) chooseEffect(slot, 0);
    parameter(operator2 + H3M::FmSettings::Level).setValue(1.0f);
    EXPECT_EQ(staleTexts(), "");
    const double before = playNote();

    HostGestures host(*plugin);
    auto& envelope = *findDescendant<TouchEnvelope>(control("Operator 2"));
    const TestWindow::Point handle = window.centreOf(envelope.getHandle(TouchEnvelope::HandleId::Decay));
    window.drag(handle, handle.translated(-25, 0));
    EXPECT_TRUE(playUntil([&] { return host.received[decay].ends_with(")"); }));
    EXPECT_EQ(host.received, (std::map<int, std::string>{{decay, "()"}}));
    EXPECT_EQ(staleTexts(), "");
    EXPECT_LT(playNote(), 0.5 * before);
}

TEST_F(DesignedEditor, TheBarOfAModulationRowFollowsThePointer) {
    constexpr int depth = VO6::Mod1 + int(VO6::ModDepth);
    showView("Modulation");
    parameter(depth).setValue(0.5f);
    EXPECT_EQ(staleTexts(), "");
    const std::vector<PlacedControl> controls = controlsInSight();
    const auto bar = std::ranges::find_if(controls, [&](const PlacedControl& control) {
        return control.as<ConnectableKnobData>() && control.parameterIndex() == depth;
    });
    ASSERT_NE(bar, controls.end());
    const auto area = window.getLocalArea(bar->component, bar->component->getLocalBounds());
    window.drag(area.getCentre(), area.getCentre().translated(area.getWidth() / 4, 0));
    EXPECT_TRUE(playUntil([&] { return std::abs(parameter(depth).getValue() - 0.75f) < 0.02f; }));
}

TEST_F(DesignedEditor, TheMetersFollowANoteAndNothingIsRepaintedInSilence) {
    const juce::Label& voices = *findDescendant<juce::Label>(control("Voices"));
    const auto meter = window.getLocalArea(&control("Meter"), control("Meter").getLocalBounds());
    const auto isAtRest = [&] {
        window.takeRepaintedArea();
        for (int tick = 0; tick < 10; ++tick) {
            processBlock();
            window.runFor(25);
        }
        return window.takeRepaintedArea().isEmpty();
    };
    EXPECT_TRUE(window.runUntil(isAtRest));
    midi.addEvent(juce::MidiMessage::noteOn(1, 60, 1.0f), 0);
    midi.addEvent(juce::MidiMessage::noteOn(1, 64, 1.0f), 0);
    EXPECT_TRUE(playUntil([&] { return window.takeRepaintedArea().intersects(meter); }));
    EXPECT_TRUE(playUntil([&] { return voices.getText() == "Voices: 2"; }));
}

}  // namespace
}  // namespace Zel
