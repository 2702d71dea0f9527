#include "audio/machines.h"

namespace vantrel::audio {
namespace {

constexpr f32 CABIN_CUTOFF_HZ = 300;

struct Waves {
    f32 low, middle, high; // phases
    f32 tremolo, noise;
};

f32 motors(const Waves& w, f32) {
    const f32 swing = 0.72f + 0.28f * w.tremolo;
    const f32 hum = 0.34f * sine_lookup(w.low) + 0.14f * sine_lookup(2 * w.low);
    const f32 gears =
        0.26f * sine_lookup(w.middle) + 0.11f * sine_lookup(2 * w.middle) + 0.05f * sine_lookup(3 * w.middle);
    return (gears * swing + hum + 0.09f * w.noise) * swing + 0.018f * sine_lookup(w.high);
}

f32 hopper_engine(const Waves& w, f32 thrust) {
    const f32 body = 0.42f * sine_lookup(w.low) + 0.18f * sine_lookup(2 * w.low) + 0.09f * sine_lookup(3 * w.low);
    const f32 upper = 0.16f * sine_lookup(w.middle) + 0.1f * sine_lookup(w.high);
    return (body * mix(0.45f, 1.0f, thrust) + upper * mix(0.25f, 1.0f, thrust)) * (0.86f + 0.14f * w.tremolo) +
           0.3f * w.noise * square(thrust);
}

f32 ramp_drive(const Waves& w, f32) {
    const f32 swing = 0.7f + 0.3f * w.tremolo;
    const f32 hum = 0.42f * sine_lookup(w.low) + 0.2f * sine_lookup(2 * w.low);
    const f32 gears =
        0.3f * sine_lookup(w.middle) + 0.13f * sine_lookup(2 * w.middle) + 0.06f * sine_lookup(3 * w.middle);
    return (gears * swing + hum + 0.11f * w.noise) * swing + 0.012f * sine_lookup(w.high);
}

struct Design {
    Timbre glide; // the share of the way that each figure goes every 256 samples
    f32 near_cutoff_hz, far_cutoff_hz;
    f32 idle_pitch, full_pitch;
    std::array<f32, 3> partials_hz;
    f32 tremolo_hz;
    NoiseBand noise;
    f32 (*wave)(const Waves&, f32 load);
};

// clang-format off
constexpr Design DESIGNS[] = {
    {{0.15f, 0.15f, 0},    1400, 320, 0.75f, 1.35f, {36, 144, 1560}, 2,    {{0x6d070e0500000006}, {0.95121115f}, {0.13771969f}}, motors},
    {{0.18f, 0.12f, 0.1f}, 4500, 500, 1,     1.12f, {38, 190, 310},  3,    {{0x4e019f2200000009}, {0.8976816f},  {0.59821796f}}, hopper_engine},
    {{0.12f, 0.15f, 0},    1600, 260, 0.8f,  1.25f, {22, 88, 980},   1.3f, {{0x2a170dec00000304}, {0.9616372f},  {0.11279547f}}, ramp_drive},
};
// clang-format on

} // namespace

MachineSource::MachineSource(Machine machine) : machine_(machine), noise_(DESIGNS[usize(machine)].noise) { glide({}); }

void MachineSource::glide(const Timbre& wanted) {
    const Design& design = DESIGNS[usize(machine_)];
    for (const auto figure : {&Timbre::load, &Timbre::distance, &Timbre::inside})
        timbre_.*figure = mix(timbre_.*figure, wanted.*figure, design.glide.*figure);
    const f32 outside_hz = mix(design.near_cutoff_hz, design.far_cutoff_hz, timbre_.distance);
    for (LowPass& stage : stages_) stage.k = LowPass::at(mix(outside_hz, CABIN_CUTOFF_HZ, timbre_.inside));
}

f32 MachineSource::next(const Timbre& wanted) {
    if (++samples_since_glide_ == 0) glide(wanted);
    const Design& design = DESIGNS[usize(machine_)];
    const f32 pitch = mix(design.idle_pitch, design.full_pitch, timbre_.load);
    const auto partial = [&](usize i) { return partials_[i].advance(design.partials_hz[i] * pitch); };
    const Waves waves{partial(0), partial(1), partial(2), tremolo_.sine(design.tremolo_hz), noise_()};
    return clamp(stages_[1](stages_[0](design.wave(waves, timbre_.load))), -1.0f, 1.0f);
}

} // namespace vantrel::audio
