#include "drawing.h"

#include <array>

namespace vantrel::show_model {
namespace {

constexpr usize VIEW_WIDTH = 720;
constexpr usize VIEW_HEIGHT = 540;
constexpr f32 NEAREST = 0.01f;
constexpr Colour BACKGROUND{0.36f, 0.22f, 0.14f};

struct Camera {
    Vec3 eye;
    Vec3 target;
    f32 zoom = 1; // distance of the picture plane, in picture heights
};

Vec3 ray_through(usize x, usize y, f32 zoom) {
    return {(f32(x) + 0.5f - VIEW_WIDTH / 2) / VIEW_HEIGHT, (VIEW_HEIGHT / 2 - f32(y) - 0.5f) / VIEW_HEIGHT, zoom};
}

Colour shade(const MeshVertex& vertex, Vec3 normal, Vec3 to_eye) {
    if (dot(normal, to_eye) < 0) normal = -normal;
    const f32 sun = max(0.0f, dot(normalize_or_zero(normal), normalize(Vec3{0.45f, 0.75f, 0.5f})));
    const f32 glow = vertex.anim.y < 2 ? min(vertex.anim.y, 1.0f) : 0;
    return vertex.colour * (0.25f + 0.25f * dot(normal, normalize(to_eye)) + 0.7f * sun + glow);
}

// The pixels that a triangle in camera space can touch, as left, top, right, bottom.
std::array<usize, 4> pixel_bounds(const std::array<Vec3, 3>& corners, f32 zoom) {
    std::array<usize, 4> box{VIEW_WIDTH, VIEW_HEIGHT, 0, 0};
    if (corners[0].z < NEAREST && corners[1].z < NEAREST && corners[2].z < NEAREST) return box;
    for (const Vec3 corner : corners) {
        if (corner.z < NEAREST) return {0, 0, VIEW_WIDTH, VIEW_HEIGHT};
        const f32 scale = zoom * VIEW_HEIGHT / corner.z;
        const usize x = min(saturate_cast<usize>(VIEW_WIDTH / 2 + corner.x * scale), VIEW_WIDTH - 1);
        const usize y = min(saturate_cast<usize>(VIEW_HEIGHT / 2 - corner.y * scale), VIEW_HEIGHT - 1);
        box = {min(box[0], x), min(box[1], y), max(box[2], x + 1), max(box[3], y + 1)};
    }
    return box;
}

// Meets each pixel's ray with the triangles, which spares clipping them behind the eye.
std::vector<Colour> draw_view(const Mesh& mesh, const Camera& camera) {
    const Vec3 forward = normalize(camera.target - camera.eye);
    const Vec3 right = normalize(cross(forward, Vec3{0, 1, 0}));
    const Vec3 up = cross(right, forward);
    std::vector<Colour> pixels(VIEW_WIDTH * VIEW_HEIGHT, BACKGROUND);
    std::vector<f32> depths(pixels.size(), INFINITY);
    for (usize i = 0; i < mesh.indices.size(); i += 3) {
        const auto vertex = [&](usize k) -> const MeshVertex& { return mesh.vertices[mesh.indices[i + k]]; };
        const auto seen = [&](usize k) {
            const Vec3 offset = vertex(k).position - camera.eye;
            return Vec3{dot(offset, right), dot(offset, up), dot(offset, forward)};
        };
        const Vec3 a = seen(0), b = seen(1), c = seen(2);
        const std::array<Vec3, 3> edges{cross(b, c - b), cross(c, a - c), cross(a, b - a)};
        const auto [left, top, right_end, bottom] = pixel_bounds({a, b, c}, camera.zoom);
        for (usize y = top; y < bottom; ++y) {
            for (usize x = left; x < right_end; ++x) {
                const Vec3 ray = ray_through(x, y, camera.zoom);
                Vec3 w{dot(edges[0], ray), dot(edges[1], ray), dot(edges[2], ray)};
                w = w / (w.x + w.y + w.z);
                const f32 depth = a.z + w.y * (b.z - a.z) + w.z * (c.z - a.z);
                const usize pixel = y * VIEW_WIDTH + x;
                if (!(w.x >= 0 && w.y >= 0 && w.z >= 0 && depth > NEAREST && depth < depths[pixel])) continue;
                depths[pixel] = depth;
                const Vec3 normal = vertex(0).normal * w.x + vertex(1).normal * w.y + vertex(2).normal * w.z;
                pixels[pixel] = shade(vertex(0), normal, -(right * ray.x + up * ray.y + forward * ray.z));
            }
        }
    }
    return pixels;
}

RgbImage draw(const Mesh& mesh, const std::array<Camera, 4>& cameras) {
    RgbImage picture(2 * VIEW_WIDTH, 2 * VIEW_HEIGHT);
    for (usize view = 0; view < cameras.size(); ++view) {
        const std::vector<Colour> pixels = draw_view(mesh, cameras[view]);
        for (usize i = 0; i < pixels.size(); ++i) {
            u8* out = picture.pixel(view % 2 * VIEW_WIDTH + i % VIEW_WIDTH, view / 2 * VIEW_HEIGHT + i / VIEW_WIDTH);
            for (const f32 channel : {pixels[i].x, pixels[i].y, pixels[i].z})
                *out++ = saturate_cast<u8>(255 * std::sqrt(channel));
        }
    }
    return picture;
}

} // namespace

RgbImage draw_from_outside(const Mesh& mesh) {
    std::vector<Vec3> points;
    for (const MeshVertex& vertex : mesh.vertices)
        if (!mesh::is_port_stub(vertex)) points.push_back(vertex.position);
    f32 low = INFINITY, high = -INFINITY, radius = 0;
    for (const Vec3 point : points) {
        low = min(low, point.y);
        high = max(high, point.y);
    }
    const Vec3 centre{0, (low + high) / 2, 0};
    for (const Vec3 point : points) radius = max(radius, length(point - centre));
    const auto from = [&](Vec3 direction) { return Camera{centre + normalize(direction) * 4 * radius, centre, 2}; };
    return draw(mesh, {from({0.7f, 0.5f, 1}), from({-0.8f, 0.5f, -1}), from({0, 0.05f, 1}), from({-1, 0.15f, 0.1f})});
}

RgbImage draw_from_inside(const Mesh& mesh, Vec3 centre, Vec3 half) {
    const auto from = [&](f32 x, f32 z) { return Camera{centre + Vec3{x * half.x, 0, z * half.z}, centre, 0.6f}; };
    return draw(mesh, {from(1, 1), from(-1, -1), from(-1, 1), from(1, -1)});
}

} // namespace vantrel::show_model
