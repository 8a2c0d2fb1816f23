#include "plugin/signals/NotifierList.h"

#include <memory>
#include <mutex>
#include <thread>
#include <utility>

#include "engine/util/AudioThreadLocal.h"

namespace Zel::Detail {

namespace {
KYT9_AUDIO_THREAD_LOCAL NotifierList::Walk* innermostWalk = nullptr;  // of those that are calling a listener
}

void NotifierListener::trackedObjectDestroyed(Trackable*) {
    list.remove(target);
}

NotifierList::~NotifierList() {
    for (NotifierListener* listener = first; listener;) delete std::exchange(listener, listener->next);
    while (retired) delete std::exchange(retired, retired->nextRetired);
}

NotifierListener* NotifierList::find(const void* target) const {
    NotifierListener* listener = first;
    while (listener && !(listener->target == target && listener->isLive)) listener = listener->next;
    return listener;
}

void NotifierList::add(Trackable* receiver, void* target, bool atEnd) {
    purge();
    auto added = std::make_unique<NotifierListener>(*this, receiver, target);
    const std::lock_guard lock(changing);
    if (find(target)) return;
    std::atomic<NotifierListener*>* place = &first;
    while (atEnd && *place) place = &place->load()->next;
    added->next = place->load();
    *place = added.release();
}

void NotifierList::remove(const void* target) {
    {
        const Walk keepsAll(*this);
        if (NotifierListener* listener = find(target)) disconnect(*listener);
    }
    purge();
}

void NotifierList::disconnect(NotifierListener& listener) {
    listener.unlink();
    listener.isLive = false;
    int ownCalls = 0;
    for (const Walk* walk = innermostWalk; walk; walk = walk->outer) ownCalls += walk->current == &listener;
    while (listener.calls > ownCalls) std::this_thread::yield();
}

void NotifierList::purge() {
    NotifierListener* dead = nullptr;
    {
        const std::lock_guard lock(changing);
        if (walks != 0) return;
        for (std::atomic<NotifierListener*>* place = &first; NotifierListener* listener = *place;) {
            if (listener->isLive) {
                place = &listener->next;
                continue;
            }
            *place = listener->next.load();
            listener->nextRetired = std::exchange(retired, listener);
        }
        if (walks == 0) std::swap(dead, retired);
    }
    while (dead) delete std::exchange(dead, dead->nextRetired);
}

void* NotifierList::Walk::next() {
    NotifierListener* listener = current ? current->next.load() : list.first.load();
    leave();
    for (; listener; listener = listener->next) {
        ++listener->calls;
        if (listener->isLive) {
            current = listener;
            outer = std::exchange(innermostWalk, this);
            return listener->target;
        }
        --listener->calls;
    }
    return nullptr;
}

void NotifierList::Walk::leave() {
    if (!current) return;
    innermostWalk = outer;
    --current->calls;
    current = nullptr;
}

}  // namespace Zel::Detail
