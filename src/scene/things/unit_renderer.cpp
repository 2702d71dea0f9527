#include "scene/things/unit_renderer.h"

#include "models/mesh/emitters.h"
#include "models/solids/robot_parts.h"
#include "scene/frame.h"
#include "scene/placed_bodies.h"
#include "scene/screen.h"
#include "scene/shadows/shadow_maps.h"
#include "vocabulary/constants.h"

#include <algorithm>

namespace vantrel::units {
namespace {

constexpr std::string_view SHADER = "scene/things/unit.glsl";
constexpr usize CAPACITY = 14'288;
constexpr usize MOST_DETAILED = 400, FEWER_DETAILED = 350;
constexpr usize MOST_DETAILED_CASTERS = 48;
constexpr f32 LARGEST_SCALE = 2.4f;
constexpr f32 STANCE_HALF = 0.33f; // mesh units from the middle to the feet
constexpr f32 STEEPEST_LEAN = 0.6f;

// Per unit of the mesh, on a screen of DOT_ROWS rows.
constexpr f32 ALIKE = 1.15f; // sizes that differ less
constexpr f32 ALWAYS_SIMPLE_PX = 13, GROWS_BELOW_PX = 12, ARROW_BELOW_PX = 5.5f, ARROW_ONLY_BELOW_PX = 3.8f;

// The low-detail mesh has no cargo of its own; a box of the right colour shows from afar what a robot carries.
Mesh simple_mesh() {
    using mesh::RobotPart;
    constexpr std::pair<RobotPart, Colour> LOADS[] = {{RobotPart::Container, {0.52f, 0.26f, 0.14f}},
                                                      {RobotPart::Plates, {0.82f, 0.86f, 0.9f}},
                                                      {RobotPart::Tank, {0.55f, 0.7f, 0.85f}}};
    Mesh robot = mesh::robot_lod_mesh();
    for (const auto& [part, colour] : LOADS)
        mesh::push_smooth_box(robot, {0, 0.92f, -0.18f}, {0.18f, 0.07f, 0.23f}, colour,
                              {mesh::RIGID, mesh::code(part)});
    return robot;
}

bool is_working(const SimSnapshot& snapshot, u32 unit) {
    return snapshot.unit_site_active[unit] || snapshot.unit_at_port[unit] ||
           snapshot.unit_activity[unit] == Activity::Digging;
}

// A builder's gait runs at full speed even where it stands; that is for its arms.
f32 stride_of(const SimSnapshot& snapshot, u32 unit) {
    const bool builds_in_place = snapshot.unit_site_active[unit] && snapshot.unit_state[unit] != UnitState::Walking;
    return builds_in_place ? 0 : min(3 * snapshot.gait_speed[unit], 1.0f);
}

// Of the robot that the player looks out of, the picture would show only the tip of an aerial.
bool holds_eye(Vec3 from_eye, Vec3 vertical) {
    return length_squared(from_eye) < square(2.5f) && length_squared(reject(from_eye, vertical)) < square(0.5f);
}

} // namespace

UnitRenderer::UnitRenderer(bool with_cargo)
    : true_scale_(mesh::robot_metres_per_unit()), scale_(true_scale_),
      detailed_model_("unit", mesh::robot_mesh(with_cargo)), simple_model_("unit-lod", simple_mesh()),
      pipeline_(gpu::make_pipeline(model_pipeline<Instance>(SHADER))),
      caster_(make_caster_pipeline(model_pipeline<Instance>(SHADER))),
      mark_pipeline_(gpu::make_pipeline(decal_pipeline<Mark>("scene/things/unit_marks.glsl"))) {
    sizes_px_.reserve(CAPACITY);
    sorted_px_.reserve(CAPACITY);
    detailed_.items.reserve(MOST_DETAILED);
    simple_.items.reserve(CAPACITY);
    marks_.items.reserve(CAPACITY);
}

void UnitRenderer::update(const Frame& frame) {
    const f32 pixel_angle = metres_per_dot(frame.view, 1);
    const f32 focus_pixel_m = pixel_angle * f32(frame.camera.altitude_m);
    scale_ = frame.camera.pose ? true_scale_ : clamp(GROWS_BELOW_PX * focus_pixel_m, true_scale_, LARGEST_SCALE);
    find_decks(frame);
    detailed_.items.clear();
    simple_.items.clear();
    marks_.items.clear();

    // From above, only the relief makes a difference between robots. A small one must not show.
    const f32 usual_px = frame.camera.pose ? 0 : scale_ / focus_pixel_m;
    const Vec3 sight = to_f32(frame.view.forward);
    const std::vector<u32>& in_view = frame.robots.in_view;
    sizes_px_.clear();
    for (const u32 unit : in_view) {
        const f32 size_px = scale_ / (pixel_angle * max(dot(frame.robots.from_eye[unit], sight), 0.1f));
        const bool usual = size_px < ALIKE * usual_px && usual_px < ALIKE * size_px;
        sizes_px_.push_back(usual ? usual_px : size_px);
    }
    choose_detailed_size();
    for (usize i = 0; i < in_view.size(); ++i) add(frame, in_view[i], sizes_px_[i]);
    detailed_.upload();
    simple_.upload();
    marks_.upload();
}

// Where many are near, only the largest are detailed. The border lies a little above the first robot that is one too
// many, so that robots of about one size look alike, and stays there while it can, so that none flickers.
void UnitRenderer::choose_detailed_size() {
    const usize most = detailed_above_px_ > ALWAYS_SIMPLE_PX ? FEWER_DETAILED : MOST_DETAILED;
    const auto too_many_above = [&](f32 px) {
        return usize(std::ranges::count_if(sizes_px_, [px](f32 size_px) { return size_px > px; })) > most;
    };
    if (!too_many_above(ALWAYS_SIMPLE_PX)) {
        detailed_above_px_ = ALWAYS_SIMPLE_PX;
    } else if (too_many_above(detailed_above_px_) || !too_many_above(detailed_above_px_ / square(ALIKE))) {
        sorted_px_ = sizes_px_;
        std::ranges::nth_element(sorted_px_, sorted_px_.begin() + most, std::greater{});
        detailed_above_px_ = ALIKE * sorted_px_[most];
    }
}

void UnitRenderer::add(const Frame& frame, u32 unit, f32 size_px) {
    const SimSnapshot& snapshot = frame.snapshot;
    const RobotPoses& poses = frame.robots;
    const f64 floor_m = floor_at(frame, unit, {}, poses.ground_m[unit]);
    const f32 lift_m = max(f32(floor_m - poses.ground_m[unit]), snapshot.unit_air[unit]);
    const Vec3 vertical = to_f32(poses.position[unit]), forward = to_f32(poses.heading[unit]);
    const Vec4 place = with_w(poses.from_eye[unit] + vertical * lift_m, scale_);
    if (frame.mode == ViewMode::FirstPerson && holds_eye(xyz(place), vertical)) return;
    const f32 side = snapshot.unit_side[unit], health = snapshot.unit_health[unit] / UNIT_FULL_HEALTH;
    const bool detailed = size_px > detailed_above_px_;
    const Vec3 up = detailed && snapshot.unit_air[unit] == 0 ? floor_normal(frame, unit, floor_m) : vertical;

    const f32 arrow = frame.camera.pose ? 0 : 1 - smoothstep(ARROW_ONLY_BELOW_PX, ARROW_BELOW_PX, size_px);
    const bool selected = snapshot.unit_selected[unit], targeted = snapshot.unit_targeted[unit];
    if (arrow > 0 || selected || targeted)
        marks_.items.push_back(
            {place, with_w(up, 0), with_w(forward, arrow), {side, f32(selected), f32(targeted), health}});
    if (arrow >= 1) return;

    std::vector<Instance>& robots = (detailed ? detailed_ : simple_).items;
    robots.push_back({place,
                      with_w(up, poses.gait_phase[unit]),
                      with_w(forward, stride_of(snapshot, unit)),
                      {side, f32(snapshot.unit_load_class[unit]), f32(is_working(snapshot, unit)), health}});
}

void UnitRenderer::find_decks(const Frame& frame) {
    decks_.clear();
    for (u32 i = 0; i < frame.bodies.size(); ++i) {
        const PlacedBody& body = frame.bodies[i];
        const Vec3 centre = to_f32(body.frame.origin - frame.view.eye);
        const f32 reach_m = length(Vec2{body.half_extent.x, body.half_extent.z}) + 1;
        if (may_see(frame.view, centre, reach_m)) decks_.push_back({centre, square(reach_m), i});
    }
}

// The ground, or the deck or ramp over it, at an offset in metres from a robot.
f64 UnitRenderer::floor_at(const Frame& frame, u32 unit, Vec3 offset, f64 ground_m) const {
    const Vec3 place = frame.robots.from_eye[unit] + offset;
    for (const Deck& deck : decks_) {
        if (length_squared(place - deck.centre) > deck.reach_squared) continue;
        const DVec3 direction = normalize(frame.view.eye + to_f64(place));
        const bool boards = frame.snapshot.unit_in_hopper_zone[unit];
        if (const auto deck_m = mesh::deck_height(frame.bodies.subspan(deck.body, 1), boards, direction))
            ground_m = max(ground_m, *deck_m);
        if (const PlacedBody& body = frame.bodies[deck.body]; body.kind == BuildingKind::LandingPad) {
            const Vec3 local = body.frame.local_direction(to_f64(place - deck.centre));
            if (const f32 floor_m = pad_floor_m(frame.specs, local); floor_m > 0)
                ground_m = max(ground_m, length(frame.view.eye + to_f64(place)) - PLANET_RADIUS_M - local.y + floor_m);
        }
    }
    return ground_m;
}

Vec3 UnitRenderer::floor_normal(const Frame& frame, u32 unit, f64 floor_m) const {
    const f32 step_m = STANCE_HALF * scale_;
    const auto rise = [&](Vec3 way) {
        const DVec3 direction = normalize(frame.robots.position[unit] + to_f64(way) * angle_of_metres(step_m));
        const f32 slope =
            f32(floor_at(frame, unit, way * step_m, frame.terrain.height_at(direction)) - floor_m) / step_m;
        return std::abs(slope) < 2 * STEEPEST_LEAN ? slope : 0.0f; // else the edge of a deck, and no slope
    };
    const Vec3 up = to_f32(frame.robots.position[unit]), forward = to_f32(frame.robots.heading[unit]);
    const Vec3 right = cross(up, forward);
    const Vec3 uphill = (forward * (rise(forward) - rise(-forward)) + right * (rise(right) - rise(-right))) / 2;
    return normalize(up - clamp_length(uphill, STEEPEST_LEAN));
}

void UnitRenderer::cast(gpu::Pass& pass, usize most) const {
    const u32 detailed = min(detailed_.buffer.count, u32(most)),
              simple = min(simple_.buffer.count, u32(most) - detailed);
    const Model& model = detailed <= MOST_DETAILED_CASTERS ? detailed_model_ : simple_model_;
    model.draw(pass, caster_, detailed_.buffer, {}, gpu::Range{0, detailed});
    simple_model_.draw(pass, caster_, simple_.buffer, {}, gpu::Range{0, simple});
}

void UnitRenderer::draw(gpu::Pass& pass) const {
    gpu::draw_quads(pass, mark_pipeline_, marks_.buffer);
    detailed_model_.draw(pass, pipeline_, detailed_.buffer);
    simple_model_.draw(pass, pipeline_, simple_.buffer);
}

} // namespace vantrel::units
