#pragma once

#include <juce_core/juce_core.h>

#include <atomic>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

// An HTTP server on 127.0.0.1 that records its requests. Paths that it wasn't given get an empty 404.
class LocalWebServer {
public:
    struct Request {
        juce::String path, head, body;
    };

    LocalWebServer();  // also clears the proxy variables
    ~LocalWebServer();

    juce::String address(const juce::String& path) const;
    void respond(const juce::String& path, const juce::String& body, int status = 200);
    void redirect(const juce::String& path, const juce::String& location);
    void staySilent(const juce::String& path) { respond(path, {}, 0); }  // keeps the client waiting

    std::vector<Request> getRequests() const;

private:
    struct Response {
        juce::String body;
        int status = 404;
        juce::String location = {};
    };

    void serve(std::unique_ptr<juce::StreamingSocket> client);

    juce::StreamingSocket listener;
    std::vector<std::unique_ptr<juce::StreamingSocket>> waitingClients;

    mutable std::mutex mutex;  // guards the two below
    std::map<juce::String, Response> responses;
    std::vector<Request> requests;

    std::atomic<bool> isStopping = false;
    std::thread thread;
};
