#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/content.h"
#include "engine/instance/ActivePatches.h"
#include "engine/instance/GlobalSetting.h"
#include "engine/patch/H3StreamManager.h"
#include "engine/util/SpinLock.h"
#include "engine/voices/H3VoiceManager.h"

namespace Zel::H3M {

// A running engine: what an embedding product creates, prepares and feeds with MIDI, audio blocks and the
// transport. It owns its patches and what they share: voices, buses, loaded content and global settings.
//
// All calls of the audio side come from one thread at a time. The product keeps the context current between
// them and sets parameters of playing patches through H3Patch::postParameter.
class H3Instance : public kxDSP {
public:
    // Without a content manager of the product's own it makes one.
    explicit H3Instance(H3ProcessContext* context, content* sharedContent = nullptr,
                        int32_t voiceCount = H3VoiceManager::maxVoices);
    ~H3Instance() override;

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

    // Audio. A block is no longer than the context's block size; its end moves the song position on.
    void process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) override;
    bool handleEvent(const MidiRecord& record) { return handleEventForBus(record, 0); }
    bool handleEventForBus(const MidiRecord& record, int32_t bus);
    void notify(uint32_t flags, double value) override;
    using kxDSP::handleEvent;
    // To be held while the product itself sets parameters of playing patches: when there have been no blocks
    // for long, idle stands in for the audio side.
    [[nodiscard]] std::unique_lock<SpinLock> lockAudioSide() { return std::unique_lock(audioSide); }

    // Everything below: message thread.

    void idle() override;

    // A patch from its state as XML text, or null when that can't be read. It plays once it is added.
    PatchRef loadPatchFromMemory(std::string_view state);
    PatchRef loadPatchFromFile(std::string_view path);
    H3Patch* addPatch(PatchRef patch);
    // The patch fades out first unless it has to go now. False for one that doesn't play.
    bool removePatch(H3Patch* patch, bool now);
    // Puts a patch, or none, in the place of another, which is removed. It can inherit the other's mixer
    // settings and MIDI channel.
    H3Patch* setPatch(int32_t slot, PatchRef patch, bool keepSettings, bool removeNow);

    // See GlobalSetting; values from 0 to 1.
    void setGlobalSetting(int32_t index, float value);
    float getGlobalSetting(int32_t index) const;
    static const kxParameterInfo* getGlobalSettingInfo(int32_t index);

    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;
    void setChildParameter(kxDSP* child, int32_t index, float value) override;

private:
    void sendSettings(H3Patch& patch) const;
    void actAsAudioSide();
    std::string writeSettings() const;
    void readSettings(std::string_view text);

    static constexpr int32_t viewGroupCount =
        GlobalSetting::ViewGroupName8 - GlobalSetting::ViewGroupName1 + 1;

    const std::unique_ptr<content> ownContent;
    content* const contentManager;
    H3VoiceManager voices;
    H3StreamManager streams;

    float settings[GlobalSetting::MaxCPUUsage] = {};
    std::string viewGroupNames[viewGroupCount];
    std::string settingsText;  // as last asked for
    std::string contentFolder;

    std::vector<H3Patch*> slots;

    // Held by whoever acts as the audio side: its calls, or idle when there haven't been any for long.
    SpinLock audioSide;
    std::atomic<int32_t> quietIdles = 0;  // idle calls since the last block

    ActivePatches patches;  // last, to go first: patches use all of the above
};

}  // namespace Zel::H3M
