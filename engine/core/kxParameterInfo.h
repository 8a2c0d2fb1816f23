#pragma once

#include <cstdint>

namespace Zel::H3M {

class kxParameterType;

// One row of an object's parameter table. Tables are constant and shared by all instances of a class.
struct kxParameterInfo {
    int32_t index = 0;                      // its place in the table
    const char* key = nullptr;              // in state files
    uint32_t group = 0;                     // 0 none, 1 to 10 a section of an editor, or a ParameterGroup
    float defaultValue = 0.0f;              // 0..1
    const char* name = nullptr;             // on screen; null for hidden data
    const kxParameterType* type = nullptr;  // null for data that getProperty and setProperty carry
    const char* description = nullptr;
    int32_t flags = 0;  // 2 choices that change the sound's character, 3 routing and ranges
};

}  // namespace Zel::H3M
