/*
 * Sends a request and checks each address before connecting to it, including those that redirects
 * lead to. perform runs the redirect loop, while performOnce makes a single connection and passes
 * the redirect's target back through location. The stream lives on the worker's stack and is
 * registered under the mutex while in use, so that cancel can reach it from another thread.
 * Cancelling is permanent for the client.
 */
#include "editor/online/WebClient.h"

#include "editor/online/Links.h"
#include "editor/online/Platform.h"

namespace Zel {

namespace {

bool isRedirect(int status) {
    return (status >= 301 && status <= 303) || status == 307 || status == 308;
}

// The location that a redirect names may be relative to the address that it came from.
juce::String resolveLocation(const juce::String& address, const juce::String& location) {
    if (location.contains("://")) return location;
    const juce::String scheme = address.upToFirstOccurrenceOf("://", true, false);
    if (location.startsWith("//")) return scheme + location.substring(2);
    const juce::String rest = address.substring(scheme.length()).initialSectionNotContaining("?#");
    const juce::String host = rest.upToFirstOccurrenceOf("/", false, false);
    // With rest "host/a/b", the location "c" becomes "host/a/c" and "/c" becomes "host/c". A bare
    // "host" has no folder to keep, so it gets its slash here too.
    if (location.startsWithChar('/') || host == rest)
        return scheme + host + "/" + location.trimCharactersAtStart("/");
    return scheme + rest.upToLastOccurrenceOf("/", true, false) + location;
}

}  // namespace

WebResponse WebClient::perform(WebRequest request) {
    juce::String address = request.url.toString(true);
    bool isAllowed = isSecureLink(address) || isLoopbackLink(address);
    for (int redirects = 0; isAllowed; ++redirects) {
        juce::String location;
        WebResponse response = performOnce(request, location);
        // At 5, six requests have been made. One more redirect goes to the caller as it is, with a
        // 3xx status that isSuccess rejects.
        if (!isRedirect(response.status) || location.isEmpty() || redirects == 5) return response;

        // Only this machine may point to this machine.
        const juce::String next = resolveLocation(address, location);
        isAllowed = isSecureLink(next) || (isLoopbackLink(next) && isLoopbackLink(address));
        address = next;
        // The new URL is built from the address alone, so without this copy a redirected POST
        // would turn into a GET.
        const juce::MemoryBlock question = request.url.getPostDataAsMemoryBlock();
        request.url = juce::URL::createWithoutParsing(next);
        if (!question.isEmpty()) request.url = request.url.withPOSTData(question);
    }
    return {};
}

WebResponse WebClient::performOnce(const WebRequest& request, juce::String& location) {
    if (!Platform::hasWebSupport()) return {};
    juce::WebInputStream stream(request.url, false);
    stream.withExtraHeaders(request.extraHeaders)
        .withConnectionTimeout(request.timeoutMs)
        .withNumRedirectsToFollow(0);  // JUCE would follow them to any address

    WebResponse response;
    // Registering comes before connecting: an earlier cancel is noticed here, and a later one
    // finds the stream to stop.
    if (setRunningStream(&stream) && stream.connect(nullptr)) {
        response.status = stream.getStatusCode();
        location = stream.getResponseHeaders()["Location"];
        if (request.maximumBodyBytes > 0) {
            response.body.setSize(size_t(request.maximumBodyBytes));
            response.body.setSize(
                size_t(std::max(0, stream.read(response.body.getData(), request.maximumBodyBytes))));
        }
    }
    // Unregisters the stream before it is destroyed. If cancel came in the meantime, whatever was
    // read is dropped and the status is 0.
    return setRunningStream(nullptr) ? response : WebResponse();
}

void WebClient::cancel() {
    const std::lock_guard lock(mutex);
    isCancelled = true;
    if (runningStream) runningStream->cancel();
}

bool WebClient::setRunningStream(juce::WebInputStream* stream) {
    const std::lock_guard lock(mutex);
    runningStream = stream;
    return !isCancelled;
}

}  // namespace Zel
