#include "app/picture_file.h"

#include "base/files.h"
#include "base/log.h"
#include "planet/image.h"

#include <algorithm>

namespace vantrel {
namespace {

Result<std::vector<u8>> encode(const RgbaImage& picture, const std::filesystem::path& extension) {
    if (extension == ".png") return image::encode_png(picture);
    if (extension != ".jpg" && extension != ".jpeg") return Error{"a picture's name must end in .png or .jpg"};
    RgbImage opaque(picture.width, picture.height);
    for (usize i = 0; i < picture.width * picture.height; ++i)
        std::copy_n(&picture.samples[4 * i], 3, &opaque.samples[3 * i]);
    return image::encode_jpeg(opaque, 75);
}

} // namespace

Status read_texture_rgba(const gpu::Texture& texture, const std::filesystem::path& path) {
    RgbaImage picture;
    picture.width = texture.desc.width;
    picture.height = texture.desc.height;
    picture.samples = gpu::read_back(texture);
    const auto bytes = encode(picture, path.extension());
    if (!bytes) return bytes.error();
    const Status written = files::write(path, *bytes);
    if (written) log::info("qorv", "Saved screenshot to {}", files::to_utf8(path));
    return written;
}

} // namespace vantrel
