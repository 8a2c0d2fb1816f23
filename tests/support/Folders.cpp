#include "tests/support/Folders.h"

std::string builtContent(std::string_view path) {
    return KYT9_BUILT_CONTENT + std::string(path);
}

std::string testFile(std::string_view path) {
    return KYT9_TEST_FOLDER "/" + std::string(path);
}
