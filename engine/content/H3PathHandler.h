#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/content/H3File.h"

namespace Zel::H3M {

// How a host finds the files that patches name. Message thread.
class H3PathHandler {
public:
    virtual ~H3PathHandler() = default;

    // May replace an absolute path, such as one of another machine. Returns whether it did.
    virtual bool resolvePath(std::string& path) = 0;
    virtual std::unique_ptr<H3File> openFile(const std::string& path) = 0;  // for reading, or null
    virtual std::optional<std::string> getVariable(std::string_view name) = 0;
};

// Takes paths as they are and knows no variables.
class DefaultH3PathHandler : public H3PathHandler {
public:
    bool resolvePath(std::string&) override { return false; }
    std::unique_ptr<H3File> openFile(const std::string& path) override { return h3OpenFile(path, false); }
    std::optional<std::string> getVariable(std::string_view) override { return {}; }
};

// "/a", "\a" and "C:/a".
constexpr bool isAbsolutePath(std::string_view path) {
    return path.starts_with('/') || path.starts_with('\\') ||
           (path.size() > 1 && (unsigned char)(path[0]) >= 'A' && path[1] == ':');
}

// Relative paths start in a folder.
class FolderPathHandler final : public DefaultH3PathHandler {
public:
    explicit FolderPathHandler(std::string_view folder) : folder(folder) {}
    std::unique_ptr<H3File> openFile(const std::string& path) override {
        return DefaultH3PathHandler::openFile(isAbsolutePath(path) ? path : folder + "/" + path);
    }

private:
    const std::string folder;
};

using PathHandlerFactory = std::unique_ptr<H3PathHandler> (*)();

// What a new content manager finds its files with, unless it is given a handler of its own.
std::unique_ptr<H3PathHandler> createH3PathHandler();
void setPathHandlerFactory(PathHandlerFactory factory);  // null restores the default

}  // namespace Zel::H3M
