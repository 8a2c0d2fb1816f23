#pragma once

#include "engine/effects/dynamics/Compressor.h"

namespace Zel::H3M {

// Holds loud echoes in the feedback of a delay: its "Squash".
class EchoCompressor {
public:
    EchoCompressor(kxDSP_Parent* owner, H3ProcessContext* context) : compressor(owner, context) {}

    void prepare(H3ProcessContext* context) {  // message thread
        compressor.prepare(context);
        compressor.setParameter(Compressor::Ratio, 0.8f);
        compressor.setParameter(Compressor::Attack, 0.6f);
        compressor.setParameter(Compressor::Release, 0.4f);
    }
    // Audio.
    void setSquash(float x) { compressor.setParameter(Compressor::Threshold, 1.0f - 0.8f * x); }  // 0..1
    void process(float& left, float& right) { compressor.processStereoSample(left, right); }

private:
    Compressor compressor;
};

}  // namespace Zel::H3M
