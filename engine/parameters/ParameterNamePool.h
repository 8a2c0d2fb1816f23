#pragma once

#include <cstdint>
#include <deque>
#include <string>

namespace Zel::H3M {

// Owns the generated keys and names of a parameter table. Each text stays at its address while the pool
// lives. It allocates, so tables are built when the library is loaded.
class ParameterNamePool {
public:
    ParameterNamePool() = default;
    ParameterNamePool(const ParameterNamePool&) = delete;

    const char* intern(std::string text) { return texts.emplace_back(std::move(text)).c_str(); }
    // The number follows the stem without a blank. An empty stem gives the key of a generated row: "288".
    const char* internNumbered(const std::string& stem, int32_t number) {
        return intern(stem + std::to_string(number));
    }

private:
    std::deque<std::string> texts;
};

}  // namespace Zel::H3M
