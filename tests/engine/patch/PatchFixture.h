/*
 * Gives tests a working patch together with the context, voice pool and stream manager it is built
 * on, and parts that record what the patch does to them. A test loads XML through load(), drives
 * the patch with send() or parameter calls, lets render() run a block, and reads the counters and
 * last values through part(). A probe's samples equal its Level, so rendered audio shows directly
 * which gain the patch applied. The MIDI variant also hands events and audio on to the parts
 * nested below it.
 */
#pragma once

#include <gtest/gtest.h>

#include <array>
#include <string>

#include "engine/content/content.h"
#include "engine/core/Log.h"
#include "engine/parameters/ContinuousTypes.h"
#include "engine/parameters/SteppedTypes.h"
#include "engine/patch/H3Patch.h"
#include "engine/patch/H3StreamManager.h"
#include "engine/voices/H3VoiceManager.h"

namespace Zel::H3M {

// A part that shows what a patch does with it. Its sound is the constant `Level`.
class Probe : public kxDSP {
public:
    // Hidden is 3, so three parameters are public, while `count` is 5 and sizes the table with
    // Hidden and Note included.
    enum Parameter : int32_t { Level, Mode, Switch, Hidden, Note, publicCount = Hidden, count = Note + 1 };

    Probe(kxDSP_Parent* owner, H3ProcessContext* context) : kxDSP(owner, context) {
        // The table stores pointers to these types, so they are static and outlive the probes that
        // share them.
        static const kxParameterTypePercent percent;
        // Five texts spread over 0 to 1: "Warm" has index 3 of 0 to 4, hence the value 3 / 4 =
        // 0.75.
        static const kxParameterTypeString mode{"Soft|Hard|3/8|Warm|3/8"};
        static const kxParameterTypeOnOff onOff;
        static const kxParameterInfo table[count] = {
            {Level, "Level", 0, 0.25f, "Loudness", &percent},
            {Mode, "Mode", 0, 0.0f, "Mode", &mode},
            {Switch, "Switch", 0, 0.0f, "Switch", &onOff},
            {Hidden, "Hidden", 0, 0.5f, "Hidden", &percent},
            {Note, "Note", ParameterGroup::text},
        };
        registerParameters(table, publicCount, count);
        ++alive;
    }
    ~Probe() override { --alive; }

    bool prepare(H3ProcessContext* newContext) override {
        ++prepareCount;
        return kxDSP::prepare(newContext);
    }
    void releaseVoices() override { ++releaseCount; }
    void notify(uint32_t flags, double) override { lastNotification = flags; }
    void setMute(bool muted) override { isMuted = muted; }
    bool handleEvent(const H3Event& event) override {
        // A ring of 16 events: the 17th overwrites slot 0, while eventCount goes on counting.
        events[size_t(eventCount++) % events.size()] = event;
        return true;
    }
    void process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) override {
        // Replaces what the buffers hold, from `offset` on, and clears the silence flag to report
        // that there is sound.
        for (int32_t channel = 0; channel < 2; ++channel)
            std::fill_n(outputs[channel] + offset, frames, getParameter(Level));
        *flags &= ~ProcessFlag::outputSilent;
    }
    bool setProperty(uint32_t code, const void* data, int32_t size) override {
        if (code == Property::patchDisabled) isDisabled = true;
        // Keeps the pointer and not a copy, so later reads see the values the patch has by then.
        if (code == Property::patchSettings) settings = static_cast<const H3PatchSettings*>(data);
        if (code != Note) return false;
        // The size includes the terminating zero: a text of three characters arrives with size 4.
        note.assign(static_cast<const char*>(data), size_t(size > 0 ? size - 1 : 0));
        return true;
    }
    const void* getProperty(uint32_t code, int32_t* size) override {
        *size = code == Note && !note.empty() ? int32_t(note.size() + 1) : 0;
        return *size ? note.c_str() : nullptr;
    }

    // With eventCount at 0 the index wraps to slot 15, which is in bounds but not a newly received
    // event.
    const H3Event& lastEvent() const { return events[size_t(eventCount - 1) % events.size()]; }

