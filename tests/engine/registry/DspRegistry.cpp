/*
 * Checks that the registry builds parts from their names and that their parameter tables are
 * consistent. The first test adds two types, tries to add one of them again, and then has slots
 * filled by name to compare what they say about events. The second builds one instrument bench for
 * each registered type and looks up each row by its key. Added types stay in the list, so the
 * second test meets them too when it runs later in the same process.
 */
#include "engine/registry/DspRegistry.h"

#include <gtest/gtest.h>

#include "engine/core/H3Part.h"
#include "engine/patch/H3PartSlot.h"
#include "tests/support/InstrumentOnBench.h"

using namespace Zel::H3M;

TEST(DspRegistry, CreatesPartsByTheirExactNames) {
    addDspType("RegistryMidi", create<H3Part>, DspKind::MidiPart);
    addDspType("RegistryInstrument", create<H3Part>, DspKind::Instrument);
    const size_t count = dspTypeList().size();
    addDspType("RegistryInstrument", create<H3Part>, DspKind::Effect);  // the first one stays
    EXPECT_EQ(dspTypeList().size(), count);

    // The instrument must still be an Instrument here, although it was added a second time as an
    // Effect. H3Part isn't added by this test, so the registry has to hold it already.
    const struct {
        const char* name;
        DspKind kind;
        bool receives, passes;
    } cases[] = {{"H3Part", DspKind::Effect, false, false},
                 {"RegistryMidi", DspKind::MidiPart, true, true},
                 {"RegistryInstrument", DspKind::Instrument, true, false}};
    H3ProcessContext context;
    for (const auto& [name, kind, receives, passes] : cases) {
        H3PartSlot slot;
        createDspByName(slot, name, nullptr, &context);
        ASSERT_TRUE(slot.dsp) << name;
        EXPECT_STREQ(slot.typeName, name);
        EXPECT_EQ(slot.kind, kind);
        EXPECT_EQ(slot.receivesEvents, receives);
        EXPECT_EQ(slot.passesEvents, passes);
    }
    // Names must match in case and length, and an unknown one leaves the slot without a part.
    for (const char* unknown : {"h3part", "H3Part ", ""}) {
        H3PartSlot slot;
        createDspByName(slot, unknown, nullptr, &context);
        EXPECT_FALSE(slot.dsp) << unknown;
    }
}

// Otherwise a knob would bear the name of one value and move another.
TEST(DspRegistry, EachParameterRowStandsAtItsIndexUnderAKeyOfItsOwn) {
    for (const DspTypeEntry& entry : dspTypeList()) {
        const InstrumentOnBench bench(entry.name);
        const bool isChain = entry.name == std::string_view("QuarlMKII");  // with the rows of its effects
        for (int32_t index = 0; index < bench.dsp->getParameterCount(true); ++index) {
            const kxParameterInfo& row = *bench.dsp->getParameterInfo(index);
            EXPECT_TRUE(row.index == index || isChain) << entry.name << ", " << row.key;
            // If two rows shared a key, the lookup could give only one of their indices, and the
            // other row would fail here.
            EXPECT_EQ(bench.dsp->findParameter(row.key, 0), index) << entry.name << ", " << row.key;
        }
    }
}
