#pragma once

#include <memory>

#include "engine/blocks/filters/Biquad.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// A record that a DJ stops or spins back: the sound gets slower until it stands still, and is silent then.
// Switched off, the song is back at once.
class DJPlatter final : public H3Effect {
public:
    DJPlatter(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override { return index == StartSpeed; }
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    bool alwaysRenders() const override { return true; }

    enum Parameter : int32_t {
        On,
        Mode,
        Beats,
        Spinup,
        publicCount,
        Curve = publicCount,
        StartSpeed,
        HP,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];
    static const kxParameterInfo noStartSpeed;

    // Keeps samples up to 10 in 16 bits each: a backspin needs a lot of them.
    class Recording {
    public:
        void prepare(int32_t newLength);
        void write(int32_t index, float sample);
        float read(double position) const;
        int32_t getLength() const { return length; }

    private:
        std::unique_ptr<int16_t[]> samples;
        int32_t length = 0;
    };

    bool isBackspin() const;
    void start();
    void turn();  // moves the platter on by a sample

    Recording recordings[2];
    int32_t newest = 0;
    double position = 0.0;  // of the needle, in samples

    bool isOn = false;
    bool isStarting = false;
    float presence = 0.0f;  // of the platter, against the song: 0 to 1
    float presenceStep = 0.0f;

    float speed = 1.0f, wantedSpeed = 1.0f;  // 1 is normal, below 0 is backwards
    float smoothing = 0.0f;                  // of speed and level, per sample
    bool isSpinningUp = false;               // backwards
    float startSpeed = 1.0f;                 // from which it slows down
    float spinSpeed = 1.0f, spinStep = 0.0f;
    double progress = 0.0, progressStep = 0.0;  // of the stop, 0 to 1
    float exponent = 1.0f;
    float level = 1.0f;
    Biquad highpass;
};

}  // namespace Zel::H3M
