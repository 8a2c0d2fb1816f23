/*
 * Copies each output channel from the input channel its parameter names, and crossfades when that
 * choice changes. render compares the wanted routing with the current one at the start of a block,
 * while rest adopts it without a fade. The flags that tell which channels carry signal are worked
 * out anew from the routing and the incoming flags.
 */
#include "engine/effects/surround/ChannelRouter.h"

#include <algorithm>
#include <utility>

#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeString sourceType{"Off|Left|Right|Ls|Rs|Center|LFE"};
}  // namespace

// The seven choices lie a sixth apart, so by default each channel plays itself.
const kxParameterInfo ChannelRouter::parameters[] = {
    {OutL, "OutL", 0, 1.0f / 6.0f, "Left", &sourceType},
    {OutR, "OutR", 0, 2.0f / 6.0f, "Right", &sourceType},
    {OutLs, "OutLs", 0, 3.0f / 6.0f, "Left Surround", &sourceType},
    {OutRs, "OutRs", 0, 4.0f / 6.0f, "Right Surround", &sourceType},
    {OutC, "OutC", 0, 5.0f / 6.0f, "Center", &sourceType},
    {OutLFE, "OutLFE", 0, 1.0f, "LFE", &sourceType},
};

ChannelRouter::ChannelRouter(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool ChannelRouter::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    tailLength = 0;
    fade.setSampleRate(sampleRate);
    rest(0);
    return true;
}

ChannelRouter::Routing ChannelRouter::getWantedRouting() const {
    Routing wanted;
    for (int32_t channel = 0; channel < parameterCount; ++channel)
        wanted[channel] = sourceType.toStep(getParameter(channel));
    return wanted;
}

// The channels beside left and right that get signal.
int32_t ChannelRouter::getLayout(const Routing& routing, int32_t inputFlags) {
    constexpr int32_t flagOf[] = {
        0, 0, ProcessFlag::rearPair, ProcessFlag::rearPair, ProcessFlag::centre, ProcessFlag::lfe};
    int32_t layout = 0;
    for (int32_t channel = OutLs; channel < parameterCount; ++channel) {
        // Routings count from 1, channels from 0, so Off becomes -1. Left and right pass as
        // present without a flag; the others need theirs on the input. One surround channel with
        // signal is enough to flag the pair.
        const int32_t source = routing[channel] - 1;
        const bool isPresent = source >= 0 && (source <= Channel::right || (inputFlags & flagOf[source]));
        if (isPresent) layout |= flagOf[channel];
    }
    return layout;
}

void ChannelRouter::rest(int32_t) {
    routing = getWantedRouting();
    fade.finish();
}

void ChannelRouter::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    // A change during a fade waits until the fade is over, because only one earlier routing is
    // kept. Whatever is wanted by then is taken.
    if (const Routing wanted = getWantedRouting(); !fade.isRunning() && wanted != routing) {
        previous = std::exchange(routing, wanted);
        fade.start();
    }
    int32_t layout = getLayout(routing, *flags);
    // While fading, channels that only the old routing fills still sound. This is settled before
    // the loop, so it holds for the whole block even if the fade ends within it.
    if (fade.isRunning()) layout |= getLayout(previous, *flags);

    float sources[1 + parameterCount] = {};  // the first one is silent
    for (int32_t i = offset; i < offset + frames; ++i) {
        // All six are read before one is written, so that swapping left and right works even if
        // inputs and outputs share buffers.
        for (int32_t channel = 0; channel < parameterCount; ++channel) sources[channel + 1] = in[channel][i];
        for (int32_t channel = 0; channel < parameterCount; ++channel)
            out[channel][i] = sources[routing[channel]];
        if (!fade.isRunning()) continue;
        // At a share of 1 the old routing is heard alone, at 0 the new one.
        const float share = fade.next();
        for (int32_t channel = 0; channel < parameterCount; ++channel)
            out[channel][i] += share * (sources[previous[channel]] - out[channel][i]);
    }
    // Nothing reads the extra pair any more, so nothing may stay in its buffers.
    if (*flags & ProcessFlag::extraPair)
        for (const int32_t channel : {Channel::extraLeft, Channel::extraRight})
            std::fill_n(out[channel] + offset, frames, 0.0f);
    *flags = (*flags & ~ProcessFlag::layoutMask) | layout;
}

}  // namespace Zel::H3M
