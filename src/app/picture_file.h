#pragma once

#include "gpu/texture.h"
#include "planet/image.h"

#include <filesystem>

namespace vantrel {

RgbaImage read_picture(const gpu::Texture& texture);

// These write PNG, JPEG or BMP, by the path's extension.
Status write_picture(RgbaImage picture, const std::filesystem::path& path);
Status read_texture_rgba(const gpu::Texture& texture, const std::filesystem::path& path);

} // namespace vantrel
