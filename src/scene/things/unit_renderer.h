#pragma once

#include "scene/things/model.h"

namespace vantrel {
struct Frame;
} // namespace vantrel

namespace vantrel::units {

// As in unit.glsl.
struct Instance {
    Vec4 position_scale, up_phase, forward_stride;
    Vec4 side_cargo_work_health;
};

// The robots: in full detail nearby, as a few boxes farther off, and as arrowheads once they are only pixels.
class UnitRenderer {
public:
    explicit UnitRenderer(bool with_cargo);

    void update(const Frame& frame);
    void cast(gpu::Pass& pass, usize most) const;
    void draw(gpu::Pass& pass) const;

    // Metres per unit of the mesh at the camera's focus: robots grow a little as the camera rises.
    f32 scale() const { return scale_; }
    std::span<const Instance> detailed() const { return detailed_.items; }
    std::span<const Instance> simple() const { return simple_.items; }

private:
    // As in unit_marks.glsl.
    struct Mark {
        Vec4 position_scale, up, forward_arrow;
        Vec4 side_selected_targeted_health;
    };

    struct Deck {
        Vec3 centre; // relative to the eye
        f32 reach_squared = 0;
        u32 body = 0;
    };

    void add(const Frame& frame, u32 unit, f32 size_px);
    void choose_detailed_size();
    void find_decks(const Frame& frame);
    f64 floor_at(const Frame& frame, u32 unit, Vec3 offset, f64 ground_m) const;
    Vec3 floor_normal(const Frame& frame, u32 unit, f64 floor_m) const;

    f32 true_scale_, scale_;
    f32 detailed_above_px_ = 0;
    std::vector<f32> sizes_px_, sorted_px_; // of the robots in view
    std::vector<Deck> decks_;
    gpu::List<Instance> detailed_{"units-near"}, simple_{"units-far"};
    gpu::List<Mark> marks_{"units-marks"};
    Model detailed_model_, simple_model_;
    gpu::Pipeline pipeline_, caster_, mark_pipeline_;
};

} // namespace vantrel::units
