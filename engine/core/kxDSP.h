#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

#include "engine/core/Codes.h"
#include "engine/core/H3Event.h"
#include "engine/core/H3ProcessContext.h"
#include "engine/core/kxObserver.h"
#include "engine/core/kxParameterInfo.h"

namespace Zel::H3M {

class kxDSP;

enum class BendDirection { Up, Down };

// The owner's side of a kxDSP: properties, and notifications from its children.
class kxDSP_Parent {
public:
    virtual ~kxDSP_Parent() = default;

    virtual bool setProperty(uint32_t code, const void* data, int32_t size) { return false; }
    virtual const void* getProperty(uint32_t code, int32_t* size) {
        *size = 0;
        return nullptr;
    }
    // A child changes one of its own parameters, on the side that has the child: a patch keeps the values
    // that it saves.
    virtual void setChildParameter(kxDSP* child, int32_t index, float value) {}
    // The same from the child's idle: the audio side sets it. Message thread.
    virtual void postChildParameter(kxDSP* child, int32_t index, float value) {}
    virtual void childNotify(kxDSP* child, int32_t code) {}
    // For instruments that have bend ranges of their own: a patch adopts them. On the side that has the
    // child.
    virtual void setBendRange(BendDirection direction, int32_t semitones) {}
};

// Whatever makes or changes sound or events: instruments, effects, MIDI parts, the patch that holds them and
// the instance that holds the patches.
//
// Order of calls: construct (registerParameters in the constructor), setObserver if wanted, prepare, then any
// number of process, handleEvent, setParameter, notify and idle, at last release.
class kxDSP : public kxDSP_Parent {
public:
    kxDSP(kxDSP_Parent* owner, H3ProcessContext* context) : owner(owner), context(context) {}
    ~kxDSP() override;
    kxDSP(const kxDSP&) = delete;
    kxDSP& operator=(const kxDSP&) = delete;

    // Notifies the observer and destroys the object. Message thread.
    void release();

    // Adopts the context; null keeps the one it has and only resets the object. May allocate when the sample
    // rate or block size changed. Message thread, while the audio side leaves the object alone.
    virtual bool prepare(H3ProcessContext* context);

    // Gives every voice back to the shared pool: called before the message thread resets or deletes the
    // object, so that only the audio side ever touches the pool. Audio.
    virtual void releaseVoices() {}

    // flags: see Transport. Audio.
    virtual void notify(uint32_t flags, double value) {}

    // Renders frames samples from offset on, in place or from buffer to
    // buffer. flags: see ProcessFlag. Audio.
    virtual void process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset);
    virtual void processFrame(float** inputs, float** outputs) {}

    // Returns whether the event was handled. Audio.
    virtual bool handleEvent(const H3Event& event) { return false; }

    // Housekeeping about 20 times a second. Message thread.
    virtual void idle();

    virtual int32_t getParameterCount(bool includeHidden) const {
        return includeHidden ? totalCount : publicCount;
    }
    // Index of the parameter with this key, or -1. The search starts at the hint.
    int32_t findParameter(const char* key, int32_t hint) const;
    // Indices beyond the table are ignored. Audio.
    virtual void setParameter(int32_t index, float value);
    virtual float getParameter(int32_t index) const;  // any
    // What was posted counts as set. Message thread.
    virtual float getLatestParameter(int32_t index) const;
    virtual void resetParametersToDefaults();
    uint32_t getParameterGroup(int32_t index) const;

    // True for parameters whose type, range or text changes at run time.
    virtual bool hasDynamicParameterInfo(int32_t index) const { return false; }
    virtual const kxParameterInfo* getParameterInfo(int32_t index) const;
    // True for parameters that have no effect in the present configuration.
    virtual bool isParameterHidden(int32_t index) const { return false; }
    virtual void setMute(bool muted) {}

    // An object may get its first observer while audio runs; only without audio it may lose or change it.
    void setObserver(std::unique_ptr<kxObserver> newObserver);
    kxObserver* getObserver() const { return observer.load(std::memory_order_acquire); }  // any
    H3ProcessContext* getContext() const { return context; }

protected:
    // For constructors. The table outlives the object. What follows its first publicCount rows is hidden.
    void registerParameters(const kxParameterInfo* table, int32_t publicCount, int32_t totalCount);
    // Stores a value without notifying the observer.
    void storeParameter(int32_t index, float value);
    void notifyObserver(int32_t code, int32_t index, float value = 0.0f, void* data = nullptr,
                        int32_t size = 0) {
        if (kxObserver* listening = getObserver()) listening->notify(this, code, index, value, data, size);
    }

    kxDSP_Parent* const owner;
    H3ProcessContext* context;
    const kxParameterInfo* infoTable = nullptr;

private:
    std::unique_ptr<float[]> values;  // 0..1; the audio side writes, others read
    int32_t publicCount = 0;
    int32_t totalCount = 0;
    std::atomic<kxObserver*> observer = nullptr;  // owned
};

}  // namespace Zel::H3M
