/*
 * Answers HTTP requests on a thread of its own, one after the other, with what the test has stored
 * for each path. The test's calls and the thread share the responses and the recorded requests
 * under one mutex. A request is recorded before it is answered, so a client that has its answer
 * also finds its request in getRequests.
 */
#include "tests/support/ui/LocalWebServer.h"

#include <sys/socket.h>

#include <string>

LocalWebServer::LocalWebServer() {
    for (const char* variable :
         {"http_proxy", "https_proxy", "all_proxy", "HTTP_PROXY", "HTTPS_PROXY", "ALL_PROXY"})
        ::unsetenv(variable);
    listener.createListener(0, "127.0.0.1");
    thread = std::thread([this] {
        // The wait ends after 10 ms without a client, so the destructor's join returns soon after
        // the flag is set.
        while (!isStopping)
            if (listener.waitUntilReady(true, 10) == 1)
                serve(std::unique_ptr<juce::StreamingSocket>(listener.waitForNextConnection()));
    });
}

LocalWebServer::~LocalWebServer() {
    isStopping = true;
    thread.join();
}

juce::String LocalWebServer::address(const juce::String& path) const {
    return "http://127.0.0.1:" + juce::String(listener.getBoundPort()) + path;
}

void LocalWebServer::respond(const juce::String& path, const juce::String& body, int status) {
    const std::lock_guard lock(mutex);
    responses[path] = {body, status};
}

void LocalWebServer::redirect(const juce::String& path, const juce::String& location) {
    const std::lock_guard lock(mutex);
    // Status 307 makes the client repeat the same method and body at the new location.
    responses[path] = {{}, 307, location};
}

std::vector<LocalWebServer::Request> LocalWebServer::getRequests() const {
    const std::lock_guard lock(mutex);
    return requests;
}

void LocalWebServer::serve(std::unique_ptr<juce::StreamingSocket> client) {
    std::string headBytes;
    // Reads single bytes so that nothing of the body is taken along with the head.
    for (char character = 0; !headBytes.ends_with("\r\n\r\n"); headBytes += character)
        if (!client || client->read(&character, 1, true) != 1) return;
    const juce::String head(headBytes);
    const juce::String path = juce::StringArray::fromTokens(head, false)[1];
    // Without this header the text is empty and counts as 0, so no body is awaited.
    std::string body(size_t(head.fromFirstOccurrenceOf("Content-Length:", false, true).getIntValue()), '\0');
    if (!body.empty() && client->read(body.data(), int(body.size()), true) != int(body.size())) return;

    std::unique_lock lock(mutex);
    requests.push_back({path, head, body});
    // An unknown path inserts a default Response here, hence the 404.
    const Response response = responses[path];
    lock.unlock();

    if (response.status == 0) {
        // Keeping the socket leaves the connection open.
        waitingClients.push_back(std::move(client));
        return;
    }
    const std::string text = response.body.toStdString();
    const std::string bytes =
        "HTTP/1.1 " + std::to_string(response.status) + " Status\r\nConnection: close\r\n" +
        (response.location.isEmpty() ? "" : "Location: " + response.location.toStdString() + "\r\n") +
        "Content-Length: " + std::to_string(text.size()) + "\r\n\r\n" + text;
    ::send(client->getRawSocketHandle(), bytes.data(), bytes.size(),
           MSG_NOSIGNAL);  // the client may leave early
}
