#include "icon.h"

namespace vantrel::gen {
namespace {

constexpr f32 DISC_RADIUS = 0.97f;

// Points run from -1 to 1, y upwards. The view is of Tharsis and the great canyon.
Vec3 planet_colour(const Landscape& land, Vec2 point) {
    constexpr f32 FACING_LON = radians(-70.0f), TILT_SIN = 0.34f, TILT_COS = 0.94f;
    const Vec3 normal{point.x, point.y, std::sqrt(max(1 - length_squared(point), 0.0f))};
    const f32 lat = exact::asin(clamp(normal.y * TILT_COS + normal.z * TILT_SIN, -1.0f, 1.0f));
    const f32 lon = FACING_LON + exact::atan2(normal.x, normal.z * TILT_COS - normal.y * TILT_SIN);
    const usize x = saturate_cast<usize>((lon / TAU_F + 1.5f) * Landscape::WIDTH) % Landscape::WIDTH;
    const usize y = saturate_cast<usize>((0.5f - lat / PI_F) * (Landscape::HEIGHT - 1));
    const Vec3 ground = colour_at(land.colour.pixel(x, y));
    const f32 sun = smoothstep(-0.45f, 1.0f, dot(normal, {-0.55f, 0.5f, 0.67f}));
    const Vec3 haze = Vec3{0.5f, 0.3f, 0.18f} * square(square(1 - normal.z));
    return (Vec3{ground.x * 1.6f, ground.y * 1.2f, ground.z * 0.85f} + haze) * mix(0.25f, 1.0f, sun);
}

bool in_letter(Vec2 point) {
    const f32 outer_edge = -0.66f + 2.0f * std::abs(point.x);
    return point.y < 0.44f && point.y > outer_edge && point.y < outer_edge + 0.52f;
}

Vec3 icon_colour(const Landscape& land, Vec2 point) {
    if (in_letter(point)) return {1.0f, 0.97f, 0.92f};
    const bool shadowed = in_letter(point + Vec2{-0.04f, 0.05f});
    return planet_colour(land, point / DISC_RADIUS) * (shadowed ? 0.5f : 1.0f);
}

void put(std::vector<u8>& out, usize value, usize size) {
    for (usize i = 0; i < size; ++i) out.push_back(static_cast<u8>(value >> 8 * i));
}

} // namespace

RgbaImage draw_icon(const Landscape& land, usize size) {
    const usize fine = max<usize>(256 / size, 4); // samples along a pixel's side
    const auto coordinate = [&](usize sample) { return (2 * f32(sample) + 1) / f32(size * fine) - 1; };
    RgbaImage icon(size, size);
    for (usize pixel = 0; pixel < size * size; ++pixel) {
        const usize x = pixel % size, y = pixel / size;
        Vec3 sum;
        f32 covered = 0;
        for (usize i = 0; i < fine * fine; ++i) {
            const Vec2 point{coordinate(x * fine + i % fine), -coordinate(y * fine + i / fine)};
            if (length(point) > DISC_RADIUS) continue;
            sum += icon_colour(land, point);
            ++covered;
        }
        paint(icon.pixel(x, y), sum / max(covered, 1.0f));
        icon.pixel(x, y)[3] = saturate_cast<u8>(255 * covered / f32(fine * fine));
    }
    return icon;
}

Result<std::vector<u8>> icon_file(const Landscape& land) {
    constexpr usize SIZES[] = {16, 32, 48, 64, 256};
    constexpr usize DIRECTORY_BYTES = 6 + 16 * std::size(SIZES);
    std::vector<u8> file{0, 0, 1, 0, std::size(SIZES), 0};
    std::vector<u8> pictures;
    for (const usize size : SIZES) {
        const auto png = image::encode_png(draw_icon(land, size));
        if (!png) return png.error();
        const u8 side = static_cast<u8>(size);                    // 256 is written as 0
        file.insert(file.end(), {side, side, 0, 0, 1, 0, 32, 0}); // no palette, one plane, 32 bits
        put(file, png->size(), 4);
        put(file, DIRECTORY_BYTES + pictures.size(), 4);
        pictures.insert(pictures.end(), png->begin(), png->end());
    }
    file.insert(file.end(), pictures.begin(), pictures.end());
    return file;
}

} // namespace vantrel::gen
