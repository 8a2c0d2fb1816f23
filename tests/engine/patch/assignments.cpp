/*
 * Covers the path from a control, such as a knob, controller or key, through an assignment to a
 * parameter or part switch. The first test calls evaluate() on bare assignments; the others let a
 * patch apply them and look at the parameter, the saved state or the knob's text. They also pin
 * down what the patch does when assignments are added, replaced, removed or refused. The last one
 * runs two patches in parallel threads to show that their texts do not mix.
 */
#include <thread>

#include "tests/engine/patch/PatchFixture.h"

using namespace Zel::H3M;

using PatchAssignments = PatchFixture;

namespace {
constexpr H3AssignControl knob1{H3AssignSource::Edit, 0};
constexpr H3AssignControl knob2{H3AssignSource::Edit, 1};
constexpr H3AssignControl controller7{H3AssignSource::CC, 7};
// The result that stands for leaving the target alone. It is compared with ==, so it cannot be a
// NaN.
constexpr float none = H3Assignment::noChange;
}  // namespace

TEST_F(PatchAssignments, TurnControlsIntoValuesByTheirMode) {
    // Inputs of a row are fed in order to one assignment. Linear maps 0.5 to 0.25 + 0.5 * 0.5 =
    // 0.5, whereas Proportional passes 0.4 through unscaled. Switch changes over at 0.5 itself. A
    // negative input is a release: Held then returns to the minimum and Toggle does nothing, while
    // an input of 0 still counts as a press for Toggle.
    const struct {
        H3AssignMode mode;
        std::vector<float> inputs;
        std::vector<float> results;
    } cases[] = {
        {H3AssignMode::Linear, {0.0f, 0.5f, 1.0f}, {0.25f, 0.5f, 0.75f}},
        {H3AssignMode::Switch, {0.4f, 0.5f}, {0.25f, 0.75f}},
        {H3AssignMode::Proportional, {0.4f}, {0.4f}},
        {H3AssignMode::Current, {1.0f, -1.0f}, {0.75f, none}},
        {H3AssignMode::Trigger, {1.0f, -1.0f}, {0.75f, none}},
        {H3AssignMode::Toggle, {1.0f, -1.0f, 1.0f, -1.0f, 0.0f}, {0.75f, none, 0.25f, none, 0.75f}},
        {H3AssignMode::Held, {1.0f, -1.0f}, {0.75f, 0.25f}},
        {H3AssignMode::Velocity, {0.5f, -1.0f}, {0.5f, none}},
    };
    for (const auto& [mode, inputs, results] : cases) {
        // Made anew for each mode, because Toggle remembers which end comes next.
        H3Assignment assignment;
        assignment.mode = mode;
        assignment.min = 0.25f;
        assignment.max = 0.75f;
        for (size_t step = 0; step < inputs.size(); ++step)
            EXPECT_EQ(assignment.evaluate(inputs[step]), results[step]) << int(mode) << " step " << step;
        assignment.active = false;
        EXPECT_EQ(assignment.evaluate(1.0f), none);
    }
}

