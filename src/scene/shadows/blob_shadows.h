#pragma once

#include "gpu/pass.h"

namespace vantrel {

// Something that stands on the ground, as a blob sees it.
struct Footing {
    Vec3 base; // relative to the eye
    Vec3 up;
    f32 radius_m = 0, height_m = 0;
};

// Soft dark ellipses on the ground: the shadows of lamps, and of the sun where the shadow map does not serve.
class BlobShadows {
public:
    explicit BlobShadows(usize capacity);

    void clear();
    // These are false when the list is full.
    bool push(const Footing& thing);
    // For a thing whose shadow is in the map: only the dimness right under it.
    bool push_contact(const Footing& thing);
    void push_lamp(const Footing& thing, Vec3 lamp, f32 lamp_strength);
    void upload(f32 strength);
    void draw(gpu::Pass& pass) const;

    usize size() const { return blobs_.items.size(); }
    usize room() const { return capacity_ - size(); }
    u32 refused() const { return refused_; }

private:
    // As in blobs.glsl.
    struct Blob {
        Vec4 base_radius, up_height;
        Vec4 lamp; // the way and length of a lamp's shadow; a length of 0 is the sun's, below 0 there is none
    };

    bool add(const Footing& thing, Vec4 lamp);

    usize capacity_;
    u32 refused_ = 0;
    gpu::List<Blob> blobs_{"blobs-v"};
    gpu::Buffer block_ = gpu::make_buffer("blobs-u");
    gpu::Pipeline pipeline_;
};

} // namespace vantrel
