/*
 * Exercises changes to the part tree and to the state of parts, alone and while audio runs. An
 * edit builds and publishes new parts at once, render() adopts them as the audio side, and a later
 * idle() frees what was replaced; many checks depend on that order. The first tests look at the
 * tree's descendant counts and at part lifetimes, later ones at fades, copied state and what a new
 * part is told. The last runs edits against a rendering thread and then checks that no part or
 * voice is left.
 */
#include <thread>

#include "tests/engine/patch/PatchFixture.h"

using namespace Zel::H3M;

using PatchEditing = PatchFixture;
using PatchEditingThreads = PatchFixture;

namespace {

// Lists the descendant count of each part in index order. Grandchildren count too, so a chain of
// three parts reads 2, 1, 0.
std::vector<int32_t> descendantsOf(const H3Patch& patch) {
    std::vector<int32_t> counts;
    for (int32_t part = 0; part < patch.getPartCount(); ++part)
        counts.push_back(patch.getDescendantCount(part));
    return counts;
}

struct Observer : kxObserver {
    int32_t notify(kxDSP*, int32_t, int32_t, float, void*, int32_t) override { return 0; }
};

constexpr const char* probe = "<H3Part Type='Probe' Name='New'><Level>0.5</Level></H3Part>";

}  // namespace

TEST_F(PatchEditing, KeepsTheTree) {
    using Counts = std::vector<int32_t>;
    load("<H3Part Type='ProbeMidi' Children='1'/><H3Part Type='Probe'/>");
    EXPECT_TRUE(patch->insertPart(2, probe, true));
    // Index 2 is just behind the MIDI part's last child, and a part inserted there joins that MIDI
    // part.
    EXPECT_EQ(descendantsOf(*patch), (Counts{2, 0, 0}));
    EXPECT_TRUE(patch->insertPart(0, probe, true));
    EXPECT_EQ(descendantsOf(*patch), (Counts{0, 2, 0, 0}));
    // Part 1 has two parts after it, so 3 cannot be met, and -1 is no count. Neither call changes
    // the tree.
    patch->setDescendantCount(1, 3);
    patch->setDescendantCount(2, -1);
    EXPECT_EQ(descendantsOf(*patch), (Counts{0, 2, 0, 0}));
    patch->setDescendantCount(0, 3);
    EXPECT_EQ(descendantsOf(*patch), (Counts{3, 2, 0, 0}));
    EXPECT_TRUE(patch->removePart(2));
    // Part 2 was below both part 0 and part 1, so each loses one: 3 becomes 2 and 2 becomes 1.
    EXPECT_EQ(descendantsOf(*patch), (Counts{2, 1, 0}));
    EXPECT_TRUE(patch->replacePart(0, probe, true));
    EXPECT_EQ(descendantsOf(*patch), (Counts{2, 1, 0}));
    EXPECT_TRUE(patch->replacePart(1, probe, true));
    // A MIDI part replaced by an instrument gives up its child, which stays below part 0.
    // Replacing it with a MIDI part again, next, takes the child back.
    EXPECT_EQ(descendantsOf(*patch), (Counts{2, 0, 0}));
    EXPECT_TRUE(patch->replacePart(1, "<H3Part Type='ProbeMidi'/>", true));
    EXPECT_EQ(descendantsOf(*patch), (Counts{2, 1, 0}));
    while (patch->getPartCount() > 0) EXPECT_TRUE(patch->removePart(0));
    render();

    // Type names must match exactly: a different case or a trailing space is refused.
    for (const char* refused :
         {"", "<H3Patch/>", "<H3Part/>", "<H3Part Type='probe'/>", "<H3Part Type='Probe '/>"})
        EXPECT_FALSE(patch->insertPart(0, refused, true)) << refused;
    // The patch is empty by now, so 0 would be the one valid index.
    EXPECT_FALSE(patch->insertPart(1, probe, true));
    EXPECT_FALSE(patch->removePart(0));
}

TEST_F(PatchEditing, LimitsHowDeepPartsAreNested) {
    std::string parts;
    // Builds a chain of 201 parts in which each claims all that follow, so part n asks for 200 - n
    // descendants.
    for (int32_t below = 200; below >= 0; --below)
        parts += "<H3Part Type='ProbeMidi' Children='" + std::to_string(below) + "'/>";
    load(parts);
    // Part 31 still gets its 200 - 31 = 169. Part 32 asked for 168 but is cut to none, which
    // bounds the recursion through ProbeMidi::process().
    EXPECT_EQ(patch->getDescendantCount(31), 169);
    EXPECT_EQ(patch->getDescendantCount(32), 0);
    render();
}

