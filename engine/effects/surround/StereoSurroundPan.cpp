/*
 * Places the two sides of a stereo sound as four images, one in front and one behind for each
 * side. The base class calls place for the current rotation and turns the speaker gains it gets
 * into smoothed channel gains. Width and side position decide how far each image has moved, and
 * levels follow from that.
 */
#include "engine/effects/surround/StereoSurroundPan.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

// Narrow images sound louder than wide ones: from 0.5 to 1, most of it near the end.
float levelAt(float openness) {
    // At 0 the exponential is 1, which leaves 0.5; at 1 it is about 501, which gives 1.0. Halfway
    // it is still only about 0.52.
    return 0.5f + (std::exp(6.2166061f * openness) - 1.0f) * 0.001f;
}

}  // namespace

// The shared rows must come last and in the order of SharedParameter, as the base counts them from
// the end.
const kxParameterInfo StereoSurroundPan::parameters[] = {
    {0, "InputWidth", 0, 0.5f, "Input Width", &SharedTypes::percent},
    {1, "LeftRight", 0, 0.5f, "Left to Right Position", &SharedTypes::biPercent},
    {2, "FrontRear", 0, 0.5f, "Front to Rear Position", &SharedTypes::biPercent},
    {3, "Center", 0, 1.0f, "Center Level", &SharedTypes::percent},
    {4, "Divergence", 0, 1.0f, "Divergence", &SharedTypes::percent},
    {5, "RearOrder", 0, 0.0f, "Rear Channel Order", &rearOrderType},
    {6, "LFELevel", 0, 0.0f, "LFE Level", &SharedTypes::levelTo12dBTable},
    {7, "Rotate", 0, 0.5f, "Rotate", &SharedTypes::biPercent},
    {8, "Auto", 0, 0.0f, "Auto", &directionType},
    {9, "Sync", 0, 0.0f, "Sync", &SharedTypes::onOff},
    {10, "Rate", 0, 0.5f, "Rate", &SharedTypes::lfoRate},
};

StereoSurroundPan::StereoSurroundPan(kxDSP_Parent* owner, H3ProcessContext* context)
    : SurroundPanner(owner, context, parameters, parameterCount, 2, 0.5f) {}

void StereoSurroundPan::place(float turn, SpeakerGains* sources) const {
    const float width = getParameter(InputWidth), side = 2.0f * getParameter(LeftRight) - 1.0f;
    // How far the sides have left their speakers towards the opposite ones, 0 to 1.
    const float narrowing = 0.5f * (1.0f - std::min(width + std::fabs(side), 1.0f));
    // With width 0 and no side shift both values are 0.5, so the images meet in the middle. With
    // full shift to the right, left is 1 and right is 0.
    const float left = std::min(narrowing + std::max(side, 0.0f), 1.0f);
    const float right = std::min(narrowing + std::max(-side, 0.0f), 1.0f);

    const float closeness = left + right;
    const float rearLevel = levelAt(std::max(1.0f - closeness, 0.0f));
    const float frontLevel = levelAt(width) * levelAt(2.0f - 2.0f * std::clamp(closeness, 0.5f, 1.0f));
    const float forward = getParameter(FrontRear);
    // At 0.5 both windows give about 0.71, so front and rear have equal power.
    const float front = std::clamp(0.5f * (frontLevel + rearLevel), 0.5f, 1.0f) * panWindow(1.0f - forward);
    const float rear = rearLevel * panWindow(forward);

    // A step between speakers is 0.2 of a turn: the front image crosses two, by way of the centre,
    // while the rear one crosses a single step in the opposite direction.
    placeOnSpeakerRing(sources[Channel::left], Speaker::left, turn + 0.4f * left, front);
    placeOnSpeakerRing(sources[Channel::left], Speaker::leftSurround, turn - 0.2f * left, rear);
    placeOnSpeakerRing(sources[Channel::right], Speaker::right, turn - 0.4f * right, front);
    placeOnSpeakerRing(sources[Channel::right], Speaker::rightSurround, turn + 0.2f * right, rear);
}

}  // namespace Zel::H3M
