#pragma once

#include "editor/online/WebClient.h"

namespace Zel::Analytics {

// Sends the events of a session. The requests are made on its reporting thread.
class HttpSession {
public:
    virtual ~HttpSession() = default;

    // The URL carries the POST body. Returns whether the service accepted it.
    virtual bool request(const juce::URL& url, const juce::String& headers) = 0;
    // Makes the running request and all later ones fail. Any thread.
    virtual void cancel() = 0;

    bool post(const juce::String& address, const juce::String& headers, const juce::String& body) {
        return request(juce::URL::createWithoutParsing(address).withPOSTData(body), headers);
    }
};

class JuceHttpSession final : public HttpSession {
public:
    bool request(const juce::URL& url, const juce::String& headers) override {
        return client.perform({.url = url, .extraHeaders = headers, .timeoutMs = 1000}).isSuccess();
    }
    void cancel() override { client.cancel(); }

private:
    WebClient client;
};

}  // namespace Zel::Analytics
