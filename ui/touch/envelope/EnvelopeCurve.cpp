#include "ui/touch/envelope/EnvelopeCurve.h"

namespace Zel {

using namespace TouchEnvelopeTypes;

namespace {

class EnvelopeCurveBuilder : private EnvelopeFrame {
public:
    EnvelopeCurveBuilder(const EnvelopeHandles& handles, const EnvelopeFrame& frame,
                         std::optional<float> forcedShape)
        : EnvelopeFrame(frame), h(handles), forcedShape(hasSustain(type) ? forcedShape : std::nullopt) {}

    EnvelopeCurve build() && {
        if (isPitch(type)) {
            addPitch();
            closeArea(float(h.pitchLevel1.getWidth()) * 0.5f, h.pitchRelease.getCentre().x,
                      float(height - top) * 0.5f);
        } else {
            isPumper(type) ? addPumper() : isAD(type) ? addAttackDecay() : addSustained();
            closeArea(left, right, bottom);
        }
        return std::move(curve);
    }

private:
    using Point = juce::Point<float>;
    using Shape = EnvelopeHandles::Linear;

    Point pen() const { return line.getCurrentPosition(); }

    void closeArea(float from, float to, float zeroLevel) {
        curve.area = line;
        curve.area.lineTo(to, zeroLevel);
        curve.area.lineTo(from, zeroLevel);
        curve.area.closeSubPath();
    }

    // The types with a delay show no highlight.
    void highlightIfTouched(float from, float to, const auto&... handles) {
        if (!hasDelay(type) && (handles.touched.get() || ...))
            curve.highlight = {int(from), 0, int(to - from), int(bottom)};
    }

    void addSegment(Point end, const Shape& shape) {
        const float amount = forcedShape.value_or(shape.getValue());
        const Point start = pen();
        if (hasDelay(type)) return addSampledSegment(start, end, amount);
        // An amount of 0.5 is straight; less approaches the end level early.
        line.quadraticTo({start.x + (end.x - start.x) * amount, end.y - (end.y - start.y) * amount}, end);
    }

    // Here an amount of 0 is straight, and more approaches the end level early.
    void addSampledSegment(Point start, Point end, float amount) {
        for (int pixel = 0; start.x + float(pixel) < end.x; ++pixel) {
            const float rest = 1.0f - float(pixel) / (end.x - start.x);
            const float distance = hasTwoDecays(type)
                                       ? std::pow(rest, 10.0f * amount + 1.0f)
                                       : std::pow(rest, 6.0f) * amount + rest * (1.0f - amount);
            line.lineTo(start.x + float(pixel),
                        start.y + (end.y - start.y) * std::clamp(1.0f - distance, 0.0f, 1.0f));
        }
        line.lineTo(end);
    }

    void addAttack() {
        line.startNewSubPath(left, bottom);
        if (hasDelay(type)) line.lineTo(h.delay.getCentre());
        addSegment(h.attack.getCentre(), h.attackShape);
        highlightIfTouched(left, left + float(h.attack.getX()), h.attack, h.attackShape);
    }

    void addAttackDecay() {
        addAttack();
        const Point peak = pen(), decay = h.decay.getCentre();
        if (decayFromEnd) line.lineTo(decay.x, peak.y);
        addSegment(decayFromEnd ? decay.withX(right) : decay, h.decayShape);
        highlightIfTouched(peak.x, peak.x + right - float(h.attack.getX()), h.decay, h.decayShape);
    }

    void addSustained() {
        addAttack();
        if (hasHold(type)) {
            highlightIfTouched(pen().x, h.hold.getCentre().x, h.hold);
            line.lineTo(h.hold.getCentre().x, pen().y);
        }
        if (hasTwoDecays(type)) addSegment(decay1End(), h.decay1Shape);
        highlightIfTouched(pen().x, h.decay.getCentre().x, h.decay, h.decayShape);
        addSegment(decayEnd(), h.decayShape);

        // The sustain handle lies in the middle of its line.
        const Point sustain = h.sustain.getCentre();
        const float sustainEnd = hasRelease(type) ? 2.0f * std::trunc(sustain.x) - pen().x : right;
        highlightIfTouched(pen().x, hasFade(type) ? h.fade.getCentre().x : sustainEnd, h.sustain, h.fade);
        line.lineTo(sustainEnd, hasFade(type) ? fadeLevel() : sustain.y);
        if (!hasRelease(type)) return;
        highlightIfTouched(sustainEnd, right, h.release, h.releaseShape);
        addSegment(h.release.getCentre(), h.releaseShape);
    }

