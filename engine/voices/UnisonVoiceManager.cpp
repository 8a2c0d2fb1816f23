/*
 * Each group behaves like one voice but owns none of the sound: it borrows members from the pool
 * and forwards rendering, key and pedal calls to them. Allocating takes a free group first and
 * then its members, and releasing gives the members back before the group itself becomes free.
 * Members that finish during a render return to the pool at once, so a group may shrink while it
 * sounds. The member list is the state that all its calls share.
 */
#include "engine/voices/UnisonVoiceManager.h"

#include <algorithm>

namespace Zel::H3M {

namespace {

// The note is taken by value, so the caller's copy keeps its own index while each member gets a
// different one.
H3NoteOn forMember(H3NoteOn note, size_t index) {
    note.unisonIndex = uint8_t(index);
    return note;
}

}  // namespace

UnisonVoiceManager::UnisonVoiceManager(VoiceManager& memberPool, int32_t mostMembers)
    : mostMembers(mostMembers) {
    // The base class stores the address of each group, so the vector must never reallocate.
    // Reserving first guarantees that for the emplacing below.
    groups.reserve(memberPool.size());
    while (groups.size() < memberPool.size()) add(groups.emplace_back(memberPool, mostMembers));
}

VoiceManager::Voice* UnisonVoiceManager::allocate() {
    // The cast relies on the constructor having added nothing but groups.
    auto* group = static_cast<UnisonVoice*>(VoiceManager::allocate());
    if (group) group->takeMembers(unisonCount);
    return group;
}

void UnisonVoiceManager::releaseVoice(Voice* voice) {
    static_cast<UnisonVoice*>(voice)->returnMembers();
    VoiceManager::releaseVoice(voice);
}

void UnisonVoiceManager::setUnisonCount(int32_t count) {
    // Groups that already sound keep their members, because only allocate reads the count.
    unisonCount = std::clamp(count, 1, mostMembers);
}

UnisonVoiceManager::UnisonVoice::UnisonVoice(VoiceManager& pool, int32_t mostMembers) : pool(pool) {
    members.reserve(size_t(mostMembers));
}

// A failed allocation is skipped rather than ending the loop. With a count of 4 and two free
// voices, the group ends up with two members.
void UnisonVoiceManager::UnisonVoice::takeMembers(int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        if (Voice* member = pool.allocate()) members.push_back(member);
}

void UnisonVoiceManager::UnisonVoice::returnMembers() {
    for (Voice* member : members) pool.releaseVoice(member);
    members.clear();
}

bool UnisonVoiceManager::UnisonVoice::render(float* left, float* right, int32_t frames) {
    lastLeft = lastRight = 0.0f;
    // The index advances only past a living member. A finished one is overwritten by the last,
    // which must then be rendered at the same index; with members A, B, C and A finished, C moves
    // to place 0 and is rendered next, then B.
    for (size_t i = 0; i < members.size();) {
        Voice* member = members[i];
        const bool isAlive = member->render(left, right, frames);
        lastLeft += member->lastLeft;
        lastRight += member->lastRight;
        if (isAlive) {
            ++i;
        } else {
            pool.releaseVoice(member);
            members[i] = members.back();
            members.pop_back();
        }
    }
    // False tells the caller that the group has ended, which is also the answer for a group that
    // got no members.
    return !members.empty();
}

float UnisonVoiceManager::UnisonVoice::getLevel() const {
    float loudest = 0.0f;
    for (const Voice* member : members) loudest = std::max(loudest, member->getLevel());
    return loudest;
}

// The first member speaks for the whole group, and an empty group is never attacking.
bool UnisonVoiceManager::UnisonVoice::isAttacking() const {
    return !members.empty() && members.front()->isAttacking();
}

bool UnisonVoiceManager::UnisonVoice::isStealable() const {
    return members.empty() ? Voice::isStealable() : members.front()->isStealable();
}

void UnisonVoiceManager::UnisonVoice::setSustain(bool down) {
    for (Voice* member : members) member->setSustain(down);
    Voice::setSustain(down);
}

void UnisonVoiceManager::UnisonVoice::noteOn(const H3NoteOn& newNote) {
    // The members get the group's own serial, so they all count as equally old.
    for (size_t i = 0; i < members.size(); ++i) members[i]->start(forMember(newNote, i), serial, sustained);
}

void UnisonVoiceManager::UnisonVoice::retrigger(const H3NoteOn& newNote) {
    for (size_t i = 0; i < members.size(); ++i) members[i]->restart(forMember(newNote, i), serial);
}

void UnisonVoiceManager::UnisonVoice::legatoNoteOn(const H3NoteOn& newNote) {
    for (size_t i = 0; i < members.size(); ++i) members[i]->continueLegato(forMember(newNote, i), serial);
}

void UnisonVoiceManager::UnisonVoice::returnToNote(const H3NoteOn& heldNote) {
    for (size_t i = 0; i < members.size(); ++i) members[i]->returnTo(forMember(heldNote, i));
}

void UnisonVoiceManager::UnisonVoice::noteOff() {
    for (Voice* member : members) member->keyUp();
}

void UnisonVoiceManager::UnisonVoice::fastRelease() {
    for (Voice* member : members) member->fadeOut();
}

void UnisonVoiceManager::UnisonVoice::onCut() {
    for (Voice* member : members) member->stop();
}

}  // namespace Zel::H3M
