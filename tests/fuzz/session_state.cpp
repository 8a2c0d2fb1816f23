#include "tests/fuzz/PluginOnTrial.h"
#include "tests/support/FileBytes.h"

// Any bytes are a state or refused. A document alone gets the frame of a
// state, so that its length may change.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static PluginOnTrial trial;
    std::string state(reinterpret_cast<const char*>(data), size);
    if (state.starts_with('<'))
        state = littleEndian()
                    .text("K9S1")
                    .add(int32_t(size))
                    .add(int32_t(size))
                    .text(state)
                    .text({"\1\0\0\0a", 5});
    trial.check([&](Zel::PluginWrapperBase& plugin) {
        plugin.setStateInformation(state.data(), int(state.size()));
        return plugin.getLastLoadResult();
    });
    return 0;
}
