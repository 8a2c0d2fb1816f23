#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace Zel::Analytics::PostHog {

// A random version-4 UUID in lower case, with dashes.
juce::String makeIdentifier();

// Who the events come from.
struct UserIdentity {
    virtual ~UserIdentity() = default;
    virtual void save() {}

    juce::String opaqueId;           // random, and the same for all sessions of an installation
    juce::String userId, userEmail;  // empty unless the user has been identified
};

// An identity that is kept in the user's settings. The first run creates its opaque id.
class UserIdentityStorage final : public UserIdentity {
public:
    explicit UserIdentityStorage(juce::PropertiesFile& settings);
    void save() override;

private:
    juce::PropertiesFile& settings;
};

}  // namespace Zel::Analytics::PostHog
