#pragma once

#include <atomic>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>

// A folder for the files of one test, removed with all that is in it.
class TemporaryFolder {
public:
    TemporaryFolder() {
        static std::atomic<int> count = 0;
        const std::filesystem::path parent = std::filesystem::temp_directory_path();
        std::error_code error;
        do folder = parent / std::string("kyt9-test-").append(std::to_string(++count));
        while (!std::filesystem::create_directory(folder, error) && !error);
    }
    ~TemporaryFolder() {
        std::error_code error;
        std::filesystem::remove_all(folder, error);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    std::string path(std::string_view name) const { return (folder / name).string(); }

    // Writes a file, with the folders that its name asks for, and returns its path.
    std::string write(std::string_view name, std::string_view bytes) const {
        const std::filesystem::path file = folder / name;
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file, std::ios::binary).write(bytes.data(), std::streamsize(bytes.size()));
        return file.string();
    }

private:
    std::filesystem::path folder;
};
