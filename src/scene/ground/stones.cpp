#include "scene/ground/stones.h"

#include "models/mesh/mesh.h"
#include "scene/frame.h"
#include "scene/globe/globe_renderer.h"
#include "scene/shadows/shadow_maps.h"

#include <algorithm>
#include <map>

namespace vantrel {
namespace {

constexpr f32 LEAST_PIXELS = 0.35f, FINER_FROM_PIXELS = 7, FINEST_FROM_PIXELS = 28; // of the radius
constexpr f32 SHADOW_REACH = 4;                                                     // radii

// Every triangle becomes four.
void subdivide(Mesh& mesh) {
    std::map<std::pair<u32, u32>, u32> middles;
    const auto middle = [&](u32 a, u32 b) {
        const auto [entry, is_new] = middles.try_emplace(std::minmax(a, b), u32(mesh.vertices.size()));
        const MeshVertex from = mesh.vertices[a], to = mesh.vertices[b];
        if (is_new) mesh.vertices.push_back({(from.position + to.position) / 2, normalize(from.normal + to.normal)});
        return entry->second;
    };
    std::vector<u32> finer;
    for (usize i = 0; i < mesh.indices.size(); i += 3) {
        const u32 a = mesh.indices[i], b = mesh.indices[i + 1], c = mesh.indices[i + 2];
        const u32 ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
        finer.insert(finer.end(), {a, ab, ca, ab, b, bc, ca, bc, c, ab, bc, ca});
    }
    mesh.indices = std::move(finer);
}

gpu::PipelineDesc stone_pipeline() {
    return {.shader = "scene/ground/stones.glsl", .vertex = {3, 3, 3, 4}, .instance = {4, 4, 4}};
}

} // namespace

f32 pixels_per_metre(const Frame& frame, Vec3 position) {
    return frame.viewport.y / (2 * f32(frame.view.tan_half_y) * length(position));
}

Stones::Stones()
    : pipeline_(gpu::make_pipeline(stone_pipeline())), caster_pipeline_(make_caster_pipeline(stone_pipeline())) {
    Mesh lump = mesh::rock_mesh();
    for (Detail& detail : details_) {
        detail.vertices = gpu::make_buffer("stone-v", lump.vertices);
        detail.indices = gpu::make_buffer("stone-i", lump.indices);
        subdivide(lump);
    }
}

void Stones::clear() {
    for (Detail& detail : details_) detail.stones.items.clear();
}

void Stones::add(const RockInstance& stone, const Frame& frame) {
    const f32 pixels = stone.scale * pixels_per_metre(frame, stone.position);
    if (pixels < LEAST_PIXELS || !may_see(frame.view, stone.position, SHADOW_REACH * stone.scale)) return;
    RockInstance& added =
        details_[(pixels > FINER_FROM_PIXELS) + (pixels > FINEST_FROM_PIXELS)].stones.items.emplace_back(stone);
    added.scale *= smoothstep(LEAST_PIXELS / 2, 2 * LEAST_PIXELS, pixels); // so that none pops up
}

void Stones::upload() {
    for (Detail& detail : details_) detail.stones.upload();
}

void Stones::draw(gpu::Pass& pass, const GlobeRenderer& globe) const {
    globe.bind_ground(pass);
    draw_with(pass, pipeline_);
}

void Stones::draw_casters(gpu::Pass& pass) const { draw_with(pass, caster_pipeline_); }

void Stones::draw_with(gpu::Pass& pass, const gpu::Pipeline& pipeline) const {
    for (const Detail& detail : details_)
        gpu::draw(pass, pipeline, {&detail.vertices, &detail.indices, &detail.stones.buffer});
}

} // namespace vantrel
