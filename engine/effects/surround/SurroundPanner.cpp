/*
 * Turns the speaker positions that a subclass gives in place into a matrix of gains from six
 * channels to six, and mixes with it. render advances the rotation at each control tick, and
 * aimGains then sets steps that bring the gains to the new targets by the next tick. After prepare
 * or rest, the next block takes its gains directly instead. When synced, the rotation follows the
 * song position.
 */
#include "engine/effects/surround/SurroundPanner.h"

#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

const kxParameterTypeString SurroundPanner::rearOrderType{"LR|RL"};
const kxParameterTypeString SurroundPanner::directionType{"Off|Left|Right"};

SurroundPanner::SurroundPanner(kxDSP_Parent* owner, H3ProcessContext* context, const kxParameterInfo* table,
                               int32_t count, int32_t sourceCount, float evenLevel)
    : H3Effect(owner, context),
      firstShared(count - sharedParameterCount),
      sourceCount(sourceCount),
      evenLevel(evenLevel),
      syncedRate(variant(table[count - 1], &lfoDivisions.type)) {
    registerParameters(table, count, count);
}

const kxParameterInfo* SurroundPanner::getParameterInfo(int32_t index) const {
    // The number stays the same, but its type changes from a free rate to note divisions while
    // Sync is on.
    return index == firstShared + Rate && isSynced() ? &syncedRate : H3Effect::getParameterInfo(index);
}

bool SurroundPanner::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    tick.prepare(sampleRate, 0.0014512471f);
    turned = 0.0;
    isResting = true;  // the first block computes the gains
    return true;
}

void SurroundPanner::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    // This also ends the call below, which comes back here with the index of Rate.
    if (index != firstShared + Sync) return;
    notifyObserver(ObserverCode::infoChanged, firstShared + Rate);
    setParameter(firstShared + Rate, getShared(Rate));  // it reads differently now
}

float SurroundPanner::getTurnsPerSample() const {
    const float rate = getShared(Rate);
    // Synced, it is turns per beat times beats per sample. Otherwise 0.5 Hz at 48000 Hz gives
    // about 0.00001 turns per sample.
    return isSynced() ? lfoDivisions.at(rate) * float(context->beatsPerSample)
                      : SharedTypes::lfoRate.toPlain(rate) * inverseSampleRate;
}

int32_t SurroundPanner::getDirection() const {
    constexpr int32_t directions[] = {0, -1, 1};
    return directions[directionType.toStep(getShared(Auto))];
}

SurroundPanner::Gains SurroundPanner::computeGains() const {
    int32_t channelOf[Speaker::count] = {Channel::left, Channel::centre, Channel::right,
                                         Channel::rightSurround, Channel::leftSurround};
    // Only the outputs trade places; the ring keeps its order, so rotation works as before.
    if (getShared(RearOrder) >= 0.5f)
        std::swap(channelOf[Speaker::rightSurround], channelOf[Speaker::leftSurround]);
    // Rotate covers a full turn either way, with 0.5 as no rotation.
    const float turn = 2.0f * getShared(Rotate) - 1.0f;
    SpeakerGains sources[Speaker::count] = {};
    place(turn + float(getDirection() * turned), sources);

    // What the centre speaker doesn't play goes to its neighbours.
    const float missing = 1.0f - getShared(Center);
    // With Center at 0 the centre speaker is silent and each neighbour gets about 0.71 of its
    // sound, which keeps the power.
    const float centreGain = panWindow(missing), sideGain = panWindow(1.0f - 0.5008f * missing);
    const float divergence = getShared(Divergence), even = (1.0f - divergence) * evenLevel;
    const float lfeLevel = getShared(LFELevel);

    Gains result = {};
    const auto set = [&](int32_t from, int32_t to, float gain) { result[from][to / 4][to % 4] = gain; };
    // Every channel first passes straight through. For the panned sources the loop below
    // overwrites this; the others keep it, as the LFE does.
    for (int32_t channel = 0; channel < channels; ++channel) set(channel, channel, 1.0f);
    for (int32_t source = 0; source < sourceCount; ++source) {
        SpeakerGains& speakers = sources[source];
        // The neighbours must take their share before the centre is scaled down.
        speakers[Speaker::left] += sideGain * speakers[Speaker::centre];
        speakers[Speaker::right] += sideGain * speakers[Speaker::centre];
        speakers[Speaker::centre] *= centreGain;
        for (int32_t speaker = 0; speaker < Speaker::count; ++speaker)
            set(source, channelOf[speaker], divergence * speakers[speaker] + even);
        // Only left and right feed the LFE, at up to twice their level.
        if (source <= Channel::right) set(source, Channel::lfe, 2.0f * lfeLevel * lfeLevel);
    }
    return result;
}

void SurroundPanner::aimGains() {
    if (getDirection() == 0) turned = 0.0;  // the next rotation starts from here
    const Gains targets = computeGains();
    const float speed = 1.0f / float(tick.getPeriod());
    // The steps start from the gains as they are, so rounding errors of one ramp are made up for
    // in the next.
    for (int32_t from = 0; from < channels; ++from)
        for (int32_t half = 0; half < 2; ++half)
            steps[from][half] = (targets[from][half] - gains[from][half]) * speed;
}

void SurroundPanner::rest(int32_t frames) {
    // The rotation goes on through frames that aren't rendered. A synced one needs no help, since
    // render reads it from the song.
    if (!isSynced()) turned = wrap(turned + double(getTurnsPerSample()) * frames);
    isResting = true;
}

void SurroundPanner::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    *flags |= ProcessFlag::sixChannels;
    if (isSynced()) turned = songPhase(*context, lfoDivisions.at(getShared(Rate)), 0.5);
    // A ramp from gains that date from before the rest would be heard as a movement.
    if (isResting) {
        gains = computeGains();
        tick.start(tick.getPeriod());
        isResting = false;
    }

    for (int32_t i = offset; i < offset + frames; ++i) {
        if (tick.next()) {
            // Moves one period ahead, so the ramp arrives when the field does.
            turned = wrap(turned + double(getTurnsPerSample()) * tick.getPeriod());
            aimGains();
        }
        Float4 sums[2] = {};
        for (int32_t from = 0; from < channels; ++from) {
            for (int32_t half = 0; half < 2; ++half) {
                gains[from][half] += steps[from][half];
                sums[half] += in[from][i] * gains[from][half];
            }
        }
        // Written only after all inputs of this sample have been summed, so input and output may
        // share buffers.
        for (int32_t to = 0; to < channels; ++to) out[to][i] = sums[to / 4][to % 4];
    }
}

}  // namespace Zel::H3M
