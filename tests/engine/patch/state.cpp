/*
 * Checks how a patch turns into a document and back. The tests load content, compare the text of
 * getState or single values, and go on to damaged documents, values applied to existing parts,
 * settings from an instance, loading time and values whose text depends on a later switch.
 * contentOf cuts the saved text down to what can be compared, and ownHiddenValues supplies the
 * part of it that an untouched patch writes too. A patch accepts a whole document just once, so
 * tests that read another one make a second patch or call startOver.
 */
#include <chrono>
#include <random>

#include "engine/instance/H3Instance.h"
#include "tests/engine/patch/PatchFixture.h"

using namespace Zel::H3M;

using PatchState = PatchFixture;

namespace {

// Everything behind the patch's own start tag, without line ends and tabs.
std::string contentOf(H3Patch& patch) {
    std::string text = patch.getState();
    // Must come before the cutting, which counts characters from the end.
    std::erase_if(text, [](char c) { return c == '\r' || c == '\n' || c == '\t'; });
    // The start tag has 23 characters and the end tag </H3Patch> has 10. What stands before the
    // start tag is dropped as well.
    const size_t start = text.find("<H3Patch Version=\"1.0\">") + 23;
    return text.substr(start, text.size() - start - 10);
}

// The values that a patch saves even at their defaults, in the order it writes them. The text is
// compared as a whole, so a new value, another default or another order has to be repeated here.
std::string ownHiddenValues() {
    const std::string shape =
        "010021040003000000000000000000000000803E0000803F0000403F000080BF0000803F00000000";
    std::string text =
        "<MasterVolume>0.5</MasterVolume><MasterTranspose>0</MasterTranspose><MasterFineTune>0.5</"
        "MasterFineTune>"
        "<AutomationChannel>-</AutomationChannel><SendAllCCsToParts>0</SendAllCCsToParts>"
        "<KeyswitchStartNote>24</KeyswitchStartNote><KeyswitchMidiEnable>1</KeyswitchMidiEnable>"
        "<CurrentKeyswitch>-1</CurrentKeyswitch><SoloSafe>0</SoloSafe><AuxEffectPatch>-</AuxEffectPatch>"
        "<AuxMasterSend>0.70719999</AuxMasterSend><BypassAllFX>0</BypassAllFX><Disabled>0</Disabled>";
    // Counting in characters puts the digit itself into the tag, from Edit1Display to
    // Edit6Display.
    for (char knob = '1'; knob <= '6'; ++knob)
        text += std::string("<Edit") + knob + "Display>Percent</Edit" + knob + "Display>";
    for (char group = '1'; group <= '8'; ++group)
        text += std::string("<MuteGroup") + group + "Poly>1</MuteGroup" + group + "Poly>";
    text += "<Mod1Data>" + shape + "</Mod1Data><Mod2Data>" + shape + "</Mod2Data><UiGroup>A</UiGroup>";
    text += "<SFFiltMode>Multiple</SFFiltMode>";
    for (const std::string name :
         {"Cutoff", "Reso", "FiltEnvDepth", "FiltAttack", "FiltHold", "FiltDecay", "FiltSustain",
          "FiltRelease", "AmpAttack", "AmpHold", "AmpDecay", "AmpSustain", "AmpRelease", "AmpVel"})
        text += "<SF" + name + ">0.5</SF" + name + ">";
    return text;
}

}  // namespace

TEST_F(PatchState, SavesWhatDiffersFromTheDefaults) {
    ASSERT_TRUE(load("<LevelTrim>0.42</LevelTrim><H3Part Type='Probe' Name='Lead'></H3Part>"));
    EXPECT_EQ(patch->getPartCount(), 1);
    EXPECT_FLOAT_EQ(patch->getParameter(PatchParameter::LevelTrim), 0.42f);
    // Hidden is written although the document never set it, while the other values of the part
    // stay out. 0.42 has no exact float, so eight digits of the nearest one give 0.41999999. The
    // patch's own values follow its parts.
    EXPECT_EQ(contentOf(*patch),
              "<H3Part Type=\"Probe\" Name=\"Lead\"><Hidden>0.5</Hidden></H3Part>"
              "<LevelTrim>0.41999999</LevelTrim>" +
                  ownHiddenValues());
}

