/*
 * Turns an effect class and its parameter table into a plain descriptor of function pointers, so
 * that callers can run an effect in an opaque block of memory. They provide stateSize bytes and
 * call init before anything else that touches the effect. The operations find the effect at a
 * fixed offset in that memory and call its functions by static type, so a function the effect
 * defines hides the default in Effect.
 */
#pragma once

#include <array>
#include <cstddef>
#include <cstring>
#include <new>
#include <span>
#include <type_traits>

#include "fixed_block_fx/frame/Catalogue.h"
#include "fixed_block_fx/frame/Effect.h"
#include "fixed_block_fx/frame/FlushToZero.h"

namespace Zel::FixedBlock {

// The operations of a descriptor, for a type derived from Effect and a table of its parameters.
template <class Type, const auto& table>
class Operations {
public:
    static constexpr int32_t parameterCount = int32_t(std::size(table));

    // The caller fills the SyncBlock before init, so it lies in front of the object that init constructs.
    static constexpr size_t effectOffset = Type::synced ? (sizeof(SyncBlock) + 7) / 8 * 8 : 0;

    static_assert(parameterCount <= int32_t(Effect::maxParameters));
    static_assert(alignof(Type) <= 8, "callers align a state to 8 bytes only");
    static_assert(std::is_trivially_destructible_v<Type>, "destroy does nothing, and init may run twice");

    static int32_t getParam(EffectState* state, int32_t index) {
        return inTable(index) ? saturateToInt(effectIn(state).paramValue[index]) : 0;
    }

    static int32_t setParam(EffectState* state, int32_t index, int32_t setting) {
        return store(state, &Effect::paramValue, index, float(setting));
    }

    static int32_t setParamMod(EffectState* state, int32_t index, float offset) {
        return store(state, &Effect::paramMod, index, offset);
    }

    static int32_t init(EffectState* state) {
        new (addressIn(state)) Type;  // with () or {} this would clear the rings, of up to 16 MB
        // Going through setParam also converts the defaults. While updateParam runs for one index,
        // the defaults of later ones are not stored yet, and syncBlock is null until the reset
        // below.
        for (int32_t index = 0; index < parameterCount; ++index)
            setParam(state, index, table[index].defaultValue);
        return reset(state);
    }

    static int32_t reset(EffectState* state) {
        effectIn(state).syncBlock = getSyncBlock(state);
        effectIn(state).reset();
        snapParams(state);
        return 0;
    }

    // The effect's own hook comes second, so it can rely on paramCurrent holding the new values.
    static void snapParams(EffectState* state) {
        Type& effect = effectIn(state);
        effect.paramCurrent = effect.paramTarget;
        effect.snapParams();
    }

    static void process(EffectState* state, void*, float* frames) {
        // Declared first, so it is destroyed last, and the caller's floating-point mode returns
        // only after the result is copied back.
        const FlushToZero flushToZero;
        StereoBlock block;  // a copy, since the caller's floats need not be aligned as frames
        std::memcpy(block.data(), frames, sizeof block);
        effectIn(state).process(block);
        std::memcpy(frames, block.data(), sizeof block);
    }

    static void destroy(EffectState*) {}

    static SyncBlock* getSyncBlock(EffectState* state) {
        return Type::synced ? reinterpret_cast<SyncBlock*>(state) : nullptr;
    }

private:
    static bool inTable(int32_t index) { return index >= 0 && index < parameterCount; }
    // For a synced effect the offset is 272: the 268 bytes of SyncBlock rounded up to a multiple
    // of 8.
    static void* addressIn(EffectState* state) { return reinterpret_cast<std::byte*>(state) + effectOffset; }
    // The address is computed from the caller's pointer and not kept from new, so std::launder is
    // needed to reach the object living there.
    static Type& effectIn(EffectState* state) { return *std::launder(static_cast<Type*>(addressIn(state))); }

    static int32_t store(EffectState* state, Effect::Values Effect::* values, int32_t index, float value) {
        // An effect without parameters answers 0 to any index; otherwise an index outside the
        // table gives -1. Neither changes anything.
        if (!inTable(index)) return parameterCount == 0 ? 0 : -1;
        Type& effect = effectIn(state);
        (effect.*values)[index] = value;
        // Rebuilt from the stored setting and offset on each call, so an updateParam that reshapes
        // the target in place starts from the converted value and not from its own last result.
        effect.paramTarget[index] =
            convertParameterUnits(table[index], getParam(state, index), effect.paramMod[index]);
        effect.updateParam(index);
        return 0;
    }
};

inline constexpr std::array<EffectParameter, 0> noParameters = {};
inline constexpr const char* unnamedPage[] = {"."};

template <class Type, const auto& table = noParameters>
constexpr EffectDescriptor describe(const char* name, std::span<const char* const> pageNames = {}) {
    using Do = Operations<Type, table>;
    return {.name = name,
            .parameters = std::data(table),
            .parameterCount = Do::parameterCount,
            .pageCount = int32_t(pageNames.size()),
            .pageNames = pageNames.empty() ? unnamedPage : pageNames.data(),
            .stateSize = Do::effectOffset + sizeof(Type),
            .getParam = Do::getParam,
            .setParam = Do::setParam,
            .init = Do::init,
            .reset = Do::reset,
            .snapParams = Do::snapParams,
            .process = Do::process,
            .setParamMod = Do::setParamMod,
            .destroy = Do::destroy,
            .getSyncBlock = Do::getSyncBlock};
}

}  // namespace Zel::FixedBlock
