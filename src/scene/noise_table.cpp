#include "scene/noise_table.h"

#include "base/random.h"

#include <algorithm>

namespace vantrel {

NoiseTable::NoiseTable() {
    constexpr u32 SIDE = 32; // as in noise.glsl
    Pcg chance;
    std::vector<u8> texels(SIDE * SIDE * SIDE);
    std::ranges::generate(texels, [&] { return u8(next_u32(chance) >> 24); });
    texels_ = gpu::make_texture({"noise-table", gpu::Format::R8, SIDE, SIDE, SIDE, gpu::Shape::Volume});
    gpu::write_level(texels_, 0, texels);
}

} // namespace vantrel
