#include "engine/blocks/oscillators/AnalogOscillator.h"

#include <utility>

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

namespace {

struct WaveShape {
    WaveKernel whole, morphed;  // with the first parameter at 1, and below it
    WaveKernel overtone;
    float pulseRatio = 2.0f;
    float gain = 1.0f;
};
constexpr WaveShape waveShapes[] = {
    {waveSaw, waveSawMorph, waveSaw},
    {waveSquare, waveSquareMorph, waveSquare},
    {wavePulse, wavePulse, wavePulse},
    {waveSawPlusPulse, waveSawPlusPulse, waveSawPlusPulse},
    {waveSawTimesPulse, waveSawTimesPulse, waveSawTimesPulse, 2.0f, 2.0f},
    {waveSawTimesPulse, waveSawTimesPulse, waveSawTimesPulse, 3.0f, 2.0f},
    {waveSawTimesPulse, waveSawTimesPulse, waveSawTimesPulse, 4.0f, 2.0f},
    {waveTriangle, waveTriangleMorph, waveTriangle},
    {waveSine, waveSineMorph, waveSine},
};
constexpr float modelGain = 2.0f;
constexpr float ModelSettings::* modelParameters[] = {&ModelSettings::p1, &ModelSettings::p2,
                                                      &ModelSettings::p3, &ModelSettings::p4,
                                                      &ModelSettings::p5, &ModelSettings::p6};

constexpr float cubed(float x) {
    return x * x * x;
}

// Below this steepness a curve is practically linear.
constexpr float straight = 1.01f;

// Fades the overtone out at both ends of the cycle.
float overtoneWindow(float phase) {
    const auto quarterOn = size_t(int32_t(1024.0f * phase) + 256) & 1023;
    return 0.5f - 0.5f * sineTable[quarterOn];
}

// Most models run at the plain rate; two of them gain from half of what the others take.
int32_t oversamplingFor(int32_t shape, int32_t wanted) {
    if (shape < AnalogOscillator::FirstModel) return wanted;
    const int32_t model = shape - AnalogOscillator::FirstModel;
    const bool gains = model == OscillatorModelBank::ThreeOperatorFm || model == OscillatorModelBank::Formant;
    return gains ? std::max(wanted / 2, 1) : 1;
}

bool hasStereoModel(int32_t shape) {
    switch (shape - AnalogOscillator::FirstModel) {
        case OscillatorModelBank::PolySaw:
        case OscillatorModelBank::PolySquare:
        case OscillatorModelBank::Additive:
        case OscillatorModelBank::TunedNoise:
            return true;
        default:
            return false;
    }
}

}  // namespace

void AnalogOscillator::prepareNote(const Note& note) {
    shape = std::clamp<int32_t>(note.shape, 0, shapeCount - 1);
    fmMode = note.fmMode;
    noiseOn = note.noiseOn;
    sineOn = note.sineOn;
    sampleRate = note.sampleRate;
    const int32_t oversampling = oversamplingFor(shape, note.oversampling);
    stepWidth = 4 / oversampling;
    const float oversampledRate = float(oversampling) * sampleRate;
    oversampledPeriod = 1.0f / oversampledRate;
    smoothing = onePoleCoefficient(10.0f / sampleRate);
    decimator.prepare(sampleRate, oversampling);
    ringDecimator.prepare(sampleRate, oversampling);

    if (playsModel()) {
        models.select(oversampledRate, shape - FirstModel, note.startPhase);
        modelChanged = true;
    }
    mainState.clear();
    harmonicState.clear();
    phase = playsModel() ? 0.0f : note.startPhase;
    lastShapedPhase = sinePhase = note.startPhase;
    wrapped = true;
    aboveThreshold = false;
    noteStart = true;
    subSteps = Float4{};
    for (DcBlocker* blocker : {&subStepDc, &mainDc, &ringDc, &noiseDc}) {
        blocker->setFrequency(20.0f / (blocker == &subStepDc ? oversampledRate : sampleRate));
        blocker->clear();
    }
    ringLowpass = 0.0f;
    sub.start(note.subShape, sampleRate);
    noise.start(note.noiseColour, sampleRate);
}

void AnalogOscillator::setTarget(int index, float value) {
    BlockSmoother& parameter = parameters[index];
    parameter.set(value);
    if (noteStart) parameter.snap();
    if (parameter.get() != value) settled = false;
}

void AnalogOscillator::setParameter(int index, float value) {
    if (playsModel()) {
        float& modelValue = modelSettings.*modelParameters[index];
        if (modelValue != value) modelChanged = true;
        modelValue = value;
    } else if (index == Saturation) {
        setTarget(index, 1.0f - (1.0f - value) * (1.0f - value));
        setTarget(Knee, 1.0f);
    } else {
        setTarget(index, value);
    }
}

void AnalogOscillator::setFm(float amount, float offset) {
    fmOffset = offset;
    setTarget(FmAmount, amount);
}

void AnalogOscillator::setSoftSync(float amount) {
    softSyncThreshold = (1.0f - cubed(1.0f - amount)) * 0.995f;
}

