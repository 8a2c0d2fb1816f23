/*
 * Checks the header of a bank file and builds a view whose loops point into the given bytes, which
 * must therefore outlive it.
 */
#include "engine/instruments/classic/organ/TonewheelBank.h"

#include <cmath>

#include "engine/util/ByteReader.h"

namespace Zel::H3M {

std::optional<TonewheelBank> TonewheelBank::read(std::span<const uint8_t> bytes) {
    constexpr float logOfFour = 1.3862944f;
    if (bytes.size() < headerBytes) return {};
    ByteReader reader(bytes, std::endian::little);
    const auto logOfSpeed = reader.readAt<float>(speedAt);
    // Written as a negation so that NaN is refused too.
    if (!(std::abs(logOfSpeed) <= logOfFour)) return {};

    TonewheelBank bank;
    bank.framesPerSecond *= std::exp(logOfSpeed);
    for (size_t group = 0; group < groupCount; ++group) {
        const int64_t start = reader.readAt<int32_t>(startsAt + 4 * group);
        const int64_t length = reader.readAt<int32_t>(lengthsAt + 4 * group);
        // At least one whole frame is required, because the wheels take their positions modulo the
        // frame count.
        if (start < 0 || length <= 0 || length % wheelsPerGroup != 0) return {};
        if (2 * (start + length) > int64_t(bytes.size())) return {};
        bank.loops[group] = {bytes.data() + 2 * start, int32_t(length / wheelsPerGroup)};
    }
    return bank;
}

}  // namespace Zel::H3M