TEST_F(PatchEditing, PartsLiveUntilTheAudioSideHasLeftThem) {
    load("<H3Part Type='Probe'/>");
    // The reference outlives the replacement below, as the old part is freed by the idle() that
    // follows render(). It must not be used after that.
    Probe& old = part(0);
    EXPECT_TRUE(patch->insertPart(1, probe, true));   // published, not yet adopted
    EXPECT_TRUE(patch->replacePart(0, probe, true));  // neither is this: the old part still plays
    // The old part, its replacement and the inserted one.
    EXPECT_EQ(Probe::alive, 3);
    patch->idle();
    // Without a rendered block the audio side may still use the old part, so idle() frees nothing
    // yet.
    EXPECT_EQ(Probe::alive, 3);
    EXPECT_EQ(old.releaseCount, 0);
    render();
    // Adopting the new tree is what releases the old part's voices, before it is deleted.
    EXPECT_EQ(old.releaseCount, 1);
    patch->idle();
    EXPECT_EQ(Probe::alive, 2);
    EXPECT_STREQ(patch->getPartName(0), "New");
}

TEST_F(PatchEditing, TakesASoundingPartOutWithoutAClick) {
    load("<H3Part Type='Probe'><Level>1</Level></H3Part>");
    const std::string other = "<H3Part Type='Probe'><Level>0</Level></H3Part>";
    const auto expectNoJump = [&](float from, float to) {
        // Carried over from block to block, so a jump at a block boundary is caught as well. 40
        // blocks of 64 samples are 2560, about 58 ms at 44100 Hz.
        float last = from;
        for (int32_t block = 0; block < 40; ++block) {
            render();
            for (const float sample : left) {
                // A step of 0.03 at most means that a change from 1 to 0 is spread over at least
                // 34 samples.
                ASSERT_NEAR(sample, last, 0.03f) << "block " << block;
                last = sample;
            }
        }
        EXPECT_NEAR(last, to, 0.001f);
    };
    expectNoJump(1.0f, 1.0f);
    patch->replacePart(0, other, true);
    expectNoJump(1.0f, 0.0f);
    patch->insertPart(1, probe, true);
    expectNoJump(0.0f, 0.5f);
    patch->removePart(1);
    // One block later the fade may still be under way, so the second removal is measured from the
    // level reached and not from 0.5.
    const float soonAfter = render();
    patch->removePart(0);
    expectNoJump(soonAfter, 0.0f);
}

TEST_F(PatchEditing, CopiesThePartsState) {
    load(
        "<H3Part Type='Probe' Name='A'><Level>0.5</Level><Mode>Warm</Mode>"
        "<H3Assign Source='Edit1' Dest='Level' Mode='Relative' SourceValue='0.75'/></H3Part><H3Part "
        "Type='Probe'/>");
    const std::string state = patch->getPartState(0, false);
    EXPECT_TRUE(patch->setPartState(0, state, false, true));
    EXPECT_EQ(patch->getAssignments().size(), 1u);  // not one more
    // Queued just before the state is replaced, to show that the old value does not survive into
    // the new part.
    patch->setPartParameterByIndex(1, Probe::Switch, 1.0f);
    EXPECT_TRUE(patch->setPartState(1, state, true, false));
    EXPECT_EQ(patch->getPartState(1, false).find("Switch"), std::string::npos);  // what is under way is saved
    render();
    EXPECT_STREQ(patch->getPartName(1), "A");
    EXPECT_EQ(part(1).getParameter(Probe::Mode), 0.75f);
    EXPECT_EQ(part(1).getParameter(Probe::Switch), 0.0f);

    // Changes the listed values and leaves the rest, so Mode stays at 0.75. A state for another
    // part type is refused.
    EXPECT_TRUE(patch->setPartValues(1, "<H3Part Type='Probe'><Switch>1</Switch></H3Part>"));
    EXPECT_FALSE(patch->setPartValues(1, "<H3Part Type='ProbeMidi'><Switch>0</Switch></H3Part>"));
    render();
    EXPECT_EQ(part(1).getParameter(Probe::Mode), 0.75f);
    EXPECT_EQ(part(1).getParameter(Probe::Switch), 1.0f);
}

TEST_F(PatchEditing, NotifiesNewPartsOfTheSongPosition) {
    load("<H3Part Type='Probe'/>");
    context.playing = true;
    patch->notify(Transport::started, 0.0);
    // Sent before the new part exists. The patch has to remember the bend, as well as the running
    // transport, and pass both on.
    send(0xE0, 0x00, 0x00);
    EXPECT_TRUE(patch->insertPart(1, probe, true));
    render();
    EXPECT_TRUE(part(1).lastNotification & Transport::started);
    EXPECT_EQ(part(1).lastEvent().bend, -1.0f);
}

