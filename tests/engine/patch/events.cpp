/*
 * Follows MIDI from the patch's entry point to the parts: how bytes become events, which parts
 * receive them and which events the patch creates itself. Tests send raw bytes and compare the
 * last event or the event count of a probe. Starting a note is filtered by channel, key zone, mute
 * and solo, while note offs still pass zones and solo so that held notes can end. Tuning and
 * channel changes show up in the next render().
 */
#include "tests/engine/patch/PatchFixture.h"
#include "tests/support/RealtimeGuard.h"

using namespace Zel::H3M;

using PatchEvents = PatchFixture;

// Octave 1 and Transpose 2 make 12 + 2 = 14, which note-ons alone carry. A record that begins with
// 0x70 puts the event's position in its last two bytes: 1 * 128 + 5 = 133. A note-on with velocity
// 0 becomes a note-off. Bends carry the range, here 2 up and 2 down, in `key` and `velocity`; 14
// bits put the centre at 0x40 * 128 = 8192.
TEST_F(PatchEvents, ReachPartsInTheEnginesOwnForm) {
    load("<Octave>1</Octave><Transpose>2</Transpose><H3Part Type='Probe'/>");
    const struct {
        MidiRecord record;
        H3Event expected;
    } cases[] = {
        {{{0x90, 60, 100}}, {.status = 0x10, .key = 60, .velocity = 100, .transpose = 14}},
        {{{0x70, 0x90, 60, 100, 1, 5}},
         {.status = 0x10, .key = 60, .velocity = 100, .offset = 133, .transpose = 14}},
        {{{0x90, 60, 0}}, {.status = 0x20, .key = 60}},
        {{{0x80, 60, 40}}, {.status = 0x20, .key = 60}},
        {{{0xA0, 60, 7}}, {.status = 0x60, .key = 60, .velocity = 7}},
        {{{0xB0, 1, 127}}, {.status = 0x40, .key = 1, .velocity = 127}},
        {{{0xD0, 99, 0}}, {.status = 0x50, .key = 99}},
        {{{0xE0, 0x7F, 0x7F}}, {.status = 0x30, .key = 2, .velocity = 2, .bend = 1.0f}},
        {{{0xE0, 0x00, 0x00}}, {.status = 0x30, .key = 2, .velocity = 2, .bend = -1.0f}},
        {{{0xE0, 0x00, 0x40}}, {.status = 0x30, .key = 2, .velocity = 2, .bend = 0.0f}},
    };
    for (const auto& [record, expected] : cases) {
        RealtimeGuard guard;
        EXPECT_TRUE(patch->handleEvent(record));
        // Read right after the call, so that the checks below do not count.
        EXPECT_EQ(guard.violations(), 0);
        const H3Event& event = part(0).lastEvent();
        SCOPED_TRACE(int(record.bytes[0]));
        EXPECT_EQ(event.status, expected.status);
        EXPECT_EQ(event.key, expected.key);
        EXPECT_EQ(event.velocity, expected.velocity);
        EXPECT_EQ(event.offset, expected.offset);
        EXPECT_EQ(event.transpose, expected.transpose);
        EXPECT_EQ(event.bend, expected.bend);
        EXPECT_EQ(event.gain, 1.0f);
    }
}

TEST_F(PatchEvents, OfOtherChannelsAreRefused) {
    load("<MidiChannel>3</MidiChannel><MidiBus>B</MidiBus><H3Part Type='Probe'/>");
    // Drops what loading may have sent.
    part(0).eventCount = 0;
    // Channels are counted from 0 in the status byte, so 0x92 is channel 3 and 0x93 is channel 4.
    // 0xF8 has no channel and is let through.
    EXPECT_TRUE(send(0x92, 60, 100));
    EXPECT_FALSE(send(0x93, 60, 100));
    EXPECT_TRUE(send(0xF8, 0, 0));
    // Bus B has index 1. handleEvent() takes no bus, so the calls above pass in spite of the
    // setting.
    EXPECT_FALSE(patch->handleEventForBus({{0x92, 60, 100}}, 0));
    EXPECT_TRUE(patch->handleEventForBus({{0x92, 60, 100}}, 1));
    EXPECT_EQ(part(0).lastEvent().key, 60);
}

TEST_F(PatchEvents, ChangingTheChannelEndsNotesThatNoNoteOffCanReach) {
    load("<MidiChannel>3</MidiChannel><H3Part Type='Probe'/>");
    send(0x92, 60, 100);
    patch->setParameter(PatchParameter::MidiChannel, 4.0f / 16.0f);
    render();
    EXPECT_EQ(part(0).lastEvent().kind(), EventKind::Controller);
    // Controller 123 is all notes off. The note-off for the held key would come on channel 3,
    // which is refused from now on.
    EXPECT_EQ(part(0).lastEvent().key, 123);
}

TEST_F(PatchEvents, NotesOutsideTheZonesOnlyEnd) {
    load("<KeyLow>48</KeyLow><KeyHigh>72</KeyHigh><H3Part Type='Probe'/>");
    send(0x90, 47, 100);
    EXPECT_EQ(part(0).eventCount, 0);
    // A note may have begun before the zone was changed, so its end must still get through.
    send(0x80, 47, 0);
    EXPECT_EQ(part(0).lastEvent().kind(), EventKind::NoteOff);

    patch->setParameter(PatchParameter::KeyLow, 1.0f);
    // The lower limit cannot pass the upper one, so pushing it to the top leaves both equal.
    EXPECT_EQ(patch->getParameter(PatchParameter::KeyLow), patch->getParameter(PatchParameter::KeyHigh));
}