    // Counts probes across all patches of the process, so parts left over from another test would
    // spoil a comparison.
    static inline std::atomic<int> alive = 0;
    std::array<H3Event, 16> events;
    int eventCount = 0;
    int prepareCount = 0;
    int releaseCount = 0;
    uint32_t lastNotification = 0;
    bool isMuted = false;
    bool isDisabled = false;
    const H3PatchSettings* settings = nullptr;
    std::string note;
};

// Passes events and audio to the parts below it.
class ProbeMidi final : public Probe {
public:
    using Probe::Probe;
    bool setProperty(uint32_t code, const void* data, int32_t size) override {
        // Events and audio below are dispatched through this pointer, so the patch must set it
        // before either arrives.
        if (code == Property::partEntry) entry = static_cast<const H3PartTreeEntry*>(data);
        return Probe::setProperty(code, data, size);
    }
    bool handleEvent(const H3Event& event) override {
        Probe::handleEvent(event);
        entry->sendEventToChildren(event, H3Patch::fromOwner(owner)->isAnySoloed());
        return true;
    }
    void process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) override {
        // Stepping by sibling skips grandchildren, which their own parent renders. The children
        // end where this part's next sibling begins.
        for (auto* child = entry->firstChild(); child != entry->nextSibling(); child = child->nextSibling())
            H3Patch::fromOwner(owner)->processPart(outputs, frames, flags, offset, *child);
    }
    const H3PartTreeEntry* entry = nullptr;
};

// A patch with all that it needs of an instance, and stereo outputs.
struct PatchFixture : testing::Test {
    static constexpr int32_t blockSize = 64;

    PatchFixture() {
        h3SetDebugSink([](const char*) {});
        addDspType("Probe", create<Probe>, DspKind::Instrument);
        addDspType("ProbeEffect", create<Probe>, DspKind::Effect);
        addDspType("ProbeMidi", create<ProbeMidi>, DspKind::MidiPart);
        context.setSampleRate(44100.0f);
        context.blockSize = blockSize;
        streams.prepare(blockSize, 2, 2);
    }
    ~PatchFixture() override {
        // Runs before the members are destroyed, so the patch goes while the pool and streams it
        // points to still exist.
        patch->release();
        h3SetDebugSink(nullptr);
    }

    void startOver() {
        patch->release();
        patch = new H3Patch(nullptr, &context, &contentManager, &pool, &streams);
    }
    bool load(const std::string& content) {
        const bool loaded = patch->setState("<H3Patch>" + content + "</H3Patch>");
        patch->prepare(&context);
        return loaded;
    }
    // The cast is unchecked, so the part at this index must be a Probe or derive from it.
    Probe& part(int32_t index) { return static_cast<Probe&>(*patch->getPartDsp(index)); }

    // Renders a block and returns the last sample of the left output.
    float render(int32_t frames = blockSize) {
        // `frames` may be at most blockSize, the length of both arrays; 0 is accepted and returns
        // 0.
        float* outputs[] = {left.data(), right.data()};
        streams.inputStage(nullptr, outputs, frames, 0);
        int32_t flags = 0;
        float** bus = streams.getWorkBus(0);
        patch->process(bus, bus, frames, &flags, 0);
        streams.outputStage();
        return frames > 0 ? left[size_t(frames - 1)] : 0.0f;
    }
    bool send(uint8_t status, uint8_t data1, uint8_t data2) {
        return patch->handleEvent(MidiRecord{{status, data1, data2}});
    }

    H3ProcessContext context;
    content contentManager;
    H3VoiceManager pool;
    H3StreamManager streams;
    std::array<float, blockSize> left = {};
    std::array<float, blockSize> right = {};
    // Declared last because it takes the addresses of members above. It is built before the
    // constructor body sets the sample rate and block size, so load() passes the context again
    // through prepare().
    H3Patch* patch = new H3Patch(nullptr, &context, &contentManager, &pool, &streams);
};

}  // namespace Zel::H3M
