#include "scene/overlays/bubble_renderer.h"

#include "scene/screen.h"
#include "ui/captions.h"
#include "ui/characters.h"
#include "ui/font.h"

namespace vantrel::bubbles {
namespace {

constexpr u32 ATLAS_WIDTH = 32 * menu::GLYPH_ADVANCE;
constexpr usize SAMPLED_ROBOTS = 300;
constexpr f32 NEAREST_M = 4;       // any nearer is the robot that one looks out of
constexpr f32 ROBOT_HEIGHT = 1.0f; // in units of its mesh

// In pixels of the font, as in bubble.glsl.
constexpr Vec2 PADDING{5, 4};
constexpr f32 TAIL = 4;

struct Style {
    Vec3 colour;
    f32 gone_above_m_per_dot;
};

// By Urgency.
constexpr Style STYLES[] = {{{0.5f, 1, 0.58f}, 0.6f}, {{1, 0.68f, 0.14f}, 0.5f}, {{0.86f, 0.92f, 1}, 0.16f}};

// Whole, so that the letters stay sharp.
f32 zoom_of(const Frame& frame) { return max(std::round(frame.viewport.y / 700), 1.0f); }

usize line_of(const Frame& frame, Activity activity) {
    return usize(activity) + (frame.options.english ? ACTIVITY_COUNT : 0);
}

// A robot that defends itself has no order, but is not waiting for one either.
Activity shown_activity(const SimSnapshot& snapshot, u32 unit) {
    const Activity activity = snapshot.unit_activity[unit];
    const bool defends = activity == Activity::AwaitingOrders && snapshot.unit_state[unit] == UnitState::Fighting;
    return defends ? Activity::Attacking : activity;
}

// Gives its width.
u32 write_line(std::span<u8> texels, std::string_view text) {
    u32 pen = 0;
    for (; !text.empty() && pen < ATLAS_WIDTH; pen += menu::GLYPH_ADVANCE) {
        const u64 glyph = menu::glyph_5x7(take_character(text));
        for (u32 row = 0; row < menu::GLYPH_HEIGHT; ++row)
            for (u32 column = 0; column < menu::GLYPH_WIDTH; ++column)
                texels[row * ATLAS_WIDTH + pen + column] = menu::is_lit(glyph, column, row) ? 255 : 0;
    }
    return saturating_sub(pen, 1);
}

} // namespace

BubbleRenderer::BubbleRenderer()
    : atlas_(gpu::make_texture({"captions", gpu::Format::R8, ATLAS_WIDTH, u32(widths_.size()) * menu::GLYPH_HEIGHT})) {
    constexpr usize LINE_TEXELS = ATLAS_WIDTH * menu::GLYPH_HEIGHT;
    std::vector<u8> texels(widths_.size() * LINE_TEXELS);
    for (usize line = 0; line < widths_.size(); ++line)
        widths_[line] = write_line(std::span(texels).subspan(line * LINE_TEXELS),
                                   activity_caption(line >= ACTIVITY_COUNT, u8(line % ACTIVITY_COUNT)));
    gpu::write_level(atlas_, 0, texels);
}

void BubbleRenderer::update(const Frame& frame, f32 robot_scale) {
    requests_.clear();
    if (frame.bubbles) {
        for (const Request& old : shown_) ask_for(frame, robot_scale, old.unit, false);
        sample_robots(frame, SAMPLED_ROBOTS, ++turn_, [&](u32 unit) { ask_for(frame, robot_scale, unit, true); });
    }
    thin_out(requests_);
    std::swap(shown_, requests_);

    bubbles_.items.clear();
    for (const Request& shown : shown_)
        bubbles_.items.push_back({{shown.centre.x, shown.centre.y, shown.half_size.x, shown.half_size.y},
                                  with_w(STYLES[usize(shown.urgency)].colour, shown.opacity),
                                  {f32(line_of(frame, shown.activity)), zoom_of(frame), shown.depth_m}});
    bubbles_.upload();
}

void BubbleRenderer::ask_for(const Frame& frame, f32 robot_scale, u32 unit, bool is_new) {
    const SimSnapshot& snapshot = frame.snapshot;
    if (unit >= snapshot.unit_state.size() || snapshot.unit_state[unit] == UnitState::Dead) return;
    const Activity activity = shown_activity(snapshot, unit);
    if (activity == Activity::None || (frame.overlay_side && snapshot.unit_side[unit] != frame.overlay_side)) return;

    const DVec3 up = frame.robots.position[unit];
    const f32 size_m = ROBOT_HEIGHT * robot_scale;
    const DVec3 offset = up * (size_m + snapshot.unit_air[unit]) + reject(frame.view.up, up) * size_m;
    const auto point = on_screen(frame, frame.robots.from_eye[unit] + to_f32(offset));
    if (!point || point->depth_m < NEAREST_M) return;
    const Urgency urgency = urgency_of(activity, snapshot.unit_selected[unit]);
    const f32 limit = STYLES[usize(urgency)].gone_above_m_per_dot;
    const f32 opacity = smoothstep(limit, 0.85f * limit, metres_per_dot(frame.view, point->depth_m));
    if (opacity == 0) return;

    const f32 zoom = zoom_of(frame);
    const Vec2 half_size = (Vec2{f32(widths_[line_of(frame, activity)]), menu::GLYPH_HEIGHT} / 2 + PADDING) * zoom;
    const Vec2 corner{std::round(point->pixel.x - half_size.x), std::round(point->pixel.y - TAIL * zoom)};
    if (corner.x < 0 || corner.x + 2 * half_size.x > frame.viewport.x || corner.y < 2 * half_size.y) return;
    const Vec2 centre = corner + Vec2{half_size.x, -half_size.y};
    if (frame.layout && frame.layout->covers(centre - half_size, centre + half_size)) return;
    requests_.push_back({urgency, is_new, unit, activity, centre, half_size, opacity, point->depth_m - size_m});
}

void BubbleRenderer::draw(gpu::Pass& pass) const {
    gpu::bind(pass, 1, atlas_, sampler_);
    bubbles_.draw(pass);
}

} // namespace vantrel::bubbles
