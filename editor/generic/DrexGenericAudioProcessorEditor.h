#pragma once

#include <atomic>
#include <vector>

#include "plugin/facade/PluginWrapper.h"

namespace Zel {

// The editor of a plug-in that has no pages: one row for every visible parameter, in collapsible sections. A
// wide window shows the list several times, so that different sections can be open side by side.
class DrexGenericAudioProcessorEditor final : public juce::AudioProcessorEditor,
                                              public PluginWrapperListener,
                                              private juce::AsyncUpdater,
                                              private juce::Timer {
public:
    explicit DrexGenericAudioProcessorEditor(PluginWrapper& wrapper);
    ~DrexGenericAudioProcessorEditor() override;

    void paint(juce::Graphics& g) override;
    void resized() override;

    // Replaces the rows of all columns. Open sections and scroll positions are kept.
    void rebuild();

private:
    class Look;
    class ProcessorParameterPropertyComp;
    class Column;

    void parameterChanged(PluginWrapper*, int index, float,
                          float) override;  // any thread, the audio side too
    void processorLayoutChanged(PluginWrapper*) override { triggerAsyncUpdate(); }
    void handleAsyncUpdate() override { rebuild(); }
    void timerCallback() override;

    PluginWrapper& wrapper;
    const juce::SharedResourcePointer<Look> look;
    juce::OwnedArray<Column> columns;
    std::vector<std::atomic<bool>> needsRefresh;  // by parameter; the timer clears them
};

}  // namespace Zel
