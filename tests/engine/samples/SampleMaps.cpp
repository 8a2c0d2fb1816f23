/*
 * Builds small SFZ and HALion files in a temporary folder, loads them through the content manager
 * and checks which zone answers a given key and velocity. The fixture lays down the WAV files
 * first, because a region whose sample can't be found gives no zone. Each test then passes text or
 * bytes to load and queries the returned map, which stays valid while item refers to it. HALion
 * input is put together byte by byte by two helpers, and the number parser is tested on its own,
 * without the fixture.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/content/content.h"
#include "engine/samples/Sample.h"
#include "engine/samples/SampleMapSFZ.h"
#include "tests/support/FileBytes.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

class SampleMaps : public testing::Test {
protected:
    // The eight data bytes are 16-bit mono, which makes 4 frames per file. The names include a
    // space and subfolders, since the maps have to find those too.
    SampleMaps() {
        for (const char* name : {"a.wav", "kick01.wav", "my piano.wav", "Drums/snare.wav", "samples/hat.wav"})
            folder.write(name, wavFile(1, 1, 16, "12345678"));
    }
    // Returns nullptr both when loading fails and when the content isn't a sample map. Each call
    // replaces item, so a map pointer from an earlier call shouldn't be used after it.
    SampleMap* load(std::string_view name, std::string_view bytes) {
        item = manager.load(folder.write(name, bytes), true);
        return item ? item->asSampleMap() : nullptr;
    }
    // Cuts the temporary folder's path off the front, so tests can compare names relative to it. A
    // missing zone gives an empty name, not a crash.
    std::string sampleName(const SampleZone* zone) {
        return zone ? zone->sample->getPath().substr(folder.path("").size()) : "";
    }

    // Members are destroyed in reverse order: the item goes first, then its manager, and the
    // folder with the files last.
    TemporaryFolder folder;
    content manager;
    ContentRef item;
};

// A program with one sample record, and more of them behind it.
std::string halionProgram(std::string_view records) {
    return bigEndian().zeros(60).text("HaPa").add(int32_t(5)).zeros(5).text(records).zeros(1001);
}

std::string halionRecord(int32_t version, std::string_view path, int8_t highKey, double gain, size_t size) {
    std::string data = bigEndian().add(version).zeros(4).text(path).zeros(1).text("x").zeros(1);
    // The fields sit at offsets from the end of the variable-length texts. For a.wav that is 4 + 4
    // + 5 + 1 + 1 + 1 = 16.
    const size_t parameters = data.size();
    data.resize(size);
    const auto put = [&](size_t at, const std::string& bytes) { data.replace(at, bytes.size(), bytes); };
    const bool isNew = version >= 4111;
    // From version 4111 on, the key ranges are found from the record's end: a size of 2000 puts
    // them at 1845. For a size of 1300 the subtraction wraps around, but the addition brings it
    // back to 1145.
    const size_t ranges = isNew ? size - 1312 + 1157 : parameters + 687;
    put(ranges + 4, bigEndian().add(highKey));
    put(ranges + 12, bigEndian().add(int8_t(127)));
    put(parameters + (isNew ? 39 : 715), bigEndian().add(int8_t(50)));
    put(parameters + (isNew ? 40 : 700), bigEndian().add(int32_t(6)));
    put(parameters + (isNew ? 44 : 772), bigEndian().add(int32_t(3)));
    put(parameters + (isNew ? 48 : 616), bigEndian().add(0.75f));
    put(parameters + (isNew ? 0 : 584), bigEndian().add(gain));
    return bigEndian().text("HaSm").add(int32_t(size)).text(data);
}

}  // namespace

TEST_F(SampleMaps, ReadSfzRegionsAndTheirGroups) {
    // The region in the comment line must give no zone. The regions with missing.wav and with the
    // map itself as sample must be dropped without losing the others.
    SampleMap* map =
        load("kit.sfz",
             "// a kit <region> sample=a.wav\n"
             "<group> lovel=64 hikey=50\n"
             "<region> sample=kick01.wav\tpitch_keytrack=0\r\n"
             "<region> sample=my piano.wav   lokey=c#4 hikey=127 tune=50 transpose=-12 volume=-6 unknown=x\n"
             "<region> sample=missing.wav lokey=0\n"
             "<region> sample=kit.sfz\n"
             "<group> key=60 <region>sample=a.wav");
    ASSERT_TRUE(map);
    const SampleZone* kick = map->findZone(0, 64);
    ASSERT_TRUE(kick);
    EXPECT_EQ(sampleName(kick), "kick01.wav");
    EXPECT_EQ(kick->rootKey, 0);
    // Velocity 63 is below the group's lovel=64, and key 51 is above its hikey=50.
    EXPECT_EQ(map->findZone(0, 63), nullptr);
    EXPECT_EQ(map->findZone(51, 64), nullptr);

    // c#4 is key 61, and the region's own hikey=127 replaces the 50 of its group.
    const SampleZone* piano = map->findZone(61, 127);
    ASSERT_TRUE(piano);
    EXPECT_EQ(sampleName(piano), "my piano.wav");
    EXPECT_EQ(piano->rootKey, 60);
    // tune counts hundredths of a semitone: -12 + 50 / 100 = -11.5. The volume is in decibels:
    // 10^(-6 / 20) = 10^-0.3, about 0.5.
    EXPECT_FLOAT_EQ(piano->tune, -11.5f);
    EXPECT_FLOAT_EQ(piano->gain, std::pow(10.0f, -0.3f));

    // Velocity 0 finds this zone because a new group drops the lovel=64 of the one before.
    const SampleZone* last = map->findZone(60, 0);
    ASSERT_TRUE(last);
    EXPECT_EQ(sampleName(last), "a.wav");
    EXPECT_EQ(last->gain, 1.0f);
}

TEST_F(SampleMaps, FindOfEqualZonesTheFirst) {
    // Both zones for key 60 match equally, so the order in the file decides. The lowest key comes
    // last, so any sorting by key would have to keep equal zones in order.
    SampleMap* map = load(
        "a.sfz", "<region>sample=kick01.wav key=60 <region> sample=a.wav key=60 <region> sample=a.wav key=3");
    ASSERT_TRUE(map);
    EXPECT_EQ(sampleName(map->findZone(60, 100)), "kick01.wav");
}

TEST_F(SampleMaps, AreRefusedWithoutZones) {
    // A sample named in a group makes no zone until a region follows, and a map can't serve as its
    // own sample.
    for (const char* text : {"<region>", "<region> sample=", "<region> sample=missing.wav",
                             "<region> sample=a.sfz", "sample=\n", "=", "<group> sample=a.wav"})
        EXPECT_FALSE(load("a.sfz", text)) << text;
    EXPECT_FALSE(load("a.fxp", halionProgram(halionRecord(4110, "missing.wav", 60, 0.5, 2000))));
}

TEST_F(SampleMaps, KeepSfzRegionsWhateverFollowsThem) {
    // The master's volume and key must change neither the region before it nor those after it. Two
    // slashes inside a path start no comment: if they did, key=6 behind Drums//snare.wav would be
    // lost.
    SampleMap* map = load(
        "kit.sfz",
        "<region> key=1 transpose=+12 tune=+50 sample=a.wav \n"
        "<master> volume=-20 key=70\n"
        "<region> key=2 sample=my piano.wav // tune=5\n"
        "<region> key=3 sample=a.wav// a comment\n"
        "<region> key=4 sample=a.wav <region> key=5 sample=a.wav<region>sample=Drums//snare.wav key=6\n");
    ASSERT_TRUE(map);
    for (int32_t key = 1; key <= 6; ++key) {
        ASSERT_TRUE(map->findZone(key, 64)) << key;
        EXPECT_EQ(map->findZone(key, 64)->gain, 1.0f) << key;
        EXPECT_FLOAT_EQ(map->findZone(key, 64)->tune, key == 1 ? 12.5f : 0.0f) << key;
    }
    EXPECT_EQ(map->findZone(70, 64), nullptr);
}

TEST(SfzNumbers, MayBeNotes) {
    // Octave -1 starts at key 0, so c#4 is (4 + 1) * 12 + 1 = 61 and eb3 is 48 + 4 - 1 = 51. A
    // note without an octave counts as octave 0, and huge numbers stop at ten million.
    const std::pair<const char*, int32_t> cases[] = {
        {"c#4 x", 61},
        {"eb3", 51},
        {"G2", 43},
        {"c-1", 0},
        {"cb4", 71},
        {"60", 60},
        {"-12", -12},
        {"", 0},
        {"1-2", -12},
        {"b", 23},
        {"99999999999999", 10'000'000},
    };
    for (const auto& [text, expected] : cases) {
        std::string_view rest = text;
        EXPECT_EQ(parseSfzInteger(rest), expected) << text;
    }
    std::string_view rest = "-12.5x";
    EXPECT_EQ(parseSfzFloat(rest), -12.5f);
    EXPECT_EQ(rest, "x");
    // With 400 digits a divisor of 10^400 would overflow even a double, so the result must not
    // depend on one.
    const std::string digits = "." + std::string(400, '5');
    rest = digits;
    EXPECT_FLOAT_EQ(parseSfzFloat(rest), 0.5555556f);
}

TEST_F(SampleMaps, ReadHalionProgramsOfBothKinds) {
    // The old record has an absolute Windows path, of which the end, Drums/snare.wav, is matched
    // beside the map. The last two records reach up to keys 30 and 40, so key 21 would find them
    // if they weren't dropped.
    const std::string records = halionRecord(4110, "C:\\Old\\Drums\\snare.wav", 10, 0.5, 2000) +
                                halionRecord(4111, "samples/hat.wav", 20, 0.25, 40'000) +
                                halionRecord(4111, "a.wav", 30, 0.0, 2000) +
                                halionRecord(4111, "a.wav", 40, 1.0, 1300);
    SampleMap* map = load("a.fxp", halionProgram(records));
    ASSERT_TRUE(map);
    const SampleZone* snare = map->findZone(10, 100);
    ASSERT_TRUE(snare);
    EXPECT_EQ(sampleName(snare), "Drums/snare.wav");
    EXPECT_EQ(snare->rootKey, 50);
    EXPECT_FLOAT_EQ(snare->tune, 12.0f + 3.0f + 1.5f - 1.0f);
    EXPECT_EQ(snare->gain, 0.5f);
    const SampleZone* hat = map->findZone(20, 100);
    ASSERT_TRUE(hat);
    EXPECT_EQ(sampleName(hat), "samples/hat.wav");
    EXPECT_EQ(hat->gain, 0.25f);
    EXPECT_EQ(map->findZone(21, 100), nullptr);  // silent, or shorter than its fields
}

TEST_F(SampleMaps, HoldTheirSamples) {
    load("a.sfz", "<region> sample=a.wav");
    // Loading the file by its path must give the very object the zone points to, not a second
    // copy, and idling must not unload it.
    const ContentRef sample = manager.load(folder.path("a.wav"), true);
    const SampleZone* zone = item->asSampleMap()->findZone(0, 0);
    EXPECT_EQ(zone->sample, sample->asSample());
    for (int i = 0; i < 10; ++i) manager.idle();
    EXPECT_EQ(zone->sample->frames, 4);
}
