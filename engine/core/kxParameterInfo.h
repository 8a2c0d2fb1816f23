#pragma once

#include <cstdint>

namespace Zel::H3M {

class kxParameterType;

// Values of kxParameterInfo::flags.
namespace ParameterFlags {
enum : int32_t {
    none = 0,
    character = 2,  // a choice that changes the sound's character: a mode, a filter type, a wave
    routing = 3,    // routing and ranges
};
}  // namespace ParameterFlags

// One row of an object's parameter table. Tables are constant and shared by all instances of a class.
struct kxParameterInfo {
    int32_t index = 0;                      // its place in the table
    const char* key = nullptr;              // in state files
    uint32_t group = 0;                     // 0 none, 1 to 10 a section of an editor, or a ParameterGroup
    float defaultValue = 0.0f;              // 0..1
    const char* name = nullptr;             // on screen; null for hidden data
    const kxParameterType* type = nullptr;  // null for data that getProperty and setProperty carry
    const char* description = nullptr;
    int32_t flags = ParameterFlags::none;
};

}  // namespace Zel::H3M
