/*
 * Shows the visible parameters as rows in one or more columns and keeps their values current. A
 * parameter change only sets a flag, which the timer later collects to refresh the matching row in
 * every column. Resizing adds, shows or hides columns, while a changed layout leads to an
 * asynchronous rebuild of all rows. The columns hold the same groups but each has its own open
 * sections.
 */
#include "editor/generic/DrexGenericAudioProcessorEditor.h"

#include <map>

#include "editor/generic/ParamControls.h"
#include "editor/look/DrexLookAndFeel.h"
#include "editor/style/Fonts.h"
#include "editor/style/Palette.h"

namespace Zel {
namespace {

constexpr int minimumColumnWidth = 400;

// The refresh timer runs fast while values move, and slows down when they rest.
constexpr int fastestRefreshMs = 20, slowestRefreshMs = 250, refreshBackOffMs = 10;

struct ParameterGroup {
    juce::String name;         // empty for parameters without a section
    std::vector<int> indices;  // of the visible parameters
};

// The groups come in the order of their first parameters.
std::vector<ParameterGroup> groupParameters(const PluginWrapper& wrapper) {
    // If the plug-in doesn't offer group names, this is null and all parameters land in the one
    // unnamed group.
    auto* const extended = dynamic_cast<AudioPluginInstanceExtendedParameters*>(wrapper.getProcessor().get());
    std::vector<ParameterGroup> groups;
    for (int index = 0; index < wrapper.getNumParameters(); ++index) {
        const juce::String name = extended ? extended->getParameterGroupName(index) : juce::String();
        auto group = std::ranges::find(groups, name, &ParameterGroup::name);
        if (group == groups.end()) group = groups.insert(group, {name, {}});
        // The group is made even for a hidden parameter, which thus still counts for the order.
        // Groups that end up with no visible parameter are dropped below.
        if (!parameterShouldBeHidden(index, wrapper, {index})) group->indices.push_back(index);
    }
    std::erase_if(groups, [](const ParameterGroup& group) { return group.indices.empty(); });
    return groups;
}

juce::String parameterRowName(const PluginWrapper& wrapper, int index) {
    const juce::String name = wrapper.getParameterName(index);
    // Trimming serves only the test, so a name with outer spaces is shown as it is.
    return name.trim().isEmpty() ? "Unnamed" : name;
}

}  // namespace

class DrexGenericAudioProcessorEditor::Look final : public DrexLookAndFeel {
public:
    juce::Label* createSliderTextBox(juce::Slider& slider) override {
        juce::Label* const label = DrexLookAndFeel::createSliderTextBox(slider);
        label->setFont(robotoFont(FontStyle::Regular, 18.0f));
        label->setJustificationType(juce::Justification::centred);
        return label;
    }
};

// One row: a parameter's name and its control.
class DrexGenericAudioProcessorEditor::ProcessorParameterPropertyComp final : public juce::PropertyComponent {
public:
    ProcessorParameterPropertyComp(PluginWrapper& wrapper, int index, juce::LookAndFeel& look)
        : PropertyComponent(parameterRowName(wrapper, index), 25),
          wrapper(wrapper),
          index(index),
          control(ParamControl::create(wrapper, index)) {
        // The title gives the control a name for screen readers.
        control->getComponent().setTitle(getName());
        addAndMakeVisible(control->getComponent());
        setLookAndFeel(
            &look);  // a control that only inherited the look would keep the text box it was made with
    }

    // The panel calls it when the row is added.
    void refresh() override { control->showValue(wrapper.getParameter(index)); }

private:
    PluginWrapper& wrapper;
    const int index;
    const std::unique_ptr<ParamControl> control;
};

class DrexGenericAudioProcessorEditor::Column final : public juce::PropertyPanel {
public:
    void rebuild(PluginWrapper& wrapper, const std::vector<ParameterGroup>& groups) {
        // The state is taken before the rows go and put back at the end, because new sections
        // start closed.
        const std::unique_ptr<juce::XmlElement> openness = getOpennessState();
        // Clearing the panel deletes the rows, so the map lets go of its pointers first.
        rows.clear();
        clear();
        for (const ParameterGroup& group : groups) {
            juce::Array<juce::PropertyComponent*> groupRows;
            for (const int index : group.indices)
                groupRows.add(rows[index] =
                                  new ProcessorParameterPropertyComp(wrapper, index, getLookAndFeel()));
            if (group.name.isEmpty())
                addProperties(groupRows);
            else
                addSection(group.name, groupRows, false);
        }
        restoreOpennessState(*openness);
    }

