/*
 * Turns each note into a sample player for the zone that its key and velocity select, then streams
 * that player in stereo into the base's filter lanes. The "Content" property goes to the map and
 * other properties to the base. A voice keeps the map item it started with, and render asks the
 * voices about these items before it lets replaced ones go.
 */
#include "engine/instruments/classic/h3synth/Sampler.h"

#include "engine/instruments/classic/SampledVoice.h"

namespace Zel::H3M {

namespace {

constexpr uint32_t contentParameter = H3SynthParameter::OwnData;

const GeneratedTable parameters([](GeneratedTable& table) {
    H3SynthParameter::addRows(table);
    table.addData("Content", ParameterGroup::text);
});

using Voice = SampledVoice<H3SynthVoice>;

}  // namespace

Sampler::Sampler(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3Synth(owner, context, parameters, 2), map(owner, isSampleMap) {}

bool Sampler::setProperty(uint32_t code, const void* data, int32_t size) {
    return code == contentParameter ? map.load(data, size) : H3Synth::setProperty(code, data, size);
}

const void* Sampler::getProperty(uint32_t code, int32_t* size) {
    return code == contentParameter ? map.getPath(size) : H3Synth::getProperty(code, size);
}

void Sampler::render(const AudioSlice& slice) {
    map.releaseReplaced([this](const H3ContentItem* item) { return Voice::isPlayedBy(voices, item); });
    H3Synth::render(slice);
}

H3SynthVoice* Sampler::startVoice(const H3Event& note) {
    H3ContentItem* const item = map.current();
    // Only the lookup clamps the key: key 120 transposed by 12 finds the zone of 127, but is still
    // pitched as 132.
    const int32_t key = note.key + note.transpose;
    const SampleZone* zone =
        item ? item->asSampleMap()->findZone(std::clamp(key, 0, 127), note.velocity) : nullptr;
    if (!zone) return nullptr;
    const int32_t rootKey = zone->rootKey > 0 ? zone->rootKey : 60;
    SamplePlayer player;
    if (!player.start(zone->sample, float(key - rootKey) + note.fine + zone->tune,
                      context->inverseSampleRate))
        return nullptr;
    // Allocated last, so that a note without a zone, or whose player doesn't start, takes no
    // voice.
    Voice* const voice = allocateVoice<Voice>(0, nullptr);
    if (!voice) return nullptr;
    voice->map = item;
    voice->player = player;
    voice->sourceGain = zone->gain;
    return voice;
}

void Sampler::renderSource(H3SynthVoice& voice, std::span<Float4> frames, int32_t lane) {
    constexpr float againstDenormals = 1e-8f;
    SamplePlayer player = static_cast<Voice&>(voice).player;  // a copy can stay in registers
    for (Float4& frame : frames) {
        player.advance();
        frame[lane] = player.left() + againstDenormals;
        frame[lane + 1] = player.right() + againstDenormals;
    }
    static_cast<Voice&>(voice).player = player;
}

bool Sampler::hasSourceEnded(const H3SynthVoice& voice) const {
    // The voice lasts until the last ladder stages of both sides have died down, or the filter's
    // tail would be cut off. The offset of 1e-8 from renderSource is a hundred times below this
    // threshold.
    const float ringing = std::abs(voice.ladders[0].stages[3]) + std::abs(voice.ladders[1].stages[3]);
    return static_cast<const Voice&>(voice).player.rate == 0.0f && ringing < 0.000001f;
}

}  // namespace Zel::H3M
