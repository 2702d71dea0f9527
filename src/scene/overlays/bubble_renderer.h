#pragma once

#include "scene/overlays/caption_layout.h"
#include "scene/sprites.h"

#include <array>

namespace vantrel {
struct Frame;
} // namespace vantrel

namespace vantrel::bubbles {

// Captions over some of the robots, which say what they are doing.
class BubbleRenderer {
public:
    BubbleRenderer();

    void reset() { shown_.clear(); }
    // The scale is that of the robots, in metres per unit of their mesh.
    void update(const Frame& frame, f32 robot_scale);
    void draw(gpu::Pass& pass) const;

    std::span<const Request> shown() const { return shown_; }

private:
    // As in bubble.glsl; in pixels.
    struct Bubble {
        Vec4 centre_half_size, colour, line_zoom_depth;
    };

    void ask_for(const Frame& frame, f32 robot_scale, u32 unit, bool is_new);

    std::array<u32, 2 * ACTIVITY_COUNT> widths_{}; // of the lines of the atlas: the Russian, then the English
    gpu::Texture atlas_;
    gpu::Sampler sampler_ = gpu::make_sampler({.smooth = false});
    Sprites<Bubble> bubbles_{"scene/overlays/bubble.glsl"};
    std::vector<Request> shown_, requests_;
    usize turn_ = 0;
};

} // namespace vantrel::bubbles