    // The next three handles keep clear of other handles' rows, while the curve spans the full height.
    Point decay1End() const {
        const float level = h.decay1.getValue().y;
        return h.decay1.getCentre().translated(
            0.0f, (1.0f - level) * float(h.delay.getHeight()) - level * float(h.attack.getHeight()));
    }

    Point decayEnd() const {
        const Point centre = h.decay.getCentre();
        const float row = hasDelay(type) ? centre.y : float(h.decay.getY() + h.decay.getHeight() / 2);
        return {centre.x, row - h.decayHandleOffset(type)};
    }

    float fadeLevel() const {
        const float fade = h.fade.getValue(), sustain = h.sustain.getValue();
        const float room = fade < 0.5f ? sustain : 1.0f - sustain;
        return h.fade.getCentre().y -
               ((2.0f * fade - 1.0f) * room + sustain - 1.0f) * float(h.release.getHeight());
    }

    void addPitch() {
        const Point start = h.pitchLevel1.getCentre(), delay = h.pitchDelay.getCentre(),
                    attack = h.pitchAttack.getCentre(), decay = h.pitchDecay.getCentre(),
                    release = h.pitchRelease.getCentre();
        const Point sustainEnd =
            decay.translated(float(h.pitchDecay.getDragArea().getWidth() - h.pitchRelease.getWidth()), 0.0f);
        line.startNewSubPath(start);
        for (const Point corner : {delay, attack, decay, sustainEnd, release}) line.lineTo(corner);

        highlightIfTouched(start.x, start.x + float(h.pitchDelay.getX()), h.pitchLevel1);
        highlightIfTouched(start.x, attack.x, h.pitchDelay);
        highlightIfTouched(delay.x, decay.x, h.pitchAttack);
        highlightIfTouched(attack.x, sustainEnd.x, h.pitchDecay);
        highlightIfTouched(sustainEnd.x, release.x, h.pitchRelease);
    }

    // Runs the ducking gain through its phases, at two pixels a step.
    void addPumper() {
        enum Phase { Attack, Hold, Release, Done };
        const int stepCount = int(right) / 2;
        const float steps = float(stepCount) / 1.4f, unity = float(h.attack.getHeight() / 2);
        const float depth = h.attack.getValue().y, hold = h.hold.getValue(), release = h.release.getValue();
        const float dip = (1.0f - depth) * (1.0f - depth);
        const float releasePower = std::pow(100.0f, h.releaseShape.getValue());
        const float rates[] = {1.0f / (h.attack.getValue().x + 0.01f) / (0.2f * steps),
                               1.0f / (hold * hold + 0.001f) / (0.5f * steps),
                               1.0f / (release * release + 0.01f) / steps, 0.0f};
        const auto fallen = [&](float share) {
            return std::pow(0.9f, pumperDecayExponent * share) * (1.0f - dip) + dip;
        };

        line.startNewSubPath(left, unity);
        Phase phase = Attack;
        float progress = 0.0f;
        for (int step = 0; step < stepCount; ++step) {
            const float gain = phase == Attack ? fallen(progress)
                               : phase == Hold ? depth * 0.01f + dip
                               : phase == Release
                                   ? fallen(std::pow(std::max(0.0f, 1.0f - progress), releasePower))
                                   : 1.0f;
            line.lineTo(left + float(2 * step), bottom - gain * (bottom - unity));
            if (progress < 1.0f) {
                progress += rates[phase];
            } else {
                phase = Phase(phase + 1);
                progress = 0.0f;
            }
        }
    }

    const EnvelopeHandles& h;
    const std::optional<float> forcedShape;
    // The plot leaves half a handle free at its edges.
    const float left = float(h.attack.getWidth() / 2), right = float(width) - left;
    const float bottom = float(height - h.sustain.getHeight() / 2);
    EnvelopeCurve curve;
    juce::Path& line = curve.line;
};

}  // namespace

EnvelopeCurve EnvelopeCurve::build(const EnvelopeHandles& handles, const EnvelopeFrame& frame,
                                   std::optional<float> forcedShape) {
    return EnvelopeCurveBuilder(handles, frame, forcedShape).build();
}

float EnvelopeCurve::heightAt(float x) const {
    for (juce::PathFlatteningIterator piece(line, {}, 0.6f); piece.next();)
        if (piece.x2 > x) return (piece.y1 + piece.y2) * 0.5f;
    return 0.0f;
}

}  // namespace Zel
