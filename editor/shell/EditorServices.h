#pragma once

namespace juce {
class ApplicationProperties;
}

namespace Zel {

class PluginThreadQueues;
class PluginWrapper;
class PluginWrapperUpdateChecker;
struct OnlineConfiguration;
namespace Analytics {
class Session;
}

// What a plug-in instance gives to an editor with a toolbar. All of it outlives the editor.
struct EditorServices {
    PluginWrapper& wrapper;
    PluginThreadQueues& queues;
    juce::ApplicationProperties& properties;
    PluginWrapperUpdateChecker& updateChecker;
    Analytics::Session& analytics;
    const OnlineConfiguration& configuration;
};

}  // namespace Zel
