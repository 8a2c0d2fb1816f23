#include "engine/midiparts/SequencerSettings.h"

#include <array>
#include <deque>
#include <string>

#include "engine/midi/Scales.h"
#include "engine/parameters/NoteValues.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeString gridType{
    "1/64|1/32T|1/32|1/16T|1/16|1/8T|3/16|1/8|1/4T|3/8|1/4|3/8|1/2|3/4|4/4|Note-On"};
const kxParameterTypeString syncType{"Off|Off(Retr)|1/16|1/8|1/4|Bar"};
const kxParameterTypeString velocityModeType{"Const|Seq|Note|Seq*Note"};
const kxParameterTypeString restartKeyType{"Off|C-2|C-1|C0|C1|C2|C3|C4|C5|C6|C7|C8"};
const kxParameterTypeString scaleType{
    "Major|Minor|Harm Min|Melo Min|Dorian|Phrygian|Lydian|Mixo|Locrian|Penta|Maj Triad|Min Triad"};
const kxParameterTypeString rootType{"A|A#|B|C|C#|D|D#|E|F|F#|G|G#"};
const kxParameterTypeString polyType{"Mono|Poly(Seq)|Poly(Play)"};
const kxParameterTypeInt stepCountType{1, 16};
const kxParameterTypeInt noteType{-24, 24, "%+d", nullptr, 12};
const kxParameterTypeString extraNoteType{
    "--|-24|-23|-22|-21|-20|-19|-18|-17|-16|-15|-14|-13|-12|-11|-10|-9|-8|-7|-6|-5|-4|-3|-2|-1|0|1|2|3|4|5|6|"
    "7|8|9|10|11|12|13|14|15|16|17|18|19|20|21|22|23|24"};
const kxParameterTypeString noteModeType{"Norm|Rand A|Rand B"};
const kxParameterTypeExp smoothingType{0.05f, 1000.0f, "Hz"};

// The notes that the grid's choices mean. "3/16" and the first "3/8" last half as long as they say.
constexpr std::string_view gridNotes =
    "1/64|1/32T|1/32|1/16T|1/16|1/8T|1/16D|1/8|1/4T|1/8D|1/4|1/4D|1/2|3/4|4/4|1/4";
constexpr auto stepLengths = beatsOfNotes<countOfNotes(gridNotes), float>(gridNotes);
constexpr float syncLengths[] = {0.0f, 0.0f, 0.25f, 0.5f, 1.0f, 2.0f};  // beats: this "Bar" has two

// As scaleType names them.
constexpr Scales::Corrections scaleCorrections[] = {
    Scales::major,   Scales::minor,      Scales::harmonicMinor, Scales::melodicMinor,
    Scales::dorian,  Scales::phrygian,   Scales::lydian,        Scales::mixolydian,
    Scales::locrian, Scales::pentatonic, Scales::majorTriad,    Scales::minorTriad};

using S = SequencerSettings;

constexpr kxParameterInfo singleParameters[] = {
    {S::On, "SeqOn", 0, 0.0f, "On", &SharedTypes::onOff},
    {S::NotesOn, "SeqNotesOn", 0, 1.0f, "Notes On", &SharedTypes::onOff},
    {S::Ctrl1On, "SeqCtrl1On", 0, 1.0f, "Ctrl1 On", &SharedTypes::onOff},
    {S::Ctrl2On, "SeqCtrl2On", 0, 1.0f, "Ctrl2 On", &SharedTypes::onOff},
    {S::Grid, "SeqGrid", 0, 0.27f, "Grid", &gridType},
    {S::Gate, "SeqGate", 0, 0.5f, "Gate", &SharedTypes::percent},
    {S::Swing, "SeqSwing", 0, 0.0f, "Swing", &SharedTypes::percent},
    {S::Sync, "SeqSyncMode", 0, 0.0f, "Sync Mode", &syncType},
    {S::Velo, "SeqVeloMode", 0, 0.0f, "Velo Mode", &velocityModeType},
    {S::Loop, "SeqLoop", 0, 1.0f, "Loop", &SharedTypes::onOff},
    {S::RestartKey, "SeqRestartKey", 0, 0.273f, "Restart Key", &restartKeyType},
    {S::ScaleCorr, "SeqScaleCorr", 0, 0.0f, "Scale Corr", &SharedTypes::onOff},
    {S::Scale, "SeqScale", 0, 0.0f, "Scale", &scaleType},
    {S::Root, "SeqRoot", 0, 0.0f, "Root", &rootType},
    {S::Ctrl1Smooth, "SeqCtrl1Smooth", 0, 0.0f, "Ctrl1 Smooth", &SharedTypes::percent},
    {S::Ctrl2Smooth, "SeqCtrl2Smooth", 0, 0.0f, "Ctrl1 Smooth", &SharedTypes::percent},
    {S::Poly, "SeqPoly", 0, 0.0f, "Polyphonic", &polyType},
    {S::NumSteps, "SeqNumSteps", 0, 1.0f, "Num Steps", &stepCountType},
    {S::Preset, "SeqPreset", 0, 0.0f, "Preset", &SharedTypes::pattern},
    {S::Factory, "SeqFactory", 0, 0.0f, "Save2Factory", &SharedTypes::onOff},
};

