/*
 * Builds an effect by its type name and plays it outside the engine. The constructor sets up the
 * context, creates the effect with it, sets the parameters and only then prepares it. Parameter
 * changes, events, notifications and playBlock() go through expectRealtime(). Each processed block
 * leaves what the effect reports in flags, and gainInDb() measures a rendered sine.
 */
#include "tests/support/EffectHarness.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/parameters/kxParameterType.h"
#include "engine/registry/DspRegistry.h"
#include "engine/util/FlushToZero.h"
#include "tests/support/ExpectRealtime.h"

using namespace Zel::H3M;

EffectOnBench::EffectOnBench(std::string_view type, Settings settings, float sampleRate, int32_t blockSize) {
    context.setSampleRate(sampleRate);
    context.blockSize = blockSize;
    const DspTypeEntry* entry = findDspType(type);
    if (!entry) throw std::runtime_error("no such type: " + std::string(type));
    dsp.reset(entry->factory(&owner, &context));
    for (const auto& [key, value] : settings) set(key, value);
    dsp->prepare(&context);
}

void EffectOnBench::set(const char* key, float value) {
    const int32_t index = dsp->findParameter(key, 0);
    // A misspelt key throws, or a test would go on with the default value.
    if (index < 0) throw std::runtime_error(std::string("no such parameter: ") + key);
    setParameter(index, value);
}

void EffectOnBench::setParameter(int32_t index, float value) {
    expectRealtime("setParameter", [&] { dsp->setParameter(index, value); });
}

bool EffectOnBench::send(const H3Event& event) {
    bool used = false;
    expectRealtime("handleEvent", [&] { used = dsp->handleEvent(event); });
    return used;
}

void EffectOnBench::notify(uint32_t transport, double value) {
    expectRealtime("notify", [&] { dsp->notify(transport, value); });
}

float EffectOnBench::get(const char* key) const {
    return dsp->getParameter(dsp->findParameter(key, 0));
}

std::string EffectOnBench::text(const char* key) const {
    const int32_t index = dsp->findParameter(key, 0);
    return dsp->getParameterInfo(index)->type->formatText(dsp->getParameter(index)).string();
}

float EffectOnBench::meter(uint32_t code) {
    int32_t size = 0;
    const void* result = dsp->getProperty(code, &size);
    // NaN marks a property that is missing or no float; it compares unequal to everything, so an
    // expected value can't match by chance.
    return result && size == sizeof(float) ? *static_cast<const float*>(result) : NAN;
}

void EffectOnBench::playBlock(float** buffers, int32_t frames) {
    const FlushToZero flushToZero;  // as an engine instance does
    expectRealtime("process", [&] { dsp->process(buffers, buffers, frames, &flags, 0); });
    context.advance(frames);
}

bool EffectOnBench::tailIsOver() {
    Stereo silence{size_t(context.blockSize)};
    ChannelBuffers buffers(silence, 0, silence.size());
    // Both flags are set beforehand, so an effect that still sounds has to clear outputSilent
    // itself. The song is not moved on here.
    flags = ProcessFlag::inputSilent | ProcessFlag::outputSilent;
    dsp->process(buffers, buffers, context.blockSize, &flags, 0);
    return flags & ProcessFlag::outputSilent;
}

double gainInDb(EffectOnBench& effect, double hz, float amplitude) {
    const double rate = effect.context.sampleRate;
    const auto frames = size_t(rate);
    const Stereo output = effect.render(sineWave(hz, frames, amplitude, rate));
    // Half of the one second rendered is left out, so that the start of the sine doesn't count.
    const std::span settled = std::span(output.left).subspan(frames / 2);
    // The floor of 1e-10 keeps the logarithm finite: silence gives -200 dB.
    return 20.0 * std::log10(std::max(amplitudeAt(settled, hz, rate) / double(amplitude), 1e-10));
}
