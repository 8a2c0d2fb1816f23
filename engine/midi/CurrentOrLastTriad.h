#pragma once

#include <array>
#include <cstdint>

#include "engine/midi/HeldNotes.h"

namespace Zel::H3M {

enum class ChordType : int32_t {
    None,
    SingleNote,
    Fifth,
    MajorThird,
    MinorThird,
    Major,
    Minor,
    Sus4,
    Minor7,
    Dominant7,
    Major7,
};

// Names the chord that is being played, and keeps the name while the keys are up.
// Roots and pitch classes count from A.
class CurrentOrLastTriad final : public HeldNotes {
public:
    void noteOn(int32_t key) override;
    void noteOff(int32_t key) override;
    void allNotesOff() override;

    const char* getChordName() const;  // such as "Gb-min", at most 15 characters

private:
    using PitchClasses = uint32_t;  // one bit for each
    struct Chord {
        ChordType type = ChordType::None;
        int32_t root = 0;
        bool operator==(const Chord&) const = default;
    };

    static PitchClasses keepConsonantThree(PitchClasses present, const std::array<float, 12>& weights);
    static Chord recognise(PitchClasses present);
    void analyse();
    bool isNewChord(Chord found, PitchClasses present) const;
    int32_t chordNameIndex() const;
    bool thirdIsMinor() const;

    Chord chord;
    int32_t nameIndex = 0;               // root * 3 + 0 major, 1 minor, 2 suspended
    PitchClasses chordNotes = 0;         // that were down when the chord was last recognised
    std::array<float, 12> recency = {};  // of each pitch class: 1 while it is down, then falling
};

}  // namespace Zel::H3M