TEST_F(PatchState, ComesBackAsItWasSaved) {
    // Holds what is easily lost on the way: an escaped character, an equals sign in a name, an
    // empty name, nested parts, and assignments both in a part and in the patch.
    ASSERT_TRUE(load(
        "<Mod1Sync>1</Mod1Sync><Mod1Rate>4T</Mod1Rate><Comment>A &amp; B</Comment>"
        "<H3Part Type='ProbeMidi' Name='A=B' Mute='On' Children='2'><Note>la</Note></H3Part>"
        "<H3Part Type='Probe' Solo='On'><Mode Step='4'>3/8</Mode>"
        "<H3Assign Source='CC7' Dest='Level' Min='0.25' Max='0.75' Active='0'/>"
        "<H3Assign Source='Edit2' Dest='Mute' Mode='Relative' SourceValue='0.25'/></H3Part>"
        "<H3Part Type='ProbeEffect' Name=''/>"
        "<H3Assign Source='Keyswitch3' Dest='Solo' Mode='Trigger'/><H3Assign Source='CC7' Name='Volume'/>"));
    // Checked before saving, since a value that was misread at first would come back just as wrong
    // and the texts would still match.
    EXPECT_EQ(part(1).getParameter(Probe::Mode), 1.0f);
    EXPECT_EQ(part(0).note, "la");
    const std::string saved = patch->getState();

    // The second patch has no instance, but shares the context, content, pool and streams of the
    // first.
    H3Patch second(nullptr, &context, &contentManager, &pool, &streams);
    ASSERT_TRUE(second.setProperty(Property::patchState, saved.data(), int32_t(saved.size())));
    EXPECT_EQ(second.getState(), saved);
    EXPECT_STREQ(second.getPartName(0), "A=B");
    // Parts are stored as a flat list, and Children counts how many of those that follow belong to
    // a part.
    EXPECT_EQ(second.getDescendantCount(0), 2);
    EXPECT_EQ(second.getSourceName({H3AssignSource::CC, 7}), "Volume");
    EXPECT_EQ(second.getParameterInfo(PatchParameter::Mod1Rate)
                  ->type->formatValue(second.getParameter(PatchParameter::Mod1Rate)),
              "4T");
    EXPECT_FALSE(second.setState(saved));  // once is enough
}

