#pragma once

#include <juce_audio_processors/juce_audio_processors.h>
#include <pluginterfaces/base/smartpointer.h>
#include <pluginterfaces/vst/ivsteditcontroller.h>

#include <atomic>
#include <mutex>

namespace Zel {

// Stands between JUCE's VST3 wrapper and the host. When a host sets a state, the wrapper asks it in the same
// call to read all values again. Ardour 7 holds a lock then that it would take again, and hangs. So such
// requests wait here until the host is called anyway; all else goes straight on.
class ComponentHandler final : public Steinberg::Vst::IComponentHandler {
public:
    // The host may let go of it on another thread than the one that reports.
    explicit ComponentHandler(std::recursive_timed_mutex& reporting) : reporting(reporting) {}

    // The wrapper's controller is one of the plug-in's listeners. It lets the host take its handler away at
    // any time.
    void insertInto(juce::AudioProcessorListener& wrapper, Steinberg::FUnknown* handlerOfHost);
    void removeFrom(juce::AudioProcessorListener& wrapper);

    void passRequestsOn();  // while reporting

    using Status = Steinberg::tresult;
    using ParameterId = Steinberg::Vst::ParamID;
    Status PLUGIN_API beginEdit(ParameterId id) override { return host->beginEdit(id); }
    Status PLUGIN_API performEdit(ParameterId id, double value) override {
        return host->performEdit(id, value);
    }
    Status PLUGIN_API endEdit(ParameterId id) override { return host->endEdit(id); }
    Status PLUGIN_API restartComponent(Steinberg::int32 flags) override;

    // It lives as long as the plug-in, and counts only to notice that the wrapper has let go of it.
    Steinberg::uint32 PLUGIN_API addRef() override { return ++references; }
    Steinberg::uint32 PLUGIN_API release() override;
    Status PLUGIN_API queryInterface(const Steinberg::TUID id, void** object) override {
        return host->queryInterface(id, object);
    }

private:
    std::recursive_timed_mutex& reporting;
    Steinberg::IPtr<IComponentHandler> host;  // null unless the wrapper uses this
    std::atomic<Steinberg::uint32> references = 0;
    std::atomic<Steinberg::int32> requests = 0;  // a bit for each kind
};

}  // namespace Zel
