#include "figures.h"

#include "base/files.h"
#include "base/parallel.h"
#include "planet/image.h"

#include <array>

namespace vantrel::gen {
namespace {

constexpr int WIDTH = Table::WIDTH, HEIGHT = Table::HEIGHT;
constexpr f32 CELL_RAD = TAU_F / WIDTH;
constexpr f32 CELL_M = CELL_RAD * PLANET_RADIUS_KM * 1000;
constexpr f32 ELEVATION_BIAS_M = 10'000;

// A row beyond a pole is the row on the other side of it.
usize cell_index(int column, int row) {
    if (row < 0 || row >= HEIGHT) {
        row = row < 0 ? -1 - row : 2 * HEIGHT - 1 - row;
        column += WIDTH / 2;
    }
    return static_cast<usize>(row * WIDTH + wrap(column, WIDTH));
}

struct Plane {
    std::vector<f32> values = std::vector<f32>(WIDTH * HEIGHT);

    f32 operator()(int column, int row) const { return values[cell_index(column, row)]; }
};

template <class ValueAt>
Plane plane_of(ValueAt value_at) {
    Plane plane;
    parallel_each(HEIGHT, [&](usize row) {
        for (int x = 0; x < WIDTH; ++x) plane.values[row * WIDTH + x] = value_at(x, static_cast<int>(row));
    });
    return plane;
}

// How many columns of the row are as wide on the ground as one row is high.
f32 columns_per_cell(int row) { return 1 / exact::cos(Table::centre_of(0, row).lat); }

// Near the poles the cells are slivers, and their differences would show as rays.
Plane evened_along_rows(const Plane& plane) {
    std::array<int, HEIGHT> reach;
    for (int y = 0; y < HEIGHT; ++y) reach[y] = min(static_cast<int>(0.6f * columns_per_cell(y)), WIDTH / 2);
    return plane_of([&](int x, int y) {
        f32 sum = 0;
        for (int i = -reach[y]; i <= reach[y]; ++i) sum += plane(x + i, y) * f32(reach[y] + 1 - std::abs(i));
        return sum / square(f32(reach[y] + 1));
    });
}

// Each pass is what the B-spline makes of the cells at their own centres.
Plane blurred(Plane plane, int passes) {
    for (; passes > 0; --passes) {
        plane = plane_of([&](int x, int y) { return (plane(x - 1, y) + 4 * plane(x, y) + plane(x + 1, y)) / 6; });
        plane = plane_of([&](int x, int y) { return (plane(x, y - 1) + 4 * plane(x, y) + plane(x, y + 1)) / 6; });
    }
    return plane;
}

// Coefficients whose spline comes close to the given values without ringing around cliffs.
Plane spline_through(const Plane& values) {
    Plane spline = values;
    for (int step = 0; step < 2; ++step) {
        const Plane reached = blurred(spline, 1);
        spline = plane_of([&](int x, int y) { return spline(x, y) + values(x, y) - reached(x, y); });
    }
    return spline;
}

Plane local_contrast(const Plane& plane) {
    const Plane smooth = blurred(plane, 2);
    return evened_along_rows(plane_of([&](int x, int y) { return std::abs(plane(x, y) - smooth(x, y)); }));
}

Table table_of(const Plane& a, const Plane& b, const Plane& c, const Plane& d) {
    Table table;
    for (usize i = 0; i < table.cells.size(); ++i)
        table.cells[i] = {a.values[i], b.values[i], c.values[i], d.values[i]};
    return table;
}

Table ground_table(const Grey16Image& image) {
    const Plane elevation =
        evened_along_rows(plane_of([&](int x, int y) { return *image.pixel(x, y) - ELEVATION_BIAS_M; }));
    const Plane contrast = local_contrast(elevation);
    const Plane steepness = plane_of([&](int x, int y) {
        const f32 east = (elevation(x + 1, y) - elevation(x - 1, y)) * columns_per_cell(y);
        return exact::hypot(east, elevation(x, y + 1) - elevation(x, y - 1)) / (2 * CELL_M);
    });
    const Plane battered = plane_of([&](int x, int y) { return smoothstep(6.0f, 45.0f, contrast(x, y)); });
    return table_of(spline_through(elevation), blurred(contrast, 3), evened_along_rows(steepness),
                    blurred(battered, 24));
}

// The lowest and the highest ground around each cell.
Table bounds_table(const Table& ground) {
    const Plane elevation = plane_of([&](int x, int y) { return ground.sample(Table::centre_of(x, y)).a; });
    const auto bound = [&](f32 (*pick)(f32, f32)) {
        return plane_of([&](int x, int y) {
            f32 found = elevation(x, y);
            for (int i = 0; i < 25; ++i)
                if (i % 5 % 4 != 0 || i / 5 % 4 != 0) found = pick(found, elevation(x + i % 5 - 2, y + i / 5 - 2));
            return found;
        });
    };
    return table_of(bound(min<f32>), bound(max<f32>), {}, {});
}

// The mosaic's filters make basalt look blue and dust pink; to the eye they are warm grey and ochre.
Vec3 natural_colour(const u8* rgb) {
    const Vec3 c = Vec3{f32(rgb[0]), f32(rgb[1]), f32(rgb[2])} / 255.0f;
    const f32 luma = dot(c, {0.3f, 0.59f, 0.11f});
    const f32 blueness = smoothstep(0.6f, 1.05f, c.z / max(c.x, 0.01f));
    const f32 frost = smoothstep(0.45f, 0.75f, luma);
    const Vec3 dust{1.06f * c.x, 1.03f * c.y, 0.87f * c.z};
    return mix(dust, mix(Vec3{1.24f, 0.95f, 0.77f}, Vec3{1.04f, 1.0f, 0.95f}, frost) * luma, blueness);
}

Table surface_table(const RgbImage& image) {
    const auto channel = [&](f32 Vec3::*which) {
        const Plane raw =
            evened_along_rows(plane_of([&](int x, int y) { return natural_colour(image.pixel(x, y)).*which; }));
        // Single cells carry the shadows of the day they were photographed.
        const Plane smooth = blurred(raw, 3);
        return plane_of([&](int x, int y) { return mix(smooth(x, y), raw(x, y), 0.45f); });
    };
    const Plane red = channel(&Vec3::x);
    return table_of(red, channel(&Vec3::y), channel(&Vec3::z), blurred(local_contrast(red), 3));
}

template <class Decoded>
Result<Decoded> read_table(const std::filesystem::path& path, Result<Decoded> (*decode)(std::span<const u8>)) {
    const auto bytes = files::read(path);
    if (!bytes) return bytes.error();
    auto image = decode(*bytes);
    if (!image) return with_context(files::to_utf8(path), image.error());
    if (image->width != WIDTH || image->height != HEIGHT) return Error{files::to_utf8(path) + " is not 720 x 360"};
    return image;
}

std::array<f32, 4> spline_weights(f32 t) {
    const f32 s = 1 - t;
    return {s * s * s / 6, (t * t * (3 * t - 6) + 4) / 6, (s * s * (3 * s - 6) + 4) / 6, t * t * t / 6};
}

} // namespace

Place Table::centre_of(int column, int row) {
    return {(f32(column) + 0.5f) * CELL_RAD - PI_F, PI_F / 2 - (f32(row) + 0.5f) * CELL_RAD};
}

Lanes Table::sample(Place place) const {
    const f32 x = (place.lon + PI_F) / CELL_RAD - 0.5f, y = (PI_F / 2 - place.lat) / CELL_RAD - 0.5f;
    const int left = static_cast<int>(std::floor(x)) - 1, top = static_cast<int>(std::floor(y)) - 1;
    const auto across = spline_weights(x - std::floor(x)), down = spline_weights(y - std::floor(y));
    const bool inside = left >= 0 && left + 3 < WIDTH && top >= 0 && top + 3 < HEIGHT;
    Lanes sum;
    for (int j = 0; j < 4; ++j) {
        Lanes row;
        if (inside)
            for (int i = 0; i < 4; ++i) row = row + cells[(top + j) * WIDTH + left + i] * across[i];
        else
            for (int i = 0; i < 4; ++i) row = row + cells[cell_index(left + i, top + j)] * across[i];
        sum = sum + row * down[j];
    }
    return sum;
}

Ground Figures::ground_at(Place place) const {
    const Lanes v = ground.sample(place);
    return {v.a, v.b, v.c, v.d};
}

Bounds Figures::bounds_at(Place place) const {
    const Lanes v = bounds.sample(place);
    return {v.a, v.b};
}

Surface Figures::surface_at(Place place) const {
    const Lanes v = surface.sample(place);
    return {{v.a, v.b, v.c}, v.d};
}

Result<Figures> read_figures(const std::filesystem::path& folder) {
    const auto elevation = read_table(folder / "elevation.png", image::decode_grey16);
    if (!elevation) return elevation.error();
    const auto colour = read_table(folder / "colour.png", image::decode_rgb);
    if (!colour) return colour.error();
    const Table ground = ground_table(*elevation);
    return Figures{ground, bounds_table(ground), surface_table(*colour)};
}

} // namespace vantrel::gen
