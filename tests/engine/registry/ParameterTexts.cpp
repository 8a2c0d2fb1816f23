// A musician may type what a parameter shows, and hosts send that text back.
#include <gtest/gtest.h>

#include <cmath>
#include <string>

#include "engine/parameters/kxParameterType.h"
#include "engine/registry/DspRegistry.h"
#include "tests/support/InstrumentOnBench.h"

using namespace Zel::H3M;

namespace {

void expectTextsReadBack(const kxDSP& dsp, const char* typeName) {
    for (int32_t index = 0; index < dsp.getParameterCount(true); ++index) {
        const kxParameterInfo* info = dsp.getParameterInfo(index);
        for (int step = 0; info && info->type && step <= 37; ++step) {
            const float value = float(step) / 37.0f;
            const std::string text = info->type->formatText(value).string();
            const float read = info->type->parseText(text, value < 0.5f ? 0.83f : 0.21f);
            if (text.empty() || info->type->formatText(read).string() == text) continue;
            if (std::fabs(read - value) < 1e-6f) continue;  // the text has more digits than a float
            ADD_FAILURE() << typeName << ", " << info->key << ": \"" << text << "\" reads as \""
                          << info->type->formatText(read).string() << '"';
            break;
        }
    }
}

}  // namespace

TEST(ParameterTexts, ReadBackAsAValueWithTheSameText) {
    for (const DspTypeEntry& entry : dspTypeList()) {
        InstrumentOnBench bench(entry.name);
        expectTextsReadBack(*bench.dsp, entry.name);
        // Some parameters change their type with a switch.
        for (int32_t index = 0; index < bench.dsp->getParameterCount(false); ++index)
            bench.dsp->setParameter(index, 1.0f);
        expectTextsReadBack(*bench.dsp, entry.name);
    }
}
