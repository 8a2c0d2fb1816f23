#include "engine/blocks/modulators/SongTime.h"

#include "engine/parameters/NoteValues.h"

namespace Zel::H3M {

namespace {
constexpr float cyclesPerBeat(double beats) {
    return float(1.0 / beats);
}

constexpr std::string_view lfoNotes = "8/4|6/4|5/4|4/4|3/4|1T|2|4D|2T|4|8D|4T|8|16D|8T|16";
const NumberListType lfoChoices{lfoNotes, beatsOfNote};
constexpr auto lfoCycles = valuesOfNotes<countOfNotes(lfoNotes)>(lfoNotes, cyclesPerBeat);

constexpr std::string_view synthNotes = "8/4|7/4|6/4|5/4|4/4|3/4|1T|2|4D|2T|4|8D|4T|8|16D|8T|16|32";
const NumberListType synthChoices{synthNotes, beatsOfNote};
constexpr auto synthCycles = valuesOfNotes<countOfNotes(synthNotes)>(synthNotes, cyclesPerBeat);

constexpr std::string_view pulseNotes = "Bar|1/2|1/2T|1/4|1/4T|1/8|1/8T|1/16|1/16T|1/32|1/32T";
const NumberListType pulseChoices{pulseNotes, beatsOfNote};
constexpr auto pulseCycles = valuesOfNotes<countOfNotes(pulseNotes)>(pulseNotes, cyclesPerBeat);

// Here "1" is one beat.
double beatsOfEcho(std::string_view name) {
    return name == "1" ? 1.0 : beatsOfNote(name);
}
const NumberListType echoChoices{"32|16T|32D|16|8T|16D|8|4T|8D|1|2T|4D|2/4|5/8|3/4|7/8|4/4|5/4|6/4|8/4",
                                 beatsOfEcho};
constexpr float echoBeats[] = {0.125f,      1.0f / 6.0f, 0.1875f, 0.25f,       1.0f / 3.0f, 0.375f, 0.5f,
                               2.0f / 3.0f, 0.75f,       1.0f,    4.0f / 3.0f, 1.5f,        2.0f,   2.5f,
                               3.0f,        3.5f,        4.0f,    5.0f,        6.0f,        8.0f};
}  // namespace

const SongDivisions lfoDivisions{lfoChoices, lfoCycles};
const SongDivisions synthDivisions{synthChoices, synthCycles};
const SongDivisions pulseDivisions{pulseChoices, pulseCycles};
const SongLengths echoLengths{echoChoices, echoBeats};

}  // namespace Zel::H3M
