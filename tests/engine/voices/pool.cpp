/*
 * Checks how a shared pool of voices, the patches on it and the players within a patch agree on
 * who has to give up a voice. A player asks for a voice, and when a limit of the pool, patch, mute
 * group or player is reached, a sounding one is cut and its last output passes into its owner's
 * declick. The counts kept by player, patch and pool must stay in step throughout. Levels are
 * listed from the newest voice to the oldest.
 */
#include <gtest/gtest.h>

#include <vector>

#include "engine/voices/H3VoiceUser.h"
#include "engine/voices/PatchVoices.h"

using namespace Zel::H3M;

namespace {

struct Player : H3VoiceUser {
    explicit Player(PatchVoices& patch) { setPatch(&patch); }
    using H3VoiceUser::freeVoice, H3VoiceUser::setMaxVoices, H3VoiceUser::count, H3VoiceUser::declick;

    // A voice that has played at this level.
    H3Voice* play(float level, int32_t muteGroup = 0) {
        // The result is used without a check, so play needs a pool that can give a voice.
        auto* voice = allocateVoice<H3Voice>(muteGroup, nullptr);
        voice->level = level;
        voice->lastLeft = voice->lastRight = level;
        return voice;
    }
    std::vector<float> levels() {
        std::vector<float> all;
        forEachVoice<H3Voice>([&](H3Voice& voice) { all.push_back(voice.level); });
        return all;
    }
};

using Levels = std::vector<float>;

}  // namespace

TEST(VoicePool, GivesTheQuietestVoiceToTheNewNote) {
    H3VoiceManager pool(3);
    PatchVoices patch(&pool), other(&pool);
    Player first(patch), second(other);
    first.play(0.5f);
    first.play(0.2f);
    first.play(H3Voice::unheard);
    second.play(0.9f);
    // The voice at 0.2 was taken. One not heard yet does not count as quiet, or new notes would
    // cut each other off.
    EXPECT_EQ(first.levels(), (Levels{H3Voice::unheard, 0.5f}));
    EXPECT_EQ(second.levels(), (Levels{0.9f}));
    EXPECT_EQ(first.declick.left, 0.2f) << "its cut voice fades";
    EXPECT_EQ(patch.getVoiceCount(), 2);
    EXPECT_EQ(other.getVoiceCount(), 1);
}

TEST(VoicePool, KeepsItsLimit) {
    H3VoiceManager pool;
    PatchVoices patch(&pool);
    Player player(patch);
    EXPECT_EQ(pool.setMaxVoices(100), 64);
    for (int i = 0; i < 64; ++i) player.play(1.0f);
    EXPECT_EQ(pool.setMaxVoices(32), 32);
    // The pool is already over its lowered limit of 32. The new note takes the place of one voice,
    // and the other 63 play on.
    player.play(1.0f);
    EXPECT_EQ(player.count, 64) << "voices that sound are left alone";
    EXPECT_EQ(pool.setMaxVoices(-5), 0);
}

// Any order of notes and releases leaves each slot in one place only.
TEST(VoicePool, GetsEveryVoiceBack) {
    H3VoiceManager pool(8);
    PatchVoices patch(&pool);
    uint32_t random = 1;
    {
        Player players[2] = {Player(patch), Player(patch)};
        for (int i = 0; i < 2000; ++i) {
            // A fixed seed makes each run repeat the same steps. The arithmetic wraps at 32 bits,
            // and the choices come from the upper bits because the low ones of such a generator
            // repeat quickly.
            random = random * 1664525u + 1013904223u;
            Player& player = players[random >> 31];
            const uint32_t choice = random >> 24 & 3;
            if (choice == 0 && player.count > 0)
                player.freeVoice(H3VoiceManager::chooseVictim(player.play(0.5f)));
            else
                player.play(float(random >> 16 & 255), int32_t(choice));
            // Asserts instead of expecting, so the loop stops at the first step where the counts
            // part.
            ASSERT_EQ(players[0].count + players[1].count, pool.getVoicesInUse());
            ASSERT_EQ(patch.getVoiceCount(), pool.getVoicesInUse());
        }
    }
    // The players are gone by now, so their destruction must have returned what they still held.
    EXPECT_EQ(pool.getVoicesInUse(), 0);
    Player player(patch);
    std::vector<bool> seen(8);
    // Eight notes must land in eight different slots. A slot that was lost or listed twice would
    // leave a gap in seen.
    for (int i = 0; i < 8; ++i) seen[player.play(1.0f)->poolIndex] = true;
    EXPECT_EQ(seen, std::vector<bool>(8, true));
}