TEST_F(PatchAssignments, RelativeOnesMoveAParameterAroundItsOwnValue) {
    load("<H3Part Type='Probe'/>");
    patch->addAssignment(knob1, 0, Probe::Level, H3AssignMode::Relative, nullptr, 0.0f, 1.0f);
    patch->addAssignment(knob2, 0, Probe::Level, H3AssignMode::Relative, nullptr, 0.25f, 0.75f);
    patch->addAssignment(knob1, 0, PartSwitch::mute, H3AssignMode::Relative, nullptr, 0.0f, 1.0f);
    patch->setPartParameterByIndex(0, Probe::Level, 0.2f);
    EXPECT_FLOAT_EQ(part(0).getParameter(Probe::Level), 0.2f);
    patch->setParameter(PatchParameter::Edit2, 1.0f);
    // The width of the range counts, not its ends: 0.2 + (0.75 - 0.25) = 0.7.
    EXPECT_FLOAT_EQ(part(0).getParameter(Probe::Level), 0.7f);
    EXPECT_FALSE(part(0).isMuted);
    patch->setParameter(PatchParameter::Edit1, 1.0f);
    // Both offsets add up, 0.2 + 0.5 + 1.0 = 1.7, and the sum is limited to 1.
    EXPECT_FLOAT_EQ(part(0).getParameter(Probe::Level), 1.0f);
    EXPECT_TRUE(part(0).isMuted);
    // The state saves the parameter's own 0.2 and not the shifted value, or each save and load
    // would move it further.
    EXPECT_NE(patch->getPartState(0, false).find("<Level>0.2"), std::string::npos);

    while (!patch->getAssignments().empty()) patch->removeAssignment(patch->getAssignments().front().get());
    // The own value was kept apart from the offsets, so removing the assignments brings back 0.2
    // at the next block.
    render();
    EXPECT_FLOAT_EQ(part(0).getParameter(Probe::Level), 0.2f);
    EXPECT_FALSE(part(0).isMuted);
}

TEST_F(PatchAssignments, OfKnobsMayFormCycles) {
    load(
        "<H3Assign Source='Edit1' Dest='Edit2'/><H3Assign Source='Edit2' Dest='Edit1' Min='1' Max='0'/>"
        "<H3Assign Source='Edit3' Dest='Edit3' Mode='Relative'/><H3Part Type='Probe'/>");
    // The second assignment inverts, so following the cycle would give Edit1 0.75, then Edit2
    // 0.75, then Edit1 0.25 and so on without end. One pass has to be enough.
    patch->setParameter(PatchParameter::Edit1, 0.25f);
    EXPECT_EQ(patch->getParameter(PatchParameter::Edit2), 0.25f);
    patch->setParameter(PatchParameter::Edit3, 0.75f);
    // Edit3 is added to itself: 0.75 + 0.75 = 1.5, limited to 1. Index 2 is the third knob.
    EXPECT_EQ(part(0).settings->knobs[2], 1.0f);
    for (int32_t knob = 0; knob < 6; ++knob) {
        patch->setParameter(PatchParameter::Edit1Display + knob, 0.0f);
        const kxParameterInfo* info = patch->getParameterInfo(PatchParameter::Edit1 + knob);
        EXPECT_FALSE(info->type->formatText(0.5f).empty());
    }
}

TEST_F(PatchAssignments, KnobsCanShowTheirTargets) {
    load(
        "<Edit1Display>Value</Edit1Display><Edit2Display>Value</Edit2Display><H3Part Type='Probe'>"
        "<H3Assign Source='Edit1' Dest='Mode'/><H3Assign Source='Edit2' Dest='Mute'/></H3Part>");
    const auto textOf = [&](int32_t index) { return patch->getParameterInfo(index)->type->formatText(0.5f); };
    patch->setParameter(PatchParameter::Edit1, 0.75f);
    patch->setParameter(PatchParameter::Edit2, 0.75f);
    // The text comes from the target's current value, 0.75, and not from the 0.5 passed in, which
    // would be the third text. The space at the end precedes a unit, and this parameter has none.
    EXPECT_EQ(textOf(PatchParameter::Edit1), "Warm ");
    EXPECT_EQ(textOf(PatchParameter::Edit2), "Mute");
    // Edit3 was not told to show a value, so it formats the 0.5 it is given.
    EXPECT_EQ(textOf(PatchParameter::Edit3), "50 %");
}

