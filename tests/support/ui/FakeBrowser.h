#pragma once

#include <juce_core/juce_core.h>

#include <cstdlib>

#include "tests/support/TemporaryFolder.h"

// Stands in for the user's browser while it lives, and records the last address that it was given.
class FakeBrowser {
public:
    FakeBrowser() {
        const juce::File program(folder.path("xdg-open"));
        program.replaceWithText("#!/bin/sh\nprintf %s \"$1\" >" + folder.path("opened") + "\n", false, false,
                                "\n");
        program.setExecutePermission(true);
        ::setenv("PATH", (folder.path("") + ":" + path).c_str(), 1);
    }
    ~FakeBrowser() { ::setenv("PATH", path.c_str(), 1); }

    juce::String address() const { return juce::File(folder.path("opened")).loadFileAsString(); }

private:
    const TemporaryFolder folder;
    const std::string path = ::getenv("PATH");
};
