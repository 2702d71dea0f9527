#include "app/picture_file.h"

#include "base/files.h"
#include "base/log.h"
#include "base/text.h"
#include "planet/image.h"

#define SDL_MAIN_HANDLED
#include <SDL.h>
#include <algorithm>
#include <memory>

namespace vantrel {
namespace {

constexpr int JPEG_QUALITY = 75;

RgbImage without_alpha(const RgbaImage& picture) {
    RgbImage opaque(picture.width, picture.height);
    for (usize i = 0; i < picture.width * picture.height; ++i)
        std::copy_n(&picture.samples[4 * i], 3, &opaque.samples[3 * i]);
    return opaque;
}

Result<std::vector<u8>> encode_bmp(RgbaImage picture) {
    constexpr usize HEADER_ROOM = 256;
    const int width = int(picture.width), height = int(picture.height);
    std::vector<u8> bytes(HEADER_ROOM + picture.samples.size());
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface(
        SDL_CreateRGBSurfaceWithFormatFrom(picture.samples.data(), width, height, 32, 4 * width,
                                           SDL_PIXELFORMAT_RGBA32),
        SDL_FreeSurface);
    const std::unique_ptr<SDL_RWops, decltype(&SDL_RWclose)> out(SDL_RWFromMem(bytes.data(), int(bytes.size())),
                                                                 SDL_RWclose);
    if (!surface || !out || SDL_SaveBMP_RW(surface.get(), out.get(), 0) != 0)
        return Error{"cannot encode a BMP image", SDL_GetError()};
    bytes.resize(usize(SDL_RWtell(out.get())));
    return bytes;
}

Result<std::vector<u8>> encode(RgbaImage picture, std::string_view extension) {
    if (extension == ".png") return image::encode_png(picture);
    if (extension == ".jpg" || extension == ".jpeg") return image::encode_jpeg(without_alpha(picture), JPEG_QUALITY);
    if (extension == ".bmp") return encode_bmp(std::move(picture));
    return Error{"a picture's name must end in .png, .jpg or .bmp"};
}

} // namespace

RgbaImage read_picture(const gpu::Texture& texture) {
    RgbaImage picture;
    picture.width = texture.desc.width;
    picture.height = texture.desc.height;
    picture.samples = gpu::read_back(texture);
    return picture;
}

Status write_picture(RgbaImage picture, const std::filesystem::path& path) {
    const auto bytes = encode(std::move(picture), text::ascii_lower(files::to_utf8(path.extension())));
    if (!bytes) return bytes.error();
    const Status written = files::write(path, *bytes);
    if (written) log::info("qorv", "Saved screenshot to {}", files::to_utf8(path));
    return written;
}

Status read_texture_rgba(const gpu::Texture& texture, const std::filesystem::path& path) {
    return write_picture(read_picture(texture), path);
}

} // namespace vantrel
