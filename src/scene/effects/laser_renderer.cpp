#include "scene/effects/laser_renderer.h"

#include "scene/screen.h"

namespace vantrel::lasers {
namespace {

// In units of the robot's mesh.
constexpr f32 VISOR_HEIGHT = 0.705f, VISOR_AHEAD = 0.69f, BODY_HEIGHT = 0.7f;

// As in the shaders.
constexpr gpu::Range GROUND_QUAD{0, 1}, BEAM_QUADS{1, 3}, SPARK_QUADS{4, 6}, FIRE_QUADS{1, 6}, DEBRIS_QUADS{7, 14};
constexpr f32 FIRE_S = 2.2f, SOOT_S = 25;

constexpr f32 AFTERGLOW_S = 0.3f;
constexpr f32 SPARKS_BELOW_M_PER_DOT = 0.15f;
constexpr f32 BLAST_REACH = 6; // in units of the mesh
constexpr usize MOST_LOSSES = 600;
constexpr u32 MOST_BURNING = 120;
constexpr f32 FULL_GLARE_BEAMS = 24; // more beams share their light, or a large battle would be one white patch

// A robot that boards a hopper shows as dead too, but keeps its health.
bool is_destroyed(const SimSnapshot& snapshot, RobotIndex unit) {
    return unit.in(snapshot.unit_health) && snapshot.unit_health[unit] <= 0;
}

f32 seed_of(RobotIndex unit) { return f32(unit.value % 4096); }

} // namespace

void LaserRenderer::reset() {
    shots_.clear();
    losses_.clear();
    seen_alive_.clear();
}

void LaserRenderer::update(const Frame& frame, f32 robot_scale) {
    close_ = metres_per_dot(frame) < SPARKS_BELOW_M_PER_DOT;
    aim_beams(frame, robot_scale);
    place_beams(frame, robot_scale);
    note_losses(frame);
    place_blasts(frame, robot_scale);
}

void LaserRenderer::aim_beams(const Frame& frame, f32 scale) {
    const SimSnapshot& snapshot = frame.snapshot;
    for (Shot& shot : shots_) shot.strength -= frame.dt / AFTERGLOW_S;
    std::erase_if(shots_, [&](const Shot& shot) { return shot.strength <= 0 || !is_destroyed(snapshot, shot.target); });

    const RobotPoses& poses = frame.robots;
    const auto above = [&](RobotIndex unit, f32 height) {
        return poses.position[unit] *
               (PLANET_RADIUS_M + poses.ground_m[unit] + snapshot.unit_air[unit] + height * scale);
    };
    for (const auto [shooter, target] : snapshot.laser_pairs)
        shots_.push_back({target, above(shooter, VISOR_HEIGHT) + poses.heading[shooter] * (VISOR_AHEAD * scale),
                          above(target, BODY_HEIGHT), f32(snapshot.unit_side[shooter]), seed_of(shooter)});
}

void LaserRenderer::place_beams(const Frame& frame, f32 scale) {
    beams_.items.clear();
    for (const Shot& shot : shots_) {
        const Vec3 muzzle = to_f32(shot.muzzle - frame.view.eye), hit = to_f32(shot.hit - frame.view.eye);
        if (may_see(frame.view, muzzle, length(hit - muzzle) + BLAST_REACH))
            beams_.items.push_back({with_w(muzzle, shot.side), with_w(hit, shot.seed), {scale, 1, shot.strength}});
    }
    const f32 glare = min(std::sqrt(FULL_GLARE_BEAMS / f32(beams_.items.size() + 1)), 1.0f);
    for (Beam& beam : beams_.items) beam.scale_glare_strength.y = glare;
    beams_.upload();
}

void LaserRenderer::note_losses(const Frame& frame) {
    const SimSnapshot& snapshot = frame.snapshot;
    for (Loss& loss : losses_) loss.age_s += frame.dt;
    std::erase_if(losses_, [](const Loss& loss) { return loss.age_s >= SOOT_S; });
    for (const u32 unit : seen_alive_) {
        if (!is_destroyed(snapshot, unit)) continue;
        const DVec3 place = snapshot.unit_pos[unit];
        losses_.push_back({place * (PLANET_RADIUS_M + frame.terrain.height_at(place)), 0, seed_of(unit)});
    }
    if (losses_.size() > MOST_LOSSES) losses_.erase(losses_.begin(), losses_.end() - MOST_LOSSES);
    seen_alive_ = frame.robots.in_view;
}

void LaserRenderer::place_blasts(const Frame& frame, f32 scale) {
    blasts_.items.clear();
    burning_ = 0;
    for (const Loss& loss : losses_) {
        const Vec3 ground = to_f32(loss.ground - frame.view.eye);
        if (!may_see(frame.view, ground, BLAST_REACH * scale)) continue;
        blasts_.items.push_back({with_w(ground, loss.age_s), {scale, loss.seed}});
        if (loss.age_s < FIRE_S && burning_ < MOST_BURNING) ++burning_;
    }
    blasts_.upload();
}

void LaserRenderer::draw_ground(gpu::Pass& pass) const {
    blasts_.draw(pass, GROUND_QUAD);
    if (close_) beams_.draw(pass, GROUND_QUAD);
}

void LaserRenderer::draw(gpu::Pass& pass) const {
    const gpu::Range burning{blasts_.buffer.count - burning_, burning_};
    blasts_.draw(pass, FIRE_QUADS, burning);
    beams_.draw(pass, BEAM_QUADS);
    if (!close_) return;
    blasts_.draw(pass, DEBRIS_QUADS, burning);
    beams_.draw(pass, SPARK_QUADS);
}

} // namespace vantrel::lasers
