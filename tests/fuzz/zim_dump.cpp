#include <cstdlib>
#include <set>

#include "second_family/ZimDumpReader.h"

// Any bytes are imported without harm, and no two groups get the same name. No file is written.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Zel::ZimLibrary library("", "/nonexistent/", '/');
    Zel::ZimDumpReader(library).read({reinterpret_cast<const char*>(data), size});
    const std::set names(library.groupDisplayNames.begin(), library.groupDisplayNames.end());
    if (names.size() != library.groups.size()) std::abort();
    return 0;
}
