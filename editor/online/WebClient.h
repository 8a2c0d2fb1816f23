#pragma once

#include <juce_core/juce_core.h>

#include <mutex>

namespace Zel {

struct WebRequest {
    juce::URL url;  // with POST data it is a POST, otherwise a GET
    juce::String extraHeaders;
    int timeoutMs = 0;
    int maximumBodyBytes = 0;  // a longer response is cut there
};

struct WebResponse {
    bool isSuccess() const { return status >= 200 && status <= 299; }

    int status = 0;  // 0 when no server was reached
    juce::MemoryBlock body;
};

// Makes the web requests of one worker thread, to secure links and loopback links only.
class WebClient {
public:
    // Blocks until the response is there. Follows up to five redirects to other such links.
    WebResponse perform(WebRequest request);

    // Makes the running request fail within a second, and all later ones at once. Any thread.
    void cancel();

private:
    WebResponse performOnce(const WebRequest& request, juce::String& location);
    bool setRunningStream(juce::WebInputStream* stream);  // returns false once cancelled

    std::mutex mutex;
    juce::WebInputStream* runningStream = nullptr;
    bool isCancelled = false;
};

}  // namespace Zel