TEST_F(PatchEvents, ShowWhichKeysAreHeld) {
    load("<H3Part Type='Probe'/>");
    const auto keys = [&] {
        int32_t size = 0;
        const auto* notes =
            static_cast<const HeldNotes*>(patch->getProperty(PatchProperty::HeldNotes, &size));
        const std::span<const uint8_t> held = notes->getKeys();
        return std::vector<int>(held.begin(), held.end());
    };
    for (const uint8_t key : {67, 60, 100}) send(0x90, key, 100);
    // Keys come in ascending order, whatever order they were played in.
    EXPECT_EQ(keys(), (std::vector{60, 67, 100}));
    send(0x80, 60, 0);
    EXPECT_EQ(keys(), (std::vector{67, 100}));
    send(0xB0, Controller::allNotesOff, 0);
    EXPECT_EQ(keys(), std::vector<int>());
}

TEST_F(PatchEvents, PassAMutedMidiPart) {
    load("<H3Part Type='ProbeMidi' Children='1' Mute='On'/><H3Part Type='Probe'/>");
    for (const uint8_t status : {0x90, 0x80, 0xB0, 0xD0}) {
        part(1).eventCount = 0;
        send(status, 60, 100);
        // The muted MIDI part is bypassed and its child gets each event directly, exactly once.
        EXPECT_EQ(part(1).eventCount, 1) << int(status);
    }
    EXPECT_EQ(part(0).eventCount, 0);
}

TEST_F(PatchEvents, StartNotesOnlyInSoloedInstruments) {
    load(
        "<H3Part Type='Probe'/><H3Part Type='Probe'/><H3Part Type='ProbeMidi' Children='1'/><H3Part "
        "Type='Probe'/>");
    patch->setPartParameterByIndex(3, PartSwitch::solo, 1.0f);
    render();
    EXPECT_TRUE(patch->isAnySoloed());
    send(0x90, 60, 100);
    EXPECT_EQ(part(0).eventCount, 0);
    // The child sounds although its MIDI parent is not soloed.
    EXPECT_EQ(part(3).eventCount, 1);
    send(0x80, 60, 0);
    // Solo may be switched on while a note is held, so note-offs also go to parts that are not
    // soloed.
    EXPECT_EQ(part(0).lastEvent().kind(), EventKind::NoteOff);

    patch->setPartParameterByIndex(0, PartSwitch::solo, 1.0f);
    patch->setPartParameterByIndex(3, PartSwitch::solo, 0.0f);
    patch->setPartParameterByIndex(2, PartSwitch::mute, 1.0f);
    const int eventCount = part(3).eventCount;
    send(0x90, 60, 100);
    EXPECT_EQ(part(3).eventCount, eventCount) << "below a muted MIDI part";
}

TEST_F(PatchEvents, CarryTheTuningAsSoonAsItChanges) {
    load("<FineTune>0.75</FineTune><H3Part Type='Probe'/>");
    render();
    EXPECT_EQ(part(0).lastEvent().kind(), EventKind::PitchBend);
    // Fine tuning is centred on 0.5 and reaches one semitone each way: (0.75 - 0.5) * 2 = 0.5.
    EXPECT_FLOAT_EQ(part(0).lastEvent().fine, 0.5f);
    EXPECT_EQ(part(0).eventCount, 1);

    patch->setParameter(PatchParameter::LiveTranspose, 14.0f / 24.0f);
    render();
    // 14 of 24 steps is 2 above the centre of 12, and the fine tuning is added: 2 + 0.5 = 2.5.
    EXPECT_FLOAT_EQ(part(0).lastEvent().fine, 2.5f);
    render();
    // A block without a change sends nothing, so the count is one event per change.
    EXPECT_EQ(part(0).eventCount, 2);
}

TEST_F(PatchEvents, ReachMutedPartsUnlessTheyStartNotes) {
    load("<FineTune>0.75</FineTune><H3Part Type='ProbeMidi' Children='1'/><H3Part Type='Probe' Mute='On'/>");
    render();
    ASSERT_GT(part(1).eventCount, 0);
    EXPECT_FLOAT_EQ(part(1).lastEvent().fine, 0.5f);
    send(0x90, 60, 100);
    send(0xB0, 1, 100);
    // The tuning and the controller; the note-on is held back by the mute.
    EXPECT_EQ(part(1).eventCount, 2);
    EXPECT_EQ(part(1).lastEvent().kind(), EventKind::Controller);
    patch->handleEvent(MidiRecord::at(20, 0xB0, 1, 100));
    EXPECT_EQ(part(1).lastEvent().offset, 0) << "it isn't rendered, so that sample never comes";
}

TEST_F(PatchEvents, CarryTheProductsBendRangeWhileItOverridesThePatchs) {
    load("<H3Part Type='Probe'/>");
    for (const auto& [isOn, up, down] : {std::tuple(true, 12, 5), {false, 2, 2}}) {
        // The second pass still hands over 12 and 5 but switches the override off, so the patch's
        // own 2 and 2 apply again.
        patch->setBendOverride(12, 5, isOn);
        send(0xE0, 0, 0);
        EXPECT_EQ(part(0).lastEvent().key, up);
        EXPECT_EQ(part(0).lastEvent().velocity, down);
    }
}
