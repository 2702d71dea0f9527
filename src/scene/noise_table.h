#pragma once

#include "gpu/pass.h"

namespace vantrel {

// The chances that table_noise in noise.glsl reads: a block of random texels that repeats in all directions.
class NoiseTable {
public:
    NoiseTable();
    void bind(gpu::Pass& pass) const { gpu::bind(pass, 7, texels_, sampler_); }

private:
    gpu::Texture texels_;
    gpu::Sampler sampler_ = gpu::make_sampler({.repeat_u = true, .repeat_v = true});
};

} // namespace vantrel