    void refreshRow(int index) {
        // A hidden parameter has no row, so its changes end here.
        if (const auto row = rows.find(index); row != rows.end()) row->second->refresh();
    }

private:
    std::map<int, juce::PropertyComponent*> rows;  // by parameter; the panel owns them
};

DrexGenericAudioProcessorEditor::DrexGenericAudioProcessorEditor(PluginWrapper& wrapper)
    : AudioProcessorEditor(*wrapper.getProcessor()),
      wrapper(wrapper),
      needsRefresh(size_t(wrapper.getNumParameters())) {
    // The flags exist by now, which matters because a change may arrive from another thread as
    // soon as the listener is added.
    wrapper.addListener(this);
    // The look comes before the size, since setSize calls resized, which builds the first column
    // and passes the look to its rows.
    setLookAndFeel(&look.getObject());
    setOpaque(true);
    setSize(minimumColumnWidth, 500);
    setResizable(true, true);
    setResizeLimits(minimumColumnWidth, 200, 16384, 16384);
    startTimer(100);
}

DrexGenericAudioProcessorEditor::~DrexGenericAudioProcessorEditor() {
    // The listener goes first, so that no new change is reported to an editor that is being taken
    // apart. The columns follow while the look that their rows use still exists, and the editor
    // lets go of it last.
    wrapper.removeListener(this);
    columns.clear();
    setLookAndFeel(nullptr);
}

void DrexGenericAudioProcessorEditor::paint(juce::Graphics& g) {
    g.fillAll(paletteColour(72));
}

// Columns that no longer fit are only hidden, so that they keep their open sections.
void DrexGenericAudioProcessorEditor::resized() {
    // A width of 1300 gives three columns of 433 pixels. The maximum keeps the count at one or
    // more, so the division is valid even at width zero.
    const int count = std::max(1, getWidth() / minimumColumnWidth), width = getWidth() / count;
    while (columns.size() < count) {
        Column* const column = columns.add(std::make_unique<Column>());
        // The column needs its parent before the rebuild, because it hands the look inherited from
        // the editor to its rows.
        addChildComponent(column);
        column->sendLookAndFeelChange();
        column->rebuild(wrapper, groupParameters(wrapper));
    }
    for (int i = 0; i < columns.size(); ++i) {
        columns[i]->setVisible(i < count);
        if (i < count) columns[i]->setBounds(i * width, 0, width, getHeight());
    }
}

void DrexGenericAudioProcessorEditor::rebuild() {
    const std::vector<ParameterGroup> groups = groupParameters(wrapper);
    for (Column* column : columns) column->rebuild(wrapper, groups);
}

void DrexGenericAudioProcessorEditor::parameterChanged(PluginWrapper*, int index, float, float) {
    // This may run on the audio thread, so it neither locks nor allocates nor touches a component.
    // Several changes between two timer calls merge into one refresh, which reads the latest
    // value.
    needsRefresh[size_t(index)].store(true,
                                      std::memory_order_release);  // pairs with the acquire in timerCallback
}

void DrexGenericAudioProcessorEditor::timerCallback() {
    bool hasAnyChanged = false;
    // Each flag is cleared before its value is read. A change that comes during the refresh sets
    // it again and is shown the next time, whereas clearing afterwards could lose it.
    for (size_t index = 0; index < needsRefresh.size(); ++index) {
        // Pairs with the release in parameterChanged.
        if (!needsRefresh[index].exchange(false, std::memory_order_acquire)) continue;
        hasAnyChanged = true;
        for (Column* column : columns) column->refreshRow(int(index));
    }
    // One change brings the interval back to 20 ms. Without changes it grows by 10 ms a call, so
    // it reaches 250 ms after 23 quiet calls.
    startTimer(hasAnyChanged ? fastestRefreshMs
                             : std::min(slowestRefreshMs, getTimerInterval() + refreshBackOffMs));
}

}  // namespace Zel
