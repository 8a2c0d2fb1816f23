// What parts and their patch see of each other while documents are read and saved.
#include "tests/engine/patch/PatchFixture.h"

using namespace Zel::H3M;

namespace {

// An edit of its Mode resets its Level, as the shape of an oscillator resets the knobs that belong to it. Its
// Switch sets the patch's bend range.
class Coupled final : public Probe {
public:
    using Probe::Probe;

    // The reset goes through Probe::setParameter, so it doesn't come back into this override.
    // While a document loads it has to stay out: in hard, Level stands before Mode, and reading
    // Mode would wipe out the 0.75 just read.
    void setParameter(int32_t index, float value) override {
        Probe::setParameter(index, value);
        if (index == Mode && !loading) Probe::setParameter(Level, 0.0f);
        if (index == Switch) owner->setBendRange(BendDirection::Up, value > 0.5f ? 24 : 0);
    }
    bool setProperty(uint32_t code, const void* data, int32_t size) override {
        if (code == Property::loadBegins || code == Property::loadEnds)
            loading = code == Property::loadBegins;
        // Only the beginnings are counted, so one document read into the part adds exactly one.
        loads += code == Property::loadBegins;
        return Probe::setProperty(code, data, size);
    }
    const void* getProperty(uint32_t code, int32_t* size) override {
        if (code != Property::partListA) return Probe::getProperty(code, size);
        // The links are set anew on each call, because the patch writes into the last one when it
        // chains this list to that of another part.
        nodes[0].next = &nodes[1];
        nodes[1].next = nullptr;
        return nodes;
    }

    bool loading = false;
    int loads = 0;
    PropertyListNode nodes[2];
};

struct PatchLoading : PatchFixture {
    PatchLoading() { addDspType("Coupled", create<Coupled>, DspKind::Instrument); }
    Coupled& coupled(int32_t index = 0) { return static_cast<Coupled&>(part(index)); }
    float level() { return part(0).getParameter(Probe::Level); }
};

constexpr const char* empty = "<H3Part Type='Coupled'/>";
constexpr const char* hard = "<H3Part Type='Coupled'><Level>0.75</Level><Mode>Hard</Mode></H3Part>";

}  // namespace

TEST_F(PatchLoading, MarksTheValuesOfADocumentButNotEdits) {
    load(std::string(hard) + empty);
    EXPECT_EQ(level(), 0.75f);
    EXPECT_EQ(coupled(0).loads, 1);
    EXPECT_EQ(coupled(1).loads, 0);

    patch->postPartParameter(0, Probe::Switch, 0.0f);  // so that a copy is saved
    EXPECT_NE(patch->getState().find("<Level>0.75<"), std::string::npos);
    // The edit is still waiting for a render here, yet the saved text must already show what it
    // does to Level. After the render the playing part has to agree.
    patch->postPartParameter(0, Probe::Mode, 0.0f);
    EXPECT_EQ(patch->getState().find("<Level>0.75<"), std::string::npos);
    render();
    EXPECT_EQ(level(), 0.0f);

    patch->setPartValues(0, hard);
    EXPECT_NE(patch->getState().find("<Level>0.75<"), std::string::npos);
    render();
    EXPECT_EQ(level(), 0.75f);
    EXPECT_FALSE(coupled().loading);
}

TEST_F(PatchLoading, MarksADocumentThatArrivesWhileThePartIsReset) {
    load(empty);
    patch->setPartParameterByIndex(0, PartSwitch::mute, 1.0f);
    // The blocks let the mute fade run out, so the part is waiting for its reset when the document
    // comes. Rendering alone must not deliver it: loads stays 0 until idle has run.
    for (int block = 0; block < 100; ++block) render();
    patch->setPartState(0, hard, false, false);
    render();
    EXPECT_EQ(coupled().loads, 0);
    patch->idle();
    render();
    EXPECT_EQ(level(), 0.75f);
    EXPECT_FALSE(coupled().loading);
}

TEST_F(PatchLoading, SavingLeavesThePlayingPatchAlone) {
    load(empty);
    // If Switch is set to 0 in a part made for saving, that part asks its owner for a bend range
    // of 0. The request must not reach the patch that plays.
    const float range = patch->getParameter(PatchParameter::BendRangeUp);
    patch->postPartParameter(0, Probe::Level, 1.0f);
    patch->getState();
    render();
    EXPECT_EQ(patch->getParameter(PatchParameter::BendRangeUp), range);

    // A value of 1 is above 0.5 and asks for a range of 24, which the patch reports as 1.0, but
    // only once the edit is rendered.
    patch->postPartParameter(0, Probe::Switch, 1.0f);
    EXPECT_NE(patch->getState().find("<Switch>"), std::string::npos);
    render();
    EXPECT_EQ(patch->getParameter(PatchParameter::BendRangeUp), 1.0f);
}

TEST_F(PatchLoading, ChainsTheListsOfItsParts) {
    // The Probe in the middle has no list and must not break the chain. The later part comes
    // first: the last node of part 2 leads to the first node of part 0.
    load(std::string(empty) + "<H3Part Type='Probe'/>" + empty);
    int32_t size = 0;
    EXPECT_EQ(patch->getProperty(Property::partListA, &size), coupled(2).nodes);
    EXPECT_EQ(size, 8);
    EXPECT_EQ(coupled(2).nodes[1].next, coupled(0).nodes);
    EXPECT_EQ(patch->getProperty(Property::partListB, &size), nullptr);
}
