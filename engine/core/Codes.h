#pragma once

#include <cstdint>

namespace Zel::H3M {

// Packs a four-character code such as "chnk": the first character is the most significant byte.
constexpr uint32_t code(const char (&text)[5]) {
    return uint32_t(uint8_t(text[0])) << 24 | uint32_t(uint8_t(text[1])) << 16 |
           uint32_t(uint8_t(text[2])) << 8 | uint32_t(uint8_t(text[3]));
}

// Properties that the engine's objects exchange through getProperty and setProperty.
namespace Property {
inline constexpr uint32_t patchState = code("chnk");        // set, get: a whole patch as XML text
inline constexpr uint32_t patchStateAlias = code("chna");   // set: the same
inline constexpr uint32_t patchParameters = code("para");   // set: a state for the parts already there
inline constexpr uint32_t patch = code("H3pp");             // get: the patch that owns the asking part
inline constexpr uint32_t partEntry = code("H3pc");         // set: a part's own place in the new part tree
inline constexpr uint32_t patchSettings = code("H3ps");     // set: the H3PatchSettings that parts read
inline constexpr uint32_t sendData = code("H3sd");          // set: passed on to every patch and part
inline constexpr uint32_t renameContent = code("H3sr");     // set: {old path, new path}, passed on likewise
inline constexpr uint32_t updateSolo = code("H3so");        // set: find out whether any patch is soloed
inline constexpr uint32_t instanceSettings = code("H3in");  // set, get: instance settings as XML text
inline constexpr uint32_t patchDisabled = code("H3zz");     // set: the patch takes no more MIDI
inline constexpr uint32_t auxFold = code("auxM");    // set: one byte, output buses play through the main one
inline constexpr uint32_t auxOutput = code("auxo");  // set: {int32 host channel, int32 on}
inline constexpr uint32_t metronome = code("play");  // set: one byte, a metronome was switched
inline constexpr uint32_t contentFolder = code("cntf");  // set, get: path text
// Set, without data, before and after the values of a document, by the thread that sets these values: the
// audio thread, for a part that plays. In between, a value must not change others as an edit would.
inline constexpr uint32_t loadBegins = code("prpr");
inline constexpr uint32_t loadEnds = code("uprp");
// Get: the first PropertyListNode of a list. A patch and an instance chain the lists of their parts.
inline constexpr uint32_t partListA = code("H3ls");
inline constexpr uint32_t partListB = code("H3ms");
}  // namespace Property

// The start of each node of such a list. A part ends its list with null each time it is asked for it.
struct PropertyListNode {
    PropertyListNode* next = nullptr;
};

// A part's switches inside a patch, addressed like parameters.
namespace PartSwitch {
inline constexpr int32_t mute = int32_t(code("mute"));
inline constexpr int32_t solo = int32_t(code("solo"));
}  // namespace PartSwitch
constexpr bool isPartSwitch(int32_t index) {
    return index == PartSwitch::mute || index == PartSwitch::solo;
}

// Groups of kxParameterInfo that mean more than a section of an editor.
namespace ParameterGroup {
inline constexpr uint32_t button = code("butn");  // a momentary trigger
inline constexpr uint32_t text = code("text");    // text data instead of a value
}  // namespace ParameterGroup

// The notifications that a kxObserver receives.
namespace ObserverCode {
inline constexpr int32_t released = 0;
inline constexpr int32_t parameterChanged = 1;  // index, value
inline constexpr int32_t infoChanged = 3;       // index, or -1 for all
inline constexpr int32_t mayVoiceStart = 4;     // data: int32 reply, 1 permits
inline constexpr int32_t voiceStarted = 5;      // data: int32 tag
inline constexpr int32_t voiceEnded = 6;        // data: int32 tag
inline constexpr int32_t voicesCleared = 7;
inline constexpr int32_t instrumentChanged = 8;    // index: the instrument's own code
inline constexpr int32_t partRenamed = 131;        // index: part number
inline constexpr int32_t assignmentChanged = 133;  // + kind of source, 0 to 4; data: byte, 1 added, 0 removed
}  // namespace ObserverCode

// Flags of kxDSP::notify.
namespace Transport {
inline constexpr uint32_t stopped = 0x02;
inline constexpr uint32_t started = 0x04;
inline constexpr uint32_t jumped = 0x08;  // the value is the jump in beats
inline constexpr uint32_t tempoChanged = 0x20;
inline constexpr uint32_t meterChanged = 0x40;
}  // namespace Transport

// Flags of kxDSP::process.
namespace ProcessFlag {
inline constexpr int32_t inputSilent = 0x1;     // nothing has been written into the buffers in this block
inline constexpr int32_t outputSilent = 0x2;    // whoever writes signal clears it
inline constexpr int32_t outputsInvalid = 0x4;  // overwrite instead of adding; whoever writes clears it
// Which channels carry signal beside left and right.
inline constexpr int32_t rearPair = 0x100000;
inline constexpr int32_t centre = 0x200000;
inline constexpr int32_t lfe = 0x400000;
inline constexpr int32_t extraPair = 0x800000;
inline constexpr int32_t fourChannels = rearPair;
inline constexpr int32_t fiveChannels = fourChannels | centre;
inline constexpr int32_t sixChannels = fiveChannels | lfe;
inline constexpr int32_t eightChannels = sixChannels | extraPair;
inline constexpr int32_t layoutMask = eightChannels;
}  // namespace ProcessFlag

constexpr int32_t channelCount(int32_t processFlags) {
    if (!(processFlags & ProcessFlag::layoutMask)) return 2;
    if (processFlags & ProcessFlag::extraPair) return 8;
    if (processFlags & ProcessFlag::lfe) return 6;
    return processFlags & ProcessFlag::centre ? 5 : 4;
}

// Internal order of a bus's channels.
namespace Channel {
enum : int32_t { left, right, leftSurround, rightSurround, centre, lfe, extraLeft, extraRight, count };
}

}  // namespace Zel::H3M