TEST_F(PatchState, SurvivesDamagedDocuments) {
    // Each content comes with the descendants expected for the parts that remain. In the first, -1
    // becomes 0 and the huge count is cut to the one part left. In the second, the unknown part
    // disappears, so the first part keeps 1 of its 2, and the 9 of the next becomes 0 because it
    // can't reach beyond its parent. In the third, the claim of part 1 would also leave its parent
    // and becomes 0.
    const struct {
        const char* content;
        std::vector<int32_t> descendants;
    } trees[] = {
        {"<H3Part Type='Probe' Children='-1'/><H3Part Type='Probe' Children='2147483647'/><H3Part "
         "Type='Probe'/>",
         {0, 1, 0}},
        {"<H3Part Type='Probe' Children='2'/><H3Part Type='Unknown' Children='1'/><H3Part Type='Probe' "
         "Children='9'/>"
         "<H3Part Type='Probe'/>",
         {1, 0, 0}},
        {"<H3Part Type='Probe' Children='1'/><H3Part Type='Probe' Children='1'/><H3Part Type='Probe'/>",
         {1, 0, 0}},
    };
    for (const auto& [content, descendants] : trees) {
        // Reading has to work without a content manager, pool or streams.
        H3Patch damaged(nullptr, &context, nullptr, nullptr, nullptr);
        EXPECT_TRUE(damaged.setState(std::string("<H3Patch>") + content + "</H3Patch>"));
        // An ASSERT, because the loop below indexes descendants by the part count.
        ASSERT_EQ(damaged.getPartCount(), int32_t(descendants.size())) << content;
        for (int32_t index = 0; index < damaged.getPartCount(); ++index)
            EXPECT_EQ(damaged.getDescendantCount(index), descendants[size_t(index)]) << content << index;
    }

    load(
        "<Level>100</Level><Pan>nan</Pan><MaxPoly>-5</MaxPoly><Edit1>1e999</Edit1><GlideTime>-1</GlideTime>"
        "<Mod1Data>0102</Mod1Data><H3Assign Source='C' Dest='Level'/><H3Assign Source='CC99999999999' "
        "Dest='Level'/>"
        "<H3Assign Source='Edit0' Dest='Level'/><H3Assign Source='CC132' Dest='Level'/><H3Assign/>"
        "<H3Part Type='Probe'><Level>7</Level><Hidden>-3</Hidden>"
        "<H3Assign Source='Edit1' Dest='Hidden' Mode='Relative'/></H3Part>");
    // Values beyond the range go to its nearer end: 100 becomes 1 and -5 becomes 0. Pan can't be
    // clamped from nan and stays in the middle.
    EXPECT_EQ(patch->getParameter(PatchParameter::Level), 1.0f);
    EXPECT_EQ(patch->getParameter(PatchParameter::Pan), 0.5f);
    EXPECT_EQ(patch->getParameter(PatchParameter::MaxPoly), 0.0f);
    EXPECT_EQ(part(0).getParameter(Probe::Level), 1.0f);
    EXPECT_EQ(part(0).getParameter(Probe::Hidden), 0.0f);
    // Six assignments are given. A source without a number, numbers out of range and an empty
    // element are dropped, which leaves the one from Edit1 in the part.
    EXPECT_EQ(patch->getAssignments().size(), 1u);
    // Moves the source of the remaining assignment, so that it is carried out too and not just
    // read.
    patch->setParameter(PatchParameter::Edit1, 0.9f);
    EXPECT_EQ(part(0).getParameter(Probe::Hidden), 0.0f);
    render();
}

TEST_F(PatchState, SurvivesRandomDamage) {
    const std::string sound =
        "<H3Patch><Level>0.5</Level><H3Part Type='ProbeMidi' Name='a' Children='1'><Mode>Hard</Mode></H3Part>"
        "<H3Part Type='Probe'><H3Assign Source='Edit1' Dest='Level' Mode='Relative' Min='0.2'/></H3Part>"
        "<H3Assign Source='Edit1' Dest='Edit2'/><H3Assign Source='Edit2' "
        "Dest='Edit1'/><Edit1>0.2</Edit1></H3Patch>";
    // A fixed seed gives the same damage on every run, so a failing round can be repeated.
    std::mt19937 random(1);
    for (int32_t round = 0; round < 2000; ++round) {
        // Each fourth round cuts the document at a random place. The length may be 0, which is why
        // the loop below checks for empty text before it divides by the size.
        std::string text = sound.substr(0, round % 4 == 0 ? random() % sound.size() : sound.size());
        // Makes 0 to 4 changes. The eleven characters to choose from are mostly those that carry
        // the syntax, and one is a zero byte, so the text may also end early for code that looks
        // for a zero.
        for (int32_t change = 0; change < round % 5 && !text.empty(); ++change)
            text[random() % text.size()] = "<>'=/-09 \0H"[random() % 11];
        startOver();
        // The result is ignored, as a damaged document may be refused. Either way the patch must
        // still prepare, play and save.
        patch->setState(text);
        patch->prepare(&context);
        // In the undamaged text Edit1 drives Edit2 and Edit2 drives Edit1, so this also checks
        // that the circle comes to an end.
        patch->setParameter(PatchParameter::Edit1, 0.7f);
        render();
        // The same text goes through the other way of reading, now onto parts that survived the
        // first.
        patch->setStateKeepingParts(text);
        patch->getState();
    }
}

