#include "scene/picking/picking.h"

#include "simulation/snapshot/snapshot.h"

namespace vantrel::picking {
namespace {

constexpr f64 ROBOT_SLACK_NDC = 0.05, SITE_SLACK_NDC = 0.03;
constexpr f64 LEAST_DEPOSIT_RADIUS_NDC = 0.002; // about a pixel
constexpr f64 ROBOT_RADIUS_M = 1.1;             // with its legs
constexpr f64 ROBOT_BODY_HEIGHT_M = 0.6;

DVec2 widened(Vec2 ndc) { return {ndc.x, ndc.y}; }

// Of the discs that it is offered, keeps the one that the point hits best.
class DiscSearch {
public:
    DiscSearch(const Sight& sight, Vec2 ndc, f64 slack)
        : camera_(sight.camera), view_(camera_.view(sight.aspect)), point_(widened(ndc)), slack_(slack) {}

    void offer(usize index, DVec3 place, f64 height_m, f64 radius_m) {
        const auto centre = camera_.project_at_height(view_, place, height_m);
        if (!centre) return;
        const DVec2 miss = *centre - point_;
        const f64 depth_m = dot(place * (PLANET_RADIUS_M + height_m) - view_.eye, view_.forward);
        const f64 miss_m = depth_m * length(DVec2{miss.x * view_.tan_half_x, miss.y * view_.tan_half_y});
        const f64 distance = length(miss);
        if ((distance >= slack_ && miss_m >= radius_m) || distance >= best_distance_) return;
        best_distance_ = distance;
        best_ = i32(index);
    }

    i32 best() const { return best_; }

private:
    const OrbitCamera& camera_;
    View view_;
    DVec2 point_;
    f64 slack_;
    f64 best_distance_ = INF;
    i32 best_ = NO_INDEX;
};

bool is_live_robot_of(const SimSnapshot& snapshot, usize unit, std::optional<Side> side) {
    return snapshot.unit_state[unit] != UnitState::Dead && (!side || snapshot.unit_side[unit] == *side);
}

f64 body_height_m(const SimSnapshot& snapshot, usize unit) {
    return snapshot.ground_height[unit] + ROBOT_BODY_HEIGHT_M;
}

WorldCommand select_in_box(const Sight& sight, DragBox box, std::optional<Side> side) {
    const SimSnapshot& snapshot = sight.snapshot;
    const View view = sight.camera.view(sight.aspect);
    cmd::RobotList ids;
    for (usize unit = 0; unit < snapshot.unit_pos.size(); ++unit) {
        if (!is_live_robot_of(snapshot, unit, side)) continue;
        const auto p = sight.camera.project_at_height(view, snapshot.unit_pos[unit], body_height_m(snapshot, unit));
        if (p && p->x >= box.low.x && p->x <= box.high.x && p->y >= box.low.y && p->y <= box.high.y)
            ids.push_back(unit);
    }
    if (ids.empty()) return cmd::ClearSelection{};
    return cmd::Select{std::move(ids)};
}

std::optional<WorldCommand> order_at(const Sight& sight, Vec2 ndc, Side local_side) {
    const RobotIndex unit = unit_at_screen_point(sight, ndc, std::nullopt);
    if (unit && sight.snapshot.unit_side[unit] != local_side) return cmd::Attack{unit};
    if (const auto ground = ground_at_screen_point(sight, ndc)) return cmd::Move{*ground};
    return std::nullopt;
}

} // namespace

RobotIndex unit_at_screen_point(const Sight& sight, Vec2 ndc, std::optional<Side> side) {
    const SimSnapshot& snapshot = sight.snapshot;
    DiscSearch search(sight, ndc, ROBOT_SLACK_NDC);
    for (usize unit = 0; unit < snapshot.unit_pos.size(); ++unit)
        if (is_live_robot_of(snapshot, unit, side))
            search.offer(unit, snapshot.unit_pos[unit], body_height_m(snapshot, unit), ROBOT_RADIUS_M);
    return search.best();
}

BuildingIndex building_at_screen_point(const Sight& sight, Vec2 ndc, std::optional<Side> side) {
    DiscSearch search(sight, ndc, SITE_SLACK_NDC);
    for (usize i = 0; i < sight.snapshot.buildings.size(); ++i) {
        const BuildingView& building = sight.snapshot.buildings[i];
        if (building.health <= 0 || (side && building.side != *side)) continue;
        search.offer(i, building.pos, sight.snapshot.terrain->height_at(building.pos),
                     objects::spec(sight.specs, building.kind).radius);
    }
    return search.best();
}

// From high up, deposits too small to be seen would catch every click between them.
DepositIndex deposit_at_screen_point(const Sight& sight, Vec2 ndc) {
    const f64 half_picture_m = sight.camera.altitude_m * sight.camera.view(sight.aspect).tan_half_y;
    DiscSearch search(sight, ndc, SITE_SLACK_NDC);
    for (usize i = 0; i < sight.snapshot.deposits.size(); ++i) {
        const Deposit& deposit = sight.snapshot.deposits[i];
        if (deposit.radius_m < LEAST_DEPOSIT_RADIUS_NDC * half_picture_m) continue;
        search.offer(i, deposit.normal, sight.snapshot.terrain->height_at(deposit.normal), deposit.radius_m);
    }
    return search.best();
}

std::optional<DVec3> ground_at_screen_point(const Sight& sight, Vec2 ndc) {
    return sight.camera.pick_ground(sight.aspect, widened(ndc), *sight.snapshot.terrain);
}

std::optional<WorldCommand> pick(const Sight& sight, const PointerClick& click, Side local_side,
                                 bool machine_commanded) {
    const std::optional<Side> side = machine_commanded ? std::nullopt : std::optional(local_side);
    const bool gives_orders = !machine_commanded && sight.snapshot.selected_count > 0;
    switch (click.kind) {
    case PointerClick::DragEnd: return select_in_box(sight, DragBox::between(click.point, click.drag_end), side);
    case PointerClick::SecondaryClick: return gives_orders ? order_at(sight, click.point, local_side) : std::nullopt;
    case PointerClick::Click:
    case PointerClick::Tap:
        if (const RobotIndex unit = unit_at_screen_point(sight, click.point, side)) return cmd::Select{{unit}};
        if (click.kind == PointerClick::Tap && gives_orders) return order_at(sight, click.point, local_side);
        return cmd::ClearSelection{};
    case PointerClick::UiPoint: break;
    }
    return std::nullopt;
}

} // namespace vantrel::picking
