#include "editor/online/Platform.h"

#include "editor/online/VersionNumber.h"

#if JUCE_LINUX
#include <dlfcn.h>
#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>
#endif

namespace Zel::Platform {

juce::File hostApplication() {
    return juce::File::getSpecialLocation(juce::File::hostApplicationPath);
}

juce::String hostApplicationVersion() {
    return juce::File(hostApplication().getFullPathName().upToFirstOccurrenceOf(".app", true, false))
        .getVersion();
}

#if JUCE_LINUX

namespace {
std::vector<pid_t> browserLaunchers;  // children that haven't been reaped yet
}

juce::String updateFeedName() {
    return "linux64";
}

juce::String systemName() {
    return "Linux";
}

juce::String systemVersion() {
    utsname system{};
    ::uname(&system);
    return VersionNumber::parse(juce::String(system.release).initialSectionContainingOnly("0123456789."))
        .toString();
}

// JUCE's own query switches the locale of the process, and with it the host's decimal mark.
juce::String displayLanguage() {
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const juce::String locale = juce::SystemStats::getEnvironmentVariable(variable, {});
        if (locale.isNotEmpty()) return locale.initialSectionNotContaining(".@").replaceCharacter('_', '-');
    }
    return {};
}

// JUCE loads libcurl on first use, by these names, and crashes if there is none. It stays loaded for good,
// because its TLS libraries don't clean up when they are unloaded.
bool hasWebSupport() {
    static const bool isLoaded = std::ranges::any_of(
        std::array{"libcurl.so", "libcurl.so.4", "libcurl.so.3"},
        [](const char* name) { return ::dlopen(name, RTLD_NOW | RTLD_NODELETE) != nullptr; });
    return isLoaded;
}

// JUCE would pass the address through a shell.
bool launchBrowser(const juce::String& address) {
    std::erase_if(browserLaunchers, [](pid_t child) { return ::waitpid(child, nullptr, WNOHANG) != 0; });

    std::string program = "xdg-open", argument = address.toStdString();
    char* const arguments[] = {program.data(), argument.data(), nullptr};
    pid_t child = 0;
    if (::posix_spawnp(&child, program.c_str(), nullptr, nullptr, arguments, environ) != 0) return false;
    browserLaunchers.push_back(child);
    return true;
}

#elif JUCE_WINDOWS

juce::String updateFeedName() {
    return "win64";
}

juce::String systemName() {
    return "Windows";
}

juce::String systemVersion() {
    const juce::File folder = juce::File::getSpecialLocation(juce::File::windowsSystemDirectory);
    return VersionNumber::parse(folder.getChildFile("kernel32.dll").getVersion()).toString();
}

juce::String displayLanguage() {
    return juce::SystemStats::getDisplayLanguage();
}

bool hasWebSupport() {
    return true;
}

bool launchBrowser(const juce::String& address) {
    return juce::URL::createWithoutParsing(address).launchInDefaultBrowser();
}

#endif

}  // namespace Zel::Platform
