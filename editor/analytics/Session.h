#pragma once

#include <juce_data_structures/juce_data_structures.h>

#include "plugin/signals/Property.h"

namespace Zel::Analytics {

struct Event {
    juce::String name;
    juce::StringPairArray properties = {};
};

juce::StringPairArray makeProperties(std::initializer_list<std::pair<const char*, juce::String>> pairs);

// The usage statistics of one plug-in instance. Hosts create and destroy instances on any thread.
class Session : public Trackable {
public:
    Session();
    virtual ~Session();

    // Any thread but the audio side.
    virtual void setSessionRunning(bool started) = 0;
    virtual void track(const Event& event) = 0;
    virtual void trackError(const juce::String& description, bool isFatal) = 0;
    virtual juce::String getAnonymousId() const = 0;

    // The user's choice holds for the whole process: both of these also apply it to every other session.
    void readEnabledSetting(juce::PropertiesFile& settings);
    void writeEnabledSetting(juce::PropertiesFile& settings);  // nothing here calls it
    // Sets and stores the choice in one step, so that a session that starts meanwhile can't undo it.
    void changeEnabledSetting(juce::PropertiesFile& settings, bool isEnabled);

    // False when the user has refused, in the settings or with KYT9_DO_NOT_TRACK=yes.
    bool isReporting() const { return !doNotTrack && enabled.get(); }

    Property<bool, LockingPolicies::RecursiveMutexLocking> enabled{true};
    Property<juce::String> mode;  // what the user works in; message thread

protected:
    // Sets the session that trackEvent reports to. Returns when no call to the previous one is running.
    static void setCurrent(Session* session);

private:
    const bool doNotTrack;
};

// The session of a build without an analytics service. It only keeps the user's choice.
class SilentSession final : public Session {
public:
    void setSessionRunning(bool) override {}
    void track(const Event&) override {}
    void trackError(const juce::String&, bool) override {}
    juce::String getAnonymousId() const override { return {}; }
};

// Reports the event "category.action" to the current session of the process, if there is one.
void trackEvent(const juce::String& category, const juce::String& action,
                const juce::StringPairArray& properties = {});

}  // namespace Zel::Analytics