// Parameters of which there are several: their number stands inside the key and the name.
struct NumberedParameter {
    int32_t first;
    int32_t count;
    const char* key;
    const char* keyEnd;
    const char* name;
    const char* nameEnd;
    const kxParameterType* type;
    float defaultValue;
};
constexpr NumberedParameter numberedParameters[] = {
    {S::GlobalReserved, 7, "GlobalRes", "", nullptr, "-", &SharedTypes::noChoice, 0.0f},
    {S::StepOn, 16, "SeqOn", "", "On ", "", &SharedTypes::onOff, 1.0f},
    {S::NoteA, 16, "SeqNote", "a", "Note ", "-1", &noteType, 0.5f},
    {S::NoteB, 16, "SeqNote", "b", "Note ", "-2", &extraNoteType, 0.0f},
    {S::NoteC, 16, "SeqNote", "c", "Note ", "-3", &extraNoteType, 0.0f},
    {S::NoteD, 16, "SeqNote", "d", "Note ", "-4", &extraNoteType, 0.0f},
    {S::StepVelo, 16, "SeqVelo", "", "Velo", "", &SharedTypes::percent, 0.5f},
    {S::StepJoin, 16, "SeqJoin", "", "Join", "", &SharedTypes::onOff, 0.0f},
    {S::Ctrl1, 16, "SeqCtrl1", "", "Ctrl1 ", "", &SharedTypes::percent, 0.5f},
    {S::Ctrl2, 16, "SeqCtrl2", "", "Ctrl2 ", "", &SharedTypes::percent, 0.5f},
    {S::NoteMode, 16, "SeqNoteMode", "", "Note Mode ", "", &noteModeType, 0.0f},
    {S::NoteGate, 16, "SeqNoteGate", "", "Note Gate ", "", &SharedTypes::biPercent, 0.5f},
    {S::Reserved, 16, "Rsrvd", "", nullptr, "-", &SharedTypes::noChoice, 0.5f},
    {S::MoreReserved, 10, "GRsrvd", "", nullptr, "-", &SharedTypes::noChoice, 0.0f},
};

struct Table {
    std::array<kxParameterInfo, S::parameterCount> rows;
    std::deque<std::string> texts;

    Table() {
        for (const kxParameterInfo& info : singleParameters) rows[size_t(info.index)] = info;
        for (const NumberedParameter& many : numberedParameters) {
            for (int32_t i = 0; i < many.count; ++i) {
                const std::string number = std::to_string(i + 1);
                // The names of the first step's notes end with a blank.
                const bool widened = i == 0 && many.first >= S::NoteA && many.first <= S::NoteD;
                texts.push_back(many.key + number + many.keyEnd);
                const char* key = texts.back().c_str();
                texts.push_back(many.name ? many.name + number + many.nameEnd + (widened ? " " : "")
                                          : many.nameEnd);
                const int32_t index = many.first + i;
                rows[size_t(index)] = {index, key, 0, many.defaultValue, texts.back().c_str(), many.type};
            }
        }
        for (int32_t i = 4; i < 10; ++i) rows[size_t(S::MoreReserved + i)].defaultValue = i < 7 ? 0.5f : 1.0f;
    }
};
const Table table;

}  // namespace

const kxParameterInfo* SequencerSettings::getTable() {
    return table.rows.data();
}

void SequencerSettings::set(int32_t parameter, float x) {
    const int32_t choice = table.rows[size_t(parameter)].type->toStep(x);
    const bool isOn = x > 0.5f;
    if (parameter >= StepOn && parameter < Preset) {
        const int32_t place = parameter - StepOn;
        setStep(steps[place % 16], StepOn + place / 16 * 16, x, choice);
        return;
    }
    switch (parameter) {
        case On:
            on = isOn;
            break;
        case NotesOn:
            notesOn = isOn;
            break;
        case Ctrl1On:
        case Ctrl2On:
            controlOn[parameter - Ctrl1On] = isOn;
            break;
        case Grid:
            stepLength = stepLengths[size_t(choice)];
            stepsByKey = choice == int32_t(std::size(stepLengths)) - 1;
            break;
        case Gate:
            gate = 0.01f + 0.99f * x;
            break;
        case Swing:
            swing = x;
            break;
        case Sync:
            syncMode = choice;
            syncLength = syncLengths[choice];
            break;
        case Velo:
            velocityMode = choice;
            break;
        case Loop:
            loop = isOn;
            break;
        case RestartKey:
            restartKey = 12 * choice - 12;
            break;
        case ScaleCorr:
            correctsScale = isOn;
            break;
        case Scale:
            scale = choice;
            break;
        case Root:
            root = choice;
            break;
        case Ctrl1Smooth:
        case Ctrl2Smooth:
            smoothing[parameter - Ctrl1Smooth] = smoothingType.toPlain(1.0f - x);
            break;
        case Poly:
            polyMode = choice;
            break;
        case NumSteps:
            stepCount = choice;
            break;
        default:
            break;
    }
}

void SequencerSettings::setStep(SequencerStep& step, int32_t row, float x, int32_t choice) {
    switch (row) {
        case StepOn:
            step.on = x > 0.5f;
            break;
        case NoteA:
            step.notes[0] = choice;
            break;
        case NoteB:
        case NoteC:
        case NoteD:
            step.notes[(row - NoteA) / 16] = choice + SequencerStep::noNote;
            break;
        case StepVelo:
            step.velocity = int32_t(x * 127.9f);
            break;
        case StepJoin:
            step.join = x > 0.5f;
            break;
        case Ctrl1:
            step.controls[0] = x;
            break;
        case Ctrl2:
            step.controls[1] = x;
            break;
        case NoteMode:
            step.noteMode = choice;
            break;
        case NoteGate:
            step.gate = 2.0f * x - 1.0f;
            break;
        default:
            break;
    }
}

int32_t SequencerSettings::scaleCorrect(int32_t note) const {
    if (!correctsScale) return note;
    const int32_t degree = ((note - root + 15) % 12 + 12) % 12;
    note += scaleCorrections[scale][degree];
    return note > 127 ? note - 12 : note < 0 ? note + 12 : note;
}

}  // namespace Zel::H3M
