/*
 * Spreads each of the five main channels over its neighbours and sets the result on the rotated
 * speaker ring. For each source place asks spreadDivergence for five shares and adds them to that
 * source's speaker gains, which the base class makes into channel gains. Neither method keeps
 * state.
 */
#include "engine/effects/surround/SurroundPan.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

// The eight shared rows end the table, with Rate as the last one, because the base derives its
// synced variant from that row.
const kxParameterInfo SurroundPan::parameters[] = {
    {0, "LRCmix", 0, 1.0f, "LRC Mix", &SharedTypes::percent},
    {1, "FrontDivergence", 0, 1.0f, "Front Divergence", &SharedTypes::percent},
    {2, "RearDivergence", 0, 1.0f, "Rear Divergence", &SharedTypes::percent},
    {3, "FrontRearDivergence", 0, 1.0f, "Front-Rear Divergence", &SharedTypes::percent},
    {4, "Center", 0, 1.0f, "Center Level", &SharedTypes::percent},
    {5, "MasterDivergence", 0, 1.0f, "Master Divergence", &SharedTypes::percent},
    {6, "RearOrder", 0, 0.0f, "Rear Channel Order", &rearOrderType},
    {7, "LFELevel", 0, 0.0f, "LFE Level", &SharedTypes::levelTo12dBTable},
    {8, "Rotate", 0, 0.5f, "Rotate", &SharedTypes::biPercent},
    {9, "Auto", 0, 0.0f, "Auto", &directionType},
    {10, "Sync", 0, 0.0f, "Sync", &SharedTypes::onOff},
    {11, "Rate", 0, 0.5f, "Rate", &SharedTypes::lfoRate},
};

SurroundPan::SurroundPan(kxDSP_Parent* owner, H3ProcessContext* context)
    : SurroundPanner(owner, context, parameters, parameterCount, 5, 0.2f) {}

void SurroundPan::place(float turn, SpeakerGains* sources) const {
    // Translates the order of Channel into positions on the ring, which are numbered clockwise.
    constexpr int32_t speakerOf[] = {Speaker::left, Speaker::right, Speaker::leftSurround,
                                     Speaker::rightSurround, Speaker::centre};
    for (int32_t source = 0; source < 5; ++source) {
        const std::array<float, 5> spread = spreadDivergence(source);
        for (int32_t channel = 0; channel < 5; ++channel)
            placeOnSpeakerRing(sources[source], speakerOf[channel], turn, spread[channel]);
    }
}

// How much of a channel goes to each of the five, in the order of Channel.
std::array<float, 5> SurroundPan::spreadDivergence(int32_t channel) const {
    const float front = getParameter(FrontDivergence), rear = getParameter(RearDivergence);
    const float frontRear = getParameter(FrontRearDivergence);
    const float folded = 1.0f - getParameter(LRCmix);  // of left and right into the centre
    // With LRCmix at 1 the sides keep everything. At 0 they are silent, and the centre gets each
    // of them at about 0.5.
    const float sideLevel = panWindow(folded), foldLevel = panWindow(1.0f - 0.333332f * folded);

    float unit[5] = {};
    // A sound of 1 on this channel alone runs through the whole mix, so the results are its gains.
    unit[channel] = 1.0f;
    const float sides = unit[Channel::left] + unit[Channel::right];
    const float centre = sides * foldLevel + unit[Channel::centre];
    // Divergence 1 keeps sounds in place, 0 spreads them evenly. A left sound with LRCmix 1 and
    // front 0.4 has 0.2 as its even part: left gets 0.6, right and centre 0.2 each.
    const float evenFront = (sides * sideLevel + centre) * (1.0f - front) / 3.0f;
    const float left = unit[Channel::left] * sideLevel * front + evenFront;
    const float right = unit[Channel::right] * sideLevel * front + evenFront;

    const float evenRear =
        0.5f * (unit[Channel::leftSurround] + unit[Channel::rightSurround]) * (1.0f - rear);
    const float leftSurround = unit[Channel::leftSurround] * rear + evenRear;
    const float rightSurround = unit[Channel::rightSurround] * rear + evenRear;

    // Front and rear are evened out on each side separately; the centre has no partner behind it
    // and stays out of this.
    const float evenLeft = 0.5f * (left + leftSurround) * (1.0f - frontRear);
    const float evenRight = 0.5f * (right + rightSurround) * (1.0f - frontRear);
    return {left * frontRear + evenLeft, right * frontRear + evenRight, leftSurround * frontRear + evenLeft,
            rightSurround * frontRear + evenRight, centre * front + evenFront};
}

}  // namespace Zel::H3M