TEST_F(PatchAssignments, NameAnUnnamedController) {
    load("<H3Part Type='Probe'/>");
    patch->addAssignment(controller7, 0, Probe::Level, H3AssignMode::Linear, nullptr, 0.0f, 1.0f);
    EXPECT_EQ(patch->getSourceName(controller7), "Loudness");
    patch->addAssignment(controller7, 0, Probe::Mode, H3AssignMode::Linear, nullptr, 0.0f, 1.0f);
    // The first target names the controller; a second one does not rename it.
    EXPECT_EQ(patch->getSourceName(controller7), "Loudness");
    patch->removePartAssignments(0);
    EXPECT_TRUE(patch->getAssignments().empty());

    // Out of reach.
    patch->addAssignment({H3AssignSource::CC, 132}, 0, Probe::Level, H3AssignMode::Linear, nullptr, 0.0f,
                         1.0f);
    // The only part has index 0 and no parameter 99. Such requests, like the one with controller
    // 132 above, leave the list empty.
    patch->addAssignment(controller7, 1, Probe::Level, H3AssignMode::Linear, nullptr, 0.0f, 1.0f);
    patch->addAssignment(controller7, 0, 99, H3AssignMode::Linear, nullptr, 0.0f, 1.0f);
    EXPECT_TRUE(patch->getAssignments().empty());
}

TEST_F(PatchAssignments, KeysSwitchWhatHasTwoStatesAndRecallAllElse) {
    load("<H3Part Type='Probe'><Level>0.5</Level></H3Part>");
    const auto assign = [&](int32_t key, int32_t destination) {
        patch->addAssignment({H3AssignSource::Keyswitch, key}, 0, destination, H3AssignMode::Linear, nullptr,
                             0.1f, 0.2f);
        const H3Assignment& added = *patch->getAssignments().back();
        return std::tuple(added.mode, added.min, added.max);
    };
    EXPECT_EQ(assign(0, Probe::Switch), std::tuple(H3AssignMode::Current, 0.0f, 1.0f));
    EXPECT_EQ(assign(1, PartSwitch::mute), std::tuple(H3AssignMode::Current, 0.0f, 1.0f));
    // A key recalls what the parameter holds when the assignment is made, so both ends become 0.5
    // and the 0.1 and 0.2 passed in are ignored.
    EXPECT_EQ(assign(2, Probe::Level), std::tuple(H3AssignMode::Trigger, 0.5f, 0.5f));
}

TEST_F(PatchAssignments, AReplacementKeepsTheRange) {
    load("<H3Part Type='Probe'><H3Assign Source='Edit1' Dest='Level' Min='0.5' Max='0.75'/></H3Part>");
    // The old assignment is passed as the one to replace. Its 0.5 to 0.75 wins over the 0 to 1
    // given here.
    patch->addAssignment(knob2, 0, Probe::Level, H3AssignMode::Linear, patch->getAssignments().front().get(),
                         0.0f, 1.0f);
    render();
    patch->setParameter(PatchParameter::Edit2, 1.0f);
    // Moved last, to show that the old source is detached: if still linked, it would pull Level to
    // 0.5 + 0.1 * 0.25 = 0.525.
    patch->setParameter(PatchParameter::Edit1, 0.1f);
    EXPECT_EQ(patch->getAssignments().size(), 1u);
    EXPECT_FLOAT_EQ(part(0).getParameter(Probe::Level), 0.75f);
}

// Hosts ask different instances for texts at the same time.
TEST(PatchTextsThreads, BelongToEachPatch) {
    std::vector<std::thread> threads;
    for (int32_t display = 0; display < 2; ++display) {
        threads.emplace_back([display] {
            H3ProcessContext context;
            // Texts need neither parts nor audio, so the managers can be null.
            H3Patch patch(nullptr, &context, nullptr, nullptr, nullptr);
            patch.setState(
                "<H3Patch><Edit1Display>Value</Edit1Display><H3Assign Source='Edit1' Dest='Octave'/>"
                "</H3Patch>");
            for (int32_t round = 0; round < 1000; ++round) {
                // Each thread keeps its own sync setting, so a text buffer or type shared between
                // patches would sooner or later show the other's rate.
                patch.setParameter(PatchParameter::Mod1Sync, float(display));
                const auto textOf = [&](int32_t index) {
                    return patch.getParameterInfo(index)->type->formatText(patch.getParameter(index));
                };
                EXPECT_EQ(textOf(PatchParameter::Edit1), "0 oct");
                EXPECT_EQ(textOf(PatchParameter::Mod1Rate), display ? "8 " : "5.50 Hz");
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
}
