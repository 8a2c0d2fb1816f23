#pragma once

#include <string>
#include <string_view>

// Where the tests find files. The folders are compiled into one file only, so that checkouts side by side
// share the cached objects of all others.

std::string builtContent(std::string_view path = "");  // of the content root that the build fills: "/Noises"
std::string testFile(std::string_view path);           // below tests/: "engine/registry/fixtures/levels.txt"