TEST_F(PatchEditing, OnlyANewPartSetsTheBendRange) {
    struct Bender final : Probe {
        using Probe::Probe;
        bool prepare(H3ProcessContext* newContext) override {
            owner->setBendRange(BendDirection::Up, 12);
            return Probe::prepare(newContext);
        }
    };
    addDspType("ProbeBender", create<Bender>, DspKind::Instrument);
    // The parameter covers 24 semitones, so 2 / 24 reads as 2.
    const auto range = [&] { return std::lround(24.0f * patch->getParameter(PatchParameter::BendRangeUp)); };
    load("<H3Part Type='Probe'/>");
    EXPECT_TRUE(patch->insertPart(0, "<H3Part Type='ProbeBender'/>", true));
    // The part has been prepared, but its range takes effect when the audio side adopts it; until
    // then the playing parts keep theirs.
    EXPECT_EQ(range(), 2);
    render();
    EXPECT_EQ(range(), 12);

    // Stands for a choice made after loading, which the part's second prepare() must not overwrite
    // with 12.
    patch->setParameter(PatchParameter::BendRangeUp, 7.0f / 24.0f);
    patch->setPartParameterByIndex(0, PartSwitch::mute, 1.0f);
    for (int32_t block = 0; block < 100; ++block) render();
    patch->idle();  // resets it
    EXPECT_EQ(part(0).prepareCount, 2);
    render();
    EXPECT_EQ(range(), 7);
}

TEST_F(PatchEditingThreads, GoOnWhileAudioPlays) {
    load(
        "<H3Part Type='ProbeMidi' Children='2'/><H3Part Type='Probe'/><H3Part Type='ProbeEffect'/>"
        "<H3Assign Source='Edit1' Dest='Level' Mode='Relative'/>");
    std::atomic<bool> done = false;
    std::thread audio([&] {
        for (int32_t block = 0; !done; ++block) {
            send(uint8_t(block % 4 ? 0x90 : 0x80), uint8_t(block % 128), 100);
            patch->setParameter(PatchParameter::Edit1, float(block % 10) * 0.1f);
            // Index 3 may not exist at that moment, since the other thread adds and removes parts,
            // so the patch must cope with a stale index.
            patch->setPartParameterByIndex(block % 4, block % 3 ? PartSwitch::mute : Probe::Level,
                                           float(block / 100 % 2));
            render();
        }
    });
    for (int32_t round = 0; round < 400; ++round) {
        // Parts are added and removed on this thread alone, so the count still holds when the
        // switch below uses it.
        const int32_t count = patch->getPartCount();
        switch (round % 8) {
            case 0:
                patch->insertPart(count / 2, round % 16 ? probe : "<H3Part Type='TestSynth'/>", true);
                patch->getPartDsp(count / 2)->setObserver(std::make_unique<Observer>());
                break;
            case 1:
                patch->replacePart(count - 1, probe, true);
                break;
            case 2:
                patch->addAssignment({H3AssignSource::Edit, 0}, count - 1, Probe::Level,
                                     H3AssignMode::Relative, nullptr, 0.0f, 1.0f);
                break;
            case 3:
                patch->postPartParameter(count - 1, PartSwitch::solo, float(round / 8 % 2));
                break;
            case 4:
                // Keeps at least two parts, so index 0 and count - 1 stay usable in the other
                // cases.
                if (count > 2) patch->removePart(count / 2);
                break;
            case 5:
                patch->setPartState(0, "<H3Part Type='ProbeMidi'><Level>0.1</Level></H3Part>", true, true);
                break;
            case 6:
                patch->setStateKeepingParts("<H3Patch><Mod1Data>01</Mod1Data><Octave>1</Octave></H3Patch>");
                break;
            case 7: {
                int32_t size = 0;
                patch->getState();
                patch->getProperty(PatchProperty::StereoMeter, &size);
                patch->getParameterInfo(PatchParameter::Edit1)->type->formatText(0.5f);
            }
        }
        // As 3 and 8 share no factor, each kind of edit gets its turn with an idle() within 24
        // rounds.
        if (round % 3 == 0) patch->idle();
        std::this_thread::yield();
    }
    // Audio must have stopped before the clean-up below, which renders from this thread.
    done = true;
    audio.join();
    while (patch->getPartCount() > 0) patch->removePart(0);
    // Adopts the empty tree; without this block idle() could not free the parts just removed.
    render();
    patch->idle();
    EXPECT_EQ(Probe::alive, 0);
    EXPECT_EQ(pool.getVoicesInUse(), 0);
}
