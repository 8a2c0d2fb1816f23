#include "engine/blocks/filters/LinearPrediction.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Zel::H3M {

namespace {
constexpr int32_t maxOrder = 127;
}

float lpcFromSignal(float* reflections, int32_t order, const float* samples, int32_t count) {
    order = std::min(order, maxOrder);
    std::array<float, maxOrder + 1> correlation{};
    for (int32_t i = 0; i < count; ++i) {  // all lags at once, so that it vectorises
        const int32_t lags = std::min(order + 1, count - i);
        for (int32_t lag = 0; lag < lags; ++lag) correlation[lag] += samples[i] * samples[i + lag];
    }
    return levinsonDurbin(reflections, order, correlation.data());
}

float levinsonDurbin(float* reflections, int32_t order, const float* autocorrelation) {
    order = std::min(order, maxOrder);
    std::array<float, maxOrder> predictor, before;
    float error = autocorrelation[0] * 1.001f;
    for (int32_t i = 0; i < order; ++i) {
        if (std::abs(error) < 1e-20f) return 0.0f;
        float sum = -autocorrelation[i + 1];
        for (int32_t j = 0; j < i; ++j) sum -= predictor[j] * autocorrelation[i - j];
        const float k = sum / error;
        reflections[i] = k;
        std::copy_n(predictor.begin(), i, before.begin());
        for (int32_t j = 0; j < i; ++j) predictor[j] = before[j] + k * before[i - 1 - j];
        predictor[i] = k;
        error *= 1.0f - k * k;
    }
    return error < 1e-20f ? 0.0f : std::sqrt(error);
}

}  // namespace Zel::H3M
