#pragma once

#include <atomic>
#include <memory>
#include <string>

#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Seam.h"
#include "engine/effects/tools/ScrollingOverview.h"
#include "engine/util/LatestValue.h"

namespace Zel::H3M {

// Records all that passes, so that what was just played can be heard again in a loop of
// whole bars, or saved as a WAV file.
class AudioRecorder final : public H3Effect {
public:
    // What its editor sends and reads.
    enum EditorProperty : uint32_t {
        DisplayChanges = 5,  // get: int32, changes whenever there is something new to draw
        Overview = 6,        // get: ScrollingOverview::Column[width]
        Progress = 7,        // get: float, 0 to 1 while the loop plays, else -1
        Save = 8,            // set: path of the WAV file
        OverviewWidth = 9,   // set: int32, columns for each bar
    };

    AudioRecorder(kxDSP_Parent* owner, H3ProcessContext* context);

    bool setProperty(uint32_t code, const void* data, int32_t size) override;  // message thread
    const void* getProperty(uint32_t code, int32_t* size) override;            // message thread
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    bool alwaysRenders() const override { return true; }

    enum Parameter : int32_t { Bars, Mode, CompensateVolume, OverviewScrollMode, parameterCount };
    enum ModeStep : int32_t { Record, Pause, Play };
    static const kxParameterInfo parameters[parameterCount];

    struct Frame {
        float left, right;
    };
    // What the message thread has to know.
    struct Status {
        double samplesPerBar = 0.0;
        float tempo = 0.0f;
        int64_t lastFrame = 0;   // recorded so far
        int64_t endOfBars = 0;   // frame after the last whole bar
        float restOfBar = 0.0f;  // share of the bar that has yet to be drawn
        float progress = -1.0f;
        bool isPaused = false;
    };

    int32_t getMode() const;
    int32_t getZoom() const;  // 0, 1 or 2 for a loop of 1, 2 or 4 bars
    int64_t getLoopLength(double samplesPerBar) const;

    void clear();
    int32_t countFramesToRecord(int32_t frames);
    void record(const float* left, const float* right, int32_t frames);
    void play(float* left, float* right, int32_t frames);
    Frame getFrame(int64_t frame) const;
    bool saveWav(const std::string& path);

    std::unique_ptr<std::atomic<Frame>[]> ring;
    int64_t ringLength = 0;  // frames

    // Audio.
    int64_t recorded = 0;  // frames since the recording began
    int64_t played = 0;    // frame that the loop plays next
    bool isPaused = false;
    bool isPlaying = false;
    float lowest = 0.0f, highest = 0.0f;  // of the column that is being made
    float columnPart = 0.0f;              // how much of it is there
    Status status;

    LatestValue<Status> sharedStatus;
    ScrollingOverview overview;
    std::atomic<int32_t> displayChanges = 0;
    std::atomic<int32_t> width = 160;  // columns for each bar; the message thread writes
    int32_t drawnWidth = 160;          // as the overview was made; audio

    // The last results of getProperty.
    ScrollingOverview::Column columns[ScrollingOverview::maxWidth];
    int32_t changesResult = 0;
    float progressResult = 0.0f;
    Seam seam;  // between the loop and the input
};

}  // namespace Zel::H3M