void AnalogOscillator::setRingModLowpass(float frequency) {
    ringLowpassCoefficient = onePoleCoefficient(frequency / sampleRate);
}

void AnalogOscillator::setSubLowpass(float frequency) {
    sub.setLowpass(frequency);
}

// Smooths a parameter by one sample and returns whether it moved.
bool AnalogOscillator::smoothParam(int index) {
    BlockSmoother& parameter = parameters[index];
    if (parameter.get() == parameter.getTarget()) return false;
    parameter.approach(smoothing);
    if (std::abs(parameter.getTarget() - parameter.get()) < 0.0001f) parameter.snap();
    return true;
}

void AnalogOscillator::chooseWaveKernels() {
    if (playsModel()) return;
    const float parameter = parameters[Morph].get();
    const WaveShape& wave = waveShapes[shape];
    const float sineSteepness = 1.0f + 399.0f * cubed(1.0f - parameter);
    const bool whole = shape == Sine ? sineSteepness <= straight : parameter == 1.0f;
    mainKernel = whole ? wave.whole : wave.morphed;
    harmonicKernel = wave.overtone;
    mainState.pulseRatio = harmonicState.pulseRatio = wave.pulseRatio;
    waveSettings.morph = cubed(1.0f - parameter) * 100.0f + 1.0f;
    waveSettings.pulseWidth = parameter;
    waveSettings.squareWidth = parameter / 2.0f;
    waveSettings.sine.setSteepness(sineSteepness);
}

void AnalogOscillator::updateShapeParams() {
    if (settled && !noteStart) return;
    // Of two parameters with one effect, the second waits until the first has arrived.
    if (smoothParam(Saturation) || smoothParam(Knee) || noteStart) {
        const float undriven = 1.0f - parameters[Saturation].get();
        const float drive = 1.0f - undriven * undriven;
        const float knee = parameters[Knee].get();
        saturate = drive < 0.01f ? stageNone : knee < 0.01f ? clipTop : softKneeTop;
        saturation.set(drive, knee);
    }
    if (smoothParam(Lean) || noteStart) {
        const float lean = 2.0f * std::abs(parameters[Lean].get() - 0.5f);
        const float steepness = 100.0f * lean * lean * lean * lean + 1.0f;
        skew.setSteepness(steepness);
        phaseShaper = steepness <= straight           ? phaseIdentity
                      : parameters[Lean].get() < 0.5f ? phaseSkewEarly
                                                      : phaseSkewLate;
    }
    if (smoothParam(Morph) || noteStart) chooseWaveKernels();
    if (smoothParam(FmAmount) || noteStart) {
        const float amount = parameters[FmAmount].get();
        exponentialDepth = 8.0f * amount * amount;
        linearDepth = 15.0f * amount * amount;
    }
    if (smoothParam(OvertonePitch) || smoothParam(OvertoneLevel) || noteStart) {
        const float pitch = parameters[OvertonePitch].get();
        harmonicRatio = 31.0f * pitch * pitch + 1.0f;
        harmonicLevel = 2.0f * parameters[OvertoneLevel].get() * std::min(5.0f * pitch, 1.0f);
    }
    if (smoothParam(Quantisation) || noteStart) {
        const float smooth = 1.0f - parameters[Quantisation].get();
        quantiserFactor = smooth < 1.0f ? 24.0f * smooth * smooth + 1.0f : 0.0f;
        quantiserDivisor = std::round(quantiserFactor);
    }
    isPlainSaw = shape == Saw && stepWidth == 1 && fmMode == FmMode::Off && mainKernel == waveSaw &&
                 phaseShaper == phaseIdentity && saturate == stageNone && harmonicLevel == 0.0f &&
                 quantiserFactor == 0.0f;
    settled = true;
    for (const BlockSmoother& parameter : parameters)
        settled = settled && parameter.get() == parameter.getTarget();
}

float AnalogOscillator::modulated(float frequency, float modulator) const {
    const float modulation = modulator + fmOffset;
    const float factor = fmMode == FmMode::Linear
                             ? 1.0f + modulation * linearDepth
                             : std::exp2(std::clamp(modulation * exponentialDepth, -10.0f, 10.0f));
    return std::clamp(frequency * factor, 1.0f, 20000.0f);
}

// One sub-step of the wave as it is, before its phase moves on.
float AnalogOscillator::shapeWave(float increment) {
    float shaped = phaseShaper(phase, skew);
    if (!wrapped) shaped = std::max(shaped, lastShapedPhase);  // never back, which would begin a new cycle
    lastShapedPhase = shaped;
    float wave = saturate(mainKernel(mainState, shaped, increment, waveSettings), saturation);
    if (harmonicLevel > 0.0f) {
        const float harmonicPhase = harmonicRatio * phase;
        const float overtone = harmonicKernel(harmonicState, harmonicPhase - float(int32_t(harmonicPhase)),
                                              harmonicRatio * increment, waveSettings);
        wave += overtone * overtoneWindow(phase) * harmonicLevel;
    }
    return quantiserFactor > 0.0f ? quantise(wave, quantiserFactor, quantiserDivisor) : wave;
}

