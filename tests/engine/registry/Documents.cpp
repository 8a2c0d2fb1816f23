// Every type of the registry comes back from its patch document as it was.
#include <gtest/gtest.h>

#include <random>

#include "engine/core/Log.h"
#include "engine/parameters/kxParameterType.h"
#include "engine/registry/DspRegistry.h"
#include "tests/support/Folders.h"
#include "tests/support/InstrumentOnBench.h"

using namespace Zel::H3M;

namespace {

std::vector<const char*> typeNames() {
    std::vector<const char*> names;
    for (const DspTypeEntry& entry : dspTypeList()) names.push_back(entry.name);
    return names;
}

// Buttons are no lasting values: they are released again after a press, so a document can't be
// expected to bring them back.
bool isValue(const kxParameterInfo& info) {
    return info.key && info.type && info.group != ParameterGroup::button;
}

void expectSameValues(const kxDSP& loaded, const kxDSP& saved) {
    for (int32_t index = 0; index < saved.getParameterCount(false); ++index) {
        const kxParameterInfo info = *saved.getParameterInfo(index);
        if (!isValue(info)) continue;
        const float before = saved.getParameter(index), after = loaded.getParameter(index);
        // For a parameter with steps only the step counts, since different floats may stand for
        // the same one. Others have to agree almost to the last digit.
        if (info.type->getStepCount() > 0)
            EXPECT_EQ(info.type->toStep(after), info.type->toStep(before)) << info.key;
        else
            EXPECT_NEAR(after, before, 1e-7f) << info.key;
    }
}

class Documents : public testing::TestWithParam<const char*> {
protected:
    Documents() {
        // The log is silenced while a test runs, and the destructor removes the sink so that it
        // doesn't outlast the fixture.
        h3SetDebugSink([](const char*) {});
    }
    ~Documents() override { h3SetDebugSink(nullptr); }
};

}  // namespace

TEST_P(Documents, BringBackRandomValues) {
    std::minstd_rand random(11);
    // The generator has a fixed seed, so a failure comes back in the next run. The rounds stop at
    // the first one that fails.
    for (int round = 0; round < 8 && !HasFailure(); ++round) {
        auto saved = InstrumentOnBench::withContent(GetParam());
        // Hidden parameters are left out: public ones, such as a cabinet model, overwrite them.
        for (int32_t index = 0; index < saved.dsp->getParameterCount(false); ++index)
            if (isValue(*saved.dsp->getParameterInfo(index)))
                saved.patch->setPartParameterByIndex(0, index, float(random() % 1001) / 1000.0f);
        // The values are thousandths from 0 to 1 with both ends possible, such as 333 for 0.333.
        // This call comes before the state is read.
        saved.idle();
        // First way back: a new instrument is built from the document of the whole patch.
        const InstrumentOnBench loaded(48000.0f, saved.patch->getState(), builtContent());
        saved.patch->notify(0, 0.0);  // applies what idle has posted: the release of buttons
        expectSameValues(*loaded.dsp, *saved.dsp);

        // Second way back: the state of a single part is put into a patch that already exists with
        // other values.
        auto playing = InstrumentOnBench::withContent(GetParam());
        ASSERT_TRUE(playing.patch->setPartState(0, saved.patch->getPartState(0, false), false, false));
        playing.patch->notify(0, 0.0);  // any audio call applies what was posted
        expectSameValues(*playing.dsp, *saved.dsp);
    }
}

TEST(Documents, KeepTheNameOfAFileThatIsMissing) {
    for (const auto& [type, content] : contentOfType) {
        // The document names a file that isn't there. Saving the patch again must still write its
        // path, or a user would lose the reference by opening and saving without the file.
        const InstrumentOnBench loaded(48000.0f, "<H3Patch><H3Part Type=\"" + std::string(type) +
                                                     "\"><Content>Far/Away.wav</Content></H3Part></H3Patch>");
        EXPECT_NE(loaded.patch->getState().find("Far/Away.wav"), std::string::npos) << type;
    }
}

INSTANTIATE_TEST_SUITE_P(Types, Documents, testing::ValuesIn(typeNames()),
                         [](const auto& name) { return std::string(name.param); });
