#pragma once

#include <cstdint>

#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/maths/Float4.h"
#include "engine/blocks/shapers/SoftKneeClipper.h"

namespace Zel::H3M {

// One stage of a modelled distortion: shapes both channels with a curve that the depth drives. Its owner
// writes the settings between blocks.
class DistortionTubeStage {
public:
    enum Mode : int32_t { BiTube, Sine, Vinyl, Integrate, Differentiate, UniTube, Wrapped, Diodes };

    bool isOn = false;
    Mode mode = BiTube;
    float drive = 0.0f;
    float volume = 1.0f;
    float compensation = 1.0f;   // exponent: the larger, the less it compensates the drive's gain
    float threshold = 1.0f;      // gain from which on it compensates less
    float wantedBias = 0.0f;     // -1 to 1
    bool isRightDriven = false;  // Sine and Wrapped: the right side a little more than the left one
    float leak = 1.0f;           // Integrate and Differentiate
    float dcCoefficient = 0.0f;  // Differentiate
    float levels[2] = {};        // Diodes: how loud each side is

    void setSoftness(float newSoftness);
    void setLowPass(float hz, float q, float sampleRate, bool isNeeded, bool reset);
    void updateStageGains(float depth);  // 0 to 1
    void snapGains() { gains = targetGains; }
    // Once per sample. A gain that falls goes ahead of the one that rises: the sound would be far louder on
    // the way.
    void moveGains(float coefficient) {
        const Float4 speeds = targetGains < gains ? broadcast(8.0f * coefficient) : broadcast(coefficient);
        gains += (targetGains - gains) * speeds;
    }
    void moveBias(float coefficient);
    void settleDc(float blend);  // so that a bias doesn't thump when the sound resumes
    float getBias() const { return bias; }
    void clear();  // the state; settings, gains and bias stay

    // Audio, in place. blend, 0 to 1, brings in the drive and the curves.
    // Oversampling interpolates a point in between.
    void shape(float (&samples)[2], float blend, bool oversample);
    void removeDc(float (&samples)[2], float coefficient) {
        for (int i = 0; i < 2; ++i) {
            sides[i].dc += (samples[i] - sides[i].dc) * coefficient;
            samples[i] -= sides[i].dc;
        }
    }
    void filter(float (&samples)[2]) {
        if (hasLowPass) lowPass.processStereo(samples[0], samples[1], samples[0], samples[1]);
    }

private:
    struct Side {
        float previous = 0.0f;
        float sum = 0.0f, smoothSum = 0.0f;  // of the integrating curves
        float last = 0.0f, low = 0.0f;
        float dc = 0.0f;
    };

    void updateKnee();
    template <class Curve>
    void shapeSides(float (&samples)[2], bool oversample, Curve curve);
    float integrate(Side& side, float x, float amount) const;
    float differentiate(Side& side, float x, float amount) const;

    float softness = 0.0f;
    SoftKneeClipper clipper;
    float bias = 0.0f;
    enum Gain : int32_t { Drive, RightDrive, Output };
    Float4 gains = broadcast(1.0f), targetGains = broadcast(1.0f);  // by Gain
    bool hasLowPass = false;
    Biquad lowPass;
    Side sides[2];
};

}  // namespace Zel::H3M