float AnalogOscillator::nextWave(int32_t quarter, float frequency, const AnalogOscillator* synchroniser) {
    const float increment = frequency * oversampledPeriod;
    const float wave = shapeWave(increment);
    phase += increment;
    wrapped = phase >= 1.0f;
    if (wrapped) {
        phase = wrapPhase(phase);
        syncQuarter = quarter;
        syncPhase = phase;
    }
    if (synchroniser != nullptr && synchroniser->syncQuarter >= quarter &&
        synchroniser->syncQuarter < quarter + stepWidth && phase >= softSyncThreshold) {
        phase = synchroniser->syncPhase;
        wrapped = true;
    }
    return wave;
}

// Renders all sub-steps of a saw without effects, which between two jumps needs none of the decisions of
// other waves. Where there may be a jump it renders nothing and returns false.
bool AnalogOscillator::renderPlainSaw(float increment, float threshold, float& trigger) {
    float phases[5] = {phase};  // of each sub-step, and after the last
    for (int32_t i = 0; i < 4; ++i) phases[i + 1] = phases[i] + increment;
    if (wrapped || phase < lastShapedPhase || phases[4] >= 1.0f) return false;

    // Copies can stay in registers.
    float level = mainState.level, output = mainState.output;
    DcBlocker dc = subStepDc;
    Float4 steps{};
    for (int32_t quarter = 0; quarter < 4; ++quarter) {
        const float saw = 2.0f * phases[quarter] - 1.0f;
        mainState.ring.addChange(saw - std::exchange(level, saw));
        output += mainState.ring.read();
        steps[quarter] = dc.process(output);
        const bool above = phases[quarter + 1] > threshold;
        if (above && !aboveThreshold) trigger = 0.25f * float(quarter);
        aboveThreshold = above;
    }
    mainState.level = level;
    mainState.output = output;
    mainState.previousPhase = lastShapedPhase = phases[3];
    subStepDc = dc;
    subSteps = steps;
    phase = phases[4];
    return true;
}

float AnalogOscillator::nextModel(float frequency, Output& out) {
    const float wave = models.tick(frequency, out.left, out.right);
    phase = wrapPhase(phase + frequency * oversampledPeriod);
    return wave;
}

void AnalogOscillator::appendStep(float wave) {
    const Float4 step = broadcast(wave);
    subSteps = stepWidth == 1   ? __builtin_shufflevector(subSteps, step, 1, 2, 3, 4)
               : stepWidth == 2 ? __builtin_shufflevector(subSteps, step, 2, 3, 4, 4)
                                : step;
}

AnalogOscillator::Output AnalogOscillator::render(float frequency, const AnalogOscillator* other,
                                                  bool synced) {
    Output out;
    updateShapeParams();
    if (playsModel() && (modelChanged || frequency != modelSettings.frequency)) {
        modelSettings.frequency = frequency;
        modelSettings.noteStart = noteStart;
        models.update(modelSettings);
        modelChanged = false;
    }

    const float threshold = shape == Square ? 0.25f : 0.5f;
    float trigger = -1.0f;
    syncQuarter = -1;
    const bool isRendered =
        isPlainSaw && !synced && renderPlainSaw(frequency * oversampledPeriod, threshold, trigger);
    for (int32_t quarter = isRendered ? 4 : 0; quarter < 4; quarter += stepWidth) {
        float stepFrequency = frequency;
        if (fmMode != FmMode::Off && other != nullptr)
            stepFrequency = modulated(frequency, other->subSteps[quarter]);
        const float wave = playsModel() ? nextModel(stepFrequency, out)
                                        : nextWave(quarter, stepFrequency, synced ? other : nullptr);
        appendStep(subStepDc.process(wave));
        const bool above = phase > threshold;
        if (above && !aboveThreshold) trigger = 0.25f * float(quarter);
        aboveThreshold = above;
    }

    const float wave = decimator.process(subSteps) * (playsModel() ? modelGain : waveShapes[shape].gain);
    out.main = mainDc.process(wave);
    if (!hasStereoModel(shape)) {
        out.left = out.main;
        out.right = -out.main;
    }
    if (other != nullptr && hearsRing) {
        ringLowpass +=
            (ringDecimator.process(subSteps * other->subSteps) - ringLowpass) * ringLowpassCoefficient;
        out.ring = ringDc.process(ringLowpass);
    }
    if (hearsSub) out.sub = sub.next(trigger, phase);
    if (sineOn) {
        out.sine = analogSineLookup(sinePhase);
        sinePhase = wrapPhase(sinePhase + frequency / sampleRate);
    }
    if (noiseOn && hearsNoise) out.noise = noiseDc.process(noise.next());
    noteStart = false;
    return out;
}

void AnalogOscillator::skip(float frequency, int32_t frames) {
    const float cycles = frequency / sampleRate * float(frames);
    phase = wrapPhase(phase + cycles);
    sinePhase = wrapPhase(sinePhase + cycles);
}

}  // namespace Zel::H3M
