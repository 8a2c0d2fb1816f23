#include "editor/online/WebClient.h"

#include "editor/online/Links.h"
#include "editor/online/Platform.h"

namespace Zel {

WebResponse WebClient::perform(const WebRequest& request) {
    const juce::String address = request.url.toString(true);
    if (!(isSecureLink(address) || isLoopbackLink(address)) || !Platform::hasWebSupport()) return {};

    juce::WebInputStream stream(request.url, false);
    stream.withExtraHeaders(request.extraHeaders)
        .withConnectionTimeout(request.timeoutMs)
        .withNumRedirectsToFollow(5);

    WebResponse response;
    if (setRunningStream(&stream) && stream.connect(nullptr)) {
        response.status = stream.getStatusCode();
        if (request.maximumBodyBytes > 0) {
            response.body.setSize(size_t(request.maximumBodyBytes));
            response.body.setSize(
                size_t(std::max(0, stream.read(response.body.getData(), request.maximumBodyBytes))));
        }
    }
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
