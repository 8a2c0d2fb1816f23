// Lists the fixed-block effects and plays one, from plain C.
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

#include "fixed_block_fx/EffectDescriptor.h"

int main(void) {
    const EffectDescriptor* delay = NULL;
    for (int32_t i = 0; i < effectDescriptorCount; ++i) {
        puts(effectDescriptors[i]->name);
        if (strcmp(effectDescriptors[i]->name, "Delay Stereo") == 0) delay = effectDescriptors[i];
    }

    EffectState* state = delay ? malloc(delay->stateSize) : NULL;
    if (!state) return EXIT_FAILURE;
    delay->init(state);
    delay->setParam(state, 1, 2);  // "Time", in milliseconds

    float click[128] = {1.0f, 1.0f}, echo[128] = {0.0f};  // 64 stereo frames each
    delay->process(state, NULL, click);
    delay->process(state, NULL, echo);

    delay->destroy(state);
    free(state);
    return echo[2 * 23] > 0.0f ? EXIT_SUCCESS : EXIT_FAILURE;
}
