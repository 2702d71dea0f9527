#include "scene/shadows/blob_shadows.h"

namespace vantrel {

BlobShadows::BlobShadows(usize capacity)
    : capacity_(capacity), pipeline_(gpu::make_pipeline({.shader = "scene/shadows/blobs.glsl",
                                                         .instance = {4, 4, 4},
                                                         .blend = gpu::Blend::Alpha,
                                                         .depth = gpu::Depth::Test})) {
    blobs_.items.reserve(capacity_);
}

void BlobShadows::clear() {
    blobs_.items.clear();
    refused_ = 0;
}

bool BlobShadows::add(const Footing& thing, Vec4 lamp) {
    if (room() == 0) {
        ++refused_;
        return false;
    }
    blobs_.items.push_back({with_w(thing.base, thing.radius_m), with_w(thing.up, thing.height_m), lamp});
    return true;
}

bool BlobShadows::push(const Footing& thing) { return add(thing, {}); }
bool BlobShadows::push_contact(const Footing& thing) { return add(thing, {.w = -1}); }

void BlobShadows::push_lamp(const Footing& thing, Vec3 lamp, f32 lamp_strength) {
    const Vec3 away = reject(thing.base - lamp, thing.up);
    const f32 distance_m = length(away), h = thing.height_m;
    if (h <= 0.05f || lamp_strength <= 0.02f || distance_m < 0.4f) return;
    const f32 clearance_m = max(dot(lamp - thing.base, thing.up) - h, 0.5f);
    add(thing, with_w(away * (lamp_strength / distance_m), min(distance_m * h / clearance_m, 6 * h)));
}

void BlobShadows::upload(f32 strength) {
    blobs_.upload();
    gpu::write_block(block_, Vec4{strength});
}

void BlobShadows::draw(gpu::Pass& pass) const {
    gpu::bind(pass, 3, block_);
    gpu::draw_quads(pass, pipeline_, blobs_.buffer);
}

} // namespace vantrel