TEST(VoicePool, ReturnsNullWhenItHasNoVoice) {
    H3VoiceManager pool(0);
    PatchVoices patch(&pool);
    // Asks for a voice without touching it, since play would write through the null pointer.
    struct Careful : Player {
        using Player::Player;
        H3Voice* start() { return allocateVoice<H3Voice>(0, nullptr); }
    } player(patch);
    EXPECT_EQ(player.start(), nullptr);
    EXPECT_EQ(player.count, 0);
}

TEST(VoiceUser, KeepsItsOwnLimitAndFadesWhatItCuts) {
    H3VoiceManager pool;
    PatchVoices patch(&pool);
    Player player(patch);
    player.setMaxVoices(2);
    player.play(0.5f);
    player.play(0.25f);
    player.play(1.0f);
    EXPECT_EQ(player.levels(), (Levels{1.0f, 0.5f}));
    EXPECT_EQ(player.declick.left, 0.25f);

    float left[3] = {}, right[3] = {};
    player.declick.apply(left, right, 3);
    // The fade multiplies by 0.9 per sample, so the third sample has 0.9 * 0.9 = 0.81 of the
    // start.
    EXPECT_FLOAT_EQ(left[2], 0.25f * 0.81f);
    float more[200] = {};
    player.declick.apply(more, more, 200);
    // About 1e-10 would be left by now, but the fade ends at exactly 0.
    EXPECT_EQ(player.declick.left, 0.0f);
}

TEST(PatchVoices, SilenceOthersOfAMuteGroup) {
    H3VoiceManager pool;
    PatchVoices patch(&pool);
    Player player(patch), other(patch);
    player.play(0.1f, 1);
    player.play(0.2f, 2);
    // Silences the 0.1 in group 1 although another player of the patch owns it, and leaves group 2
    // alone.
    other.play(0.3f, 1);
    EXPECT_EQ(player.levels(), (Levels{0.2f}));
    other.play(H3Voice::unheard, 1);
    // The unheard note before this one has cut the 0.3, but is itself spared because it has not
    // sounded yet.
    other.play(0.4f, 1);
    EXPECT_EQ(other.levels(), (Levels{0.4f, H3Voice::unheard})) << "notes struck together all sound";
    patch.setMuteGroupPolyphony(2, 2);
    player.play(0.5f, 2);
    // Group 2 may now hold two voices, so 0.5 joins the 0.2 and only this third note cuts it.
    player.play(0.6f, 2);
    EXPECT_EQ(player.levels(), (Levels{0.6f, 0.5f}));
}

TEST(PatchVoices, KeepThePolyphonyAndPreferOldNotesToSteal) {
    H3VoiceManager pool;
    PatchVoices patch(&pool);
    Player player(patch);
    patch.setMaxPolyphony(3);
    patch.setPriority(2);
    player.play(0.31f);
    player.play(0.3f);
    player.play(2.0f);
    EXPECT_EQ(player.play(1.0f)->priority, 3.0f);
    // The fourth note exceeds the limit of 3. The oldest voice goes although, at 0.31, it is
    // slightly louder than the 0.3 after it.
    EXPECT_EQ(player.levels(), (Levels{1.0f, 2.0f, 0.3f}));
}
