#pragma once

#include <cstdint>

namespace Zel::H3M {

// Where an instrument's next glide starts: the present pitch of its latest note.
struct GlideSource {
    int32_t key = -1;    // of that note
    float hz = 0.0f;     // 0 until a note has sounded
    float pitch = 0.0f;  // as a fractional key
};

// The glide of one voice. Its frequency ratio, for oscillators, and its offset in semitones, for key
// tracking, each move in a straight line.
class Portamento {
public:
    void start(const GlideSource& source, int32_t key, float hz, int32_t steps) {
        if (source.hz == 0.0f) return stop();
        ratio = source.hz / hz;
        semitones = source.pitch - float(key);
        ratioStep = steps > 0 ? (1.0f - ratio) / float(steps) : 0.0f;
        semitoneStep = steps > 0 ? -semitones / float(steps) : 0.0f;
        stepsLeft = steps > 0 ? steps : 0;
    }
    void stop() { *this = {}; }

    void step() {
        if (stepsLeft < 0) return;
        ratio = 1.0f - ratioStep * float(stepsLeft);
        semitones = -semitoneStep * float(stepsLeft);
        --stepsLeft;
    }
    // After rendering. Only the voice of the latest note changes the source.
    void updateSource(GlideSource& source, int32_t key, float hz) const {
        if (key == source.key) source = {key, hz * ratio, float(key) + semitones};
    }

    float getRatio() const { return ratio; }
    float getSemitones() const { return semitones; }

private:
    float ratio = 1.0f;
    float semitones = 0.0f;
    float ratioStep = 0.0f;
    float semitoneStep = 0.0f;
    int32_t stepsLeft = -1;
};

}  // namespace Zel::H3M
