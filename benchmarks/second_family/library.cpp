// A large patch library of the second engine family: 2000 patches of 300 lines each.
#include <string>

#include "benchmarks/Row.h"
#include "second_family/ZimLibrary.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel;

namespace {

// Mostly real values, as a sound has them, with some integers and records.
std::string patchText() {
    ZimPatch patch("0", "", "", '/', "");
    for (int32_t i = 0; i < 279; ++i) {
        const auto type = i % 4 == 0 ? ZimParameter::Integer : ZimParameter::Real;
        patch.parameters.push_back({std::to_string(1000 + i), i / 279.0, i, "", type});
    }
    patch.lineRecords.resize(10, {.reals = {0.1f, 0.2f, 0.3f, 0.4f, 0.5f, 0.6f}, .code = "cuto"});
    return patch.writeText();
}

// One group of 20 categories with 100 patches each.
std::string dumpText() {
    const std::string patch = patchText();
    std::string dump = "Quorvex Tonal Version 1.5 Dump\nMulti Category: 20\nGroup\n";
    for (int32_t category = 0; category < 20; ++category) {
        dump += "Category Dump: Category\n";
        for (int32_t i = 0; i < 100; ++i) dump += "Start Patch: Sound\n" + patch + "\nEnd Patch: Sound\n";
        dump += "End Category Dump: Category\n";
    }
    return dump + "End Multi Category:\n";
}

const Row importDump("second family/import a dump of 2000 patches", [](Measurement& row) {
    const TemporaryFolder folder;
    const std::string dump = folder.write("dump", dumpText());
    row.call([&] { ZimLibrary("", folder.path(""), '/').importDump(dump); });
});

const Row loadTree("second family/load a library of 2000 patches", [](Measurement& row) {
    const TemporaryFolder folder;
    folder.write("defaultLibrary", dumpText());
    // The first call, which isn't timed, imports the dump and writes the tree.
    row.call([&] { ZimLibrary(folder.path(""), folder.path(""), '/'); });
});

}  // namespace
