#pragma once

#include "audio/dsp.h"

namespace vantrel::audio {

enum class Machine : u8 { Motors, HopperEngine, RampDrive };

// All from 0 to 1.
struct Timbre {
    f32 load = 0;     // walking tempo, thrust or the ramp's speed
    f32 distance = 0; // muffles
    f32 inside = 0;   // heard through the cabin's wall
};

// The endless sound of a machine: three partials, a tremolo and a band of noise behind a low-pass.
class MachineSource {
public:
    explicit MachineSource(Machine machine);

    // Glides toward the wanted timbre.
    f32 next(const Timbre& wanted);

private:
    void glide(const Timbre& wanted);

    Machine machine_;
    Timbre timbre_;
    u8 samples_since_glide_ = 0;
    std::array<Oscillator, 3> partials_;
    Oscillator tremolo_;
    NoiseBand noise_;
    std::array<LowPass, 2> stages_;
};

} // namespace vantrel::audio