TEST_F(PatchState, CanBeAppliedToThePartsThatAreThere) {
    load("<Level>0.3</Level><Octave>2</Octave><MidiChannel>4</MidiChannel><H3Part Type='Probe'/>");
    const std::string other =
        "<H3Patch><Level>0.9</Level><MonoMode>Mono</MonoMode><Mod2Sync>1</Mod2Sync><Mod2Rate>8D</Mod2Rate>"
        "<H3Part Type='Probe'/><H3Assign Source='CC1' Dest='Level'/></H3Patch>";
    ASSERT_TRUE(patch->setProperty(Property::patchParameters, other.data(), int32_t(other.size())));
    EXPECT_NE(contentOf(*patch).find("<MonoMode>Mono</MonoMode>"),
              std::string::npos);  // saved before it is applied
    render();
    // Not everything is taken over. Level keeps its 0.3 against the 0.9 of the document, and
    // Octave, which the document doesn't mention, isn't put back to its default. MonoMode and the
    // rate of Mod2 do change, and the mode has to reach the settings that the parts see.
    EXPECT_FLOAT_EQ(patch->getParameter(PatchParameter::Level), 0.3f);
    EXPECT_EQ(patch->getParameter(PatchParameter::Octave), 0.5f);
    EXPECT_EQ(part(0).settings->monoMode, 2);
    EXPECT_EQ(patch->getParameterInfo(PatchParameter::Mod2Rate)
                  ->type->formatValue(patch->getParameter(PatchParameter::Mod2Rate)),
              "8D");
    EXPECT_EQ(patch->getPartCount(), 1);
    // The document's assignment of CC1 is left out, just as its part isn't added to the one there.
    EXPECT_TRUE(patch->getAssignments().empty());
}

TEST_F(PatchState, TakesKeyswitchNotesFromTheInstance) {
    H3Instance instance(&context);
    // The patch names only a factory patch, and its start note becomes 84 where a patch without an
    // instance saves 24.
    const auto drums = instance.loadPatchFromMemory(
        "<H3Patch><H3System><FactoryPatch>2</FactoryPatch></H3System></H3Patch>");
    ASSERT_TRUE(drums);
    EXPECT_EQ(drums->getInstance(), &instance);
    EXPECT_NE(contentOf(*drums).find("<KeyswitchStartNote>84<"), std::string::npos);
}

TEST_F(PatchState, LoadsLargePatchesQuickly) {
    std::string content;
    for (int32_t index = 0; index < 200; ++index)
        content += "<H3Part Type='Probe'><Level>0.5</Level><Mode>Hard</Mode></H3Part>";
    // The clock starts after the text is built, so only the loading counts.
    const auto start = std::chrono::steady_clock::now();
    load(content);
    EXPECT_EQ(patch->getPartCount(), 200);
    EXPECT_LT(std::chrono::steady_clock::now() - start,
              std::chrono::milliseconds(200));  // 20 ms, with time to spare
}

// The text of a rate or time depends on a sync switch that may stand before or behind it.
TEST_F(PatchState, ReadsValuesWhoseMeaningComesLater) {
    // Both parts have the time or rate before its switch. 4T can be understood only once LfoSync
    // is known to be on, so a reader that converts each value as it comes would get it wrong.
    const std::string parts =
        "<H3Part Type=\"Stutter\"><IntervalLength>0.31</IntervalLength><Sync>0</Sync></H3Part>"
        "<H3Part Type=\"VintageFilter\"><LfoRate>4T</LfoRate><LfoSync>1</LfoSync></H3Part>";
    ASSERT_TRUE(load(parts));
    // Only the beginning is compared, because the patch's own values follow the parts.
    EXPECT_EQ(contentOf(*patch).substr(0, parts.size()), parts);

    const kxDSP& filter = *patch->getPartDsp(1);
    // The edit waits while the state is saved, so LfoRate must already be written in the form it
    // has without sync. Rendering the edit must then change nothing in the text.
    patch->postPartParameter(1, filter.findParameter("LfoSync", 0), 0.0f);
    const std::string ahead = patch->getState();
    render();
    EXPECT_EQ(patch->getState(), ahead);
}

TEST_F(PatchState, ADocumentWithoutALengthEndsAtItsZero) {
    // A size of 0 stands for an unknown length, not for an empty document: the text is read up to
    // its terminating zero.
    ASSERT_TRUE(patch->setProperty(Property::patchState, "<H3Patch><H3Part Type='Probe'/></H3Patch>", 0));
    EXPECT_EQ(patch->getPartCount(), 1);
}
