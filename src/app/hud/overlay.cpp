#include "app/hud/overlay.h"

#include "app/app.h"
#include "app/commanders/commanders.h"
#include "app/network/network.h"
#include "app/world/world.h"
#include "simulation/colony/building_commands.h"
#include "simulation/logistics/stores.h"
#include "ui/banners.h"
#include "ui/hud/selection_record.h"
#include "ui/hud/style.h"

#include <fmt/core.h>

namespace vantrel::hud {
namespace {

using namespace menu;

constexpr f32 LEAST_RING_PX = 20;
constexpr f64 FLAGS_FROM_M = 300; // lower down the buildings speak for themselves

// Finds places of the ground in the picture.
struct Projector {
    std::optional<Vec2> pixel_at(DVec3 place, f64 height_m) const {
        const auto ndc = camera.project_at_height(seen, place, height_m);
        if (!ndc) return {};
        return to_pixel({f32(ndc->x), f32(ndc->y)}, size);
    }

    std::optional<Vec2> in_picture(DVec3 place, f64 height_m) const {
        const auto pixel = pixel_at(place, height_m);
        return pixel && pixel->x >= 0 && pixel->y >= 0 && pixel->x <= size.x && pixel->y <= size.y ? pixel
                                                                                                   : std::nullopt;
    }

    f32 radius_px(DVec3 place, f64 height_m, f64 radius_m) const {
        const auto centre = pixel_at(place, height_m), rim = pixel_at(point_beside(place, radius_m, 0), height_m);
        return centre && rim ? length(*rim - *centre) : 0;
    }

    std::optional<SelectionRing> ring(DVec3 place, f64 radius_m, const Rgba& colour) const {
        const f64 height_m = terrain.height_at(place);
        const auto centre = pixel_at(place, height_m);
        if (!centre) return {};
        return SelectionRing{*centre, max(radius_px(place, height_m, radius_m), LEAST_RING_PX), colour};
    }

    const OrbitCamera& camera;
    const Terrain& terrain;
    View seen;
    Vec2 size;
};

bool is_working(const BuildingView& building) { return building.state == BuildingState::Operational; }

std::optional<SelectionRing> selection_ring(const World& world, const Projector& eye) {
    const SimSnapshot& snapshot = *world.snapshot;
    if (const auto index = world.selection.building; index && index->in(snapshot.buildings)) {
        const BuildingView& building = snapshot.buildings[*index];
        return eye.ring(building.pos, objects::spec(*world.specs, building.kind).radius,
                        building.side == world.local_side ? palette::OWN : palette::ENEMY);
    }
    if (const auto index = world.selection.deposit; index && index->in(snapshot.deposits))
        return eye.ring(snapshot.deposits[*index].normal, snapshot.deposits[*index].radius_m, palette::OWN);
    return {};
}

void add_hq_markers(const World& world, const Projector& eye, Side side, std::vector<HqMarker>& markers) {
    if (eye.camera.altitude_m < FLAGS_FROM_M) return;
    const auto add = [&](DVec3 place, f64 height_m, bool is_robot) {
        const f64 radius_m = is_robot ? 1 : objects::spec(*world.specs, BuildingKind::MainBase).radius;
        if (const auto pixel = eye.in_picture(place, height_m))
            markers.push_back({*pixel, side == world.local_side, is_robot, eye.radius_px(place, height_m, radius_m)});
    };
    bool has_hq = false;
    for (const ShownBuilding& building : world.buildings.list) {
        if (building.side != side || building.kind != BuildingKind::MainBase || !is_working(building)) continue;
        add(building.pos, building.ground_m, false);
        has_hq = true;
    }
    const SimSnapshot& snapshot = *world.snapshot;
    for (usize robot = 0; robot < snapshot.unit_pos.size() && !has_hq; ++robot)
        if (snapshot.unit_side[robot] == side && snapshot.unit_state[robot] != UnitState::Dead)
            return add(snapshot.unit_pos[robot], snapshot.ground_height[robot], true);
}

void add_route_labels(const World& world, const Projector& eye, std::vector<RouteLabel>& labels) {
    const auto add = [&](DVec3 target, u32 seconds) {
        if (const auto pixel = eye.in_picture(target, eye.terrain.height_at(target)))
            labels.push_back({*pixel, seconds});
    };
    for (const OrderMarker& marker : world.snapshot->markers)
        if (marker.side == world.local_side && marker.eta_s) add(marker.target, *marker.eta_s);
    for (const HopperView& hopper : world.snapshot->hoppers)
        if (hopper.side == world.local_side && hopper.state == HopperState::Flying)
            add(hopper.launch_to, saturate_cast<u32>(std::ceil(hopper.lands_in_s)));
}

Label side_caption(const App& app, const Canvas& canvas, Side side) {
    const World& world = *app.world;
    if (const auto& link = app.commanders->models[side]) return canvas.label(verbatim(link->model.short_name()));
    if (world.observer) return canvas.label(side == 0 ? "ИИ-КОМАНДИР 1" : "ИИ-КОМАНДИР 2");
    if (side == world.local_side) return canvas.label("ИГРОК");
    return canvas.label(world.match ? "СЕТЕВОЙ ПРОТИВНИК" : "ПРОТИВНИК");
}

SideSummary summary_of(const App& app, const Canvas& canvas, Side side) {
    const SimSnapshot& snapshot = *app.world->snapshot;
    const Resources& stock = snapshot.resources[side];
    const auto amount = [&](f32 total, usize store) {
        f32 stored = 0;
        for (const BuildingView& building : snapshot.buildings)
            if (building.side == side && is_working(building) && simulation::is_store(building.kind))
                stored += max(building.stores[store], 0.0f);
        return max(stored, total) + simulation::OVERDRAW; // or the bar would say less than what can be spent
    };
    return {side_caption(app, canvas, side),
            amount(stock.metal, STORED_METAL),
            amount(stock.regolith, STORED_REGOLITH),
            stock.energy,
            amount(stock.water, STORED_WATER),
            snapshot.power_balance[side],
            snapshot.alive[side]};
}

GameOverlayView overlay_view(const App& app, const Canvas& canvas) {
    const World& world = *app.world;
    const SimSnapshot& snapshot = *world.snapshot;
    const BuildingIndex building = world.selection.building.value_or(NO_INDEX);
    const bool robot = snapshot.selected.has_value(), local_player = !world.observer && !world.match;

    GameOverlayView view{summary_of(app, canvas, world.local_side),
                         summary_of(app, canvas, other_side(world.local_side))};
    view.ping_ms = match_ping_ms(app);
    if (snapshot.wave_countdown > 0) view.wave_in_s = snapshot.wave_countdown;
    view.hud_open = !app.ui.hud_collapsed;
    view.build_panel_open = app.ui.build_panel_open;
    view.bubbles = !app.ui.bubbles_hidden;
    view.bars = !app.ui.bars_hidden;
    view.follow = app.view.camera.altitude_m > FOLLOW_CEILING_M ? Follow::Unavailable
                  : app.ui.follow_selection                     ? Follow::On
                                                                : Follow::Off;
    view.commands = !world.observer;
    view.in_match = world.match.has_value();
    view.anything_selected = robot || building || world.selection.deposit;
    view.robot_selected = robot;
    view.can_drive = robot && local_player;
    view.can_demolish =
        local_player && building.in(snapshot.buildings) && snapshot.buildings[building].side == world.local_side;
    view.specs = world.specs->specs;
    if (world.build_mode) view.placing = world.build_mode->kind;
    view.marks = ground_marks(world, app.view);
    view.time_s = app.clock.animation_s();
    return view;
}

Selected selected_in(const World& world) {
    const Selection& selection = world.selection;
    return {selection.building.value_or(NO_INDEX),
            selection.deposit.value_or(NO_INDEX),
            world.local_side,
            !world.observer,
            world.match.has_value(),
            selection.choosing_hopper_target};
}

// Writing a card allocates, so the frames between two snapshots share one. It is translated as it is drawn.
const InfoPanel* current_card(World& world) {
    const Selected selected = selected_in(world);
    KeptCard& card = world.card;
    if (card.snapshot.lock() != world.snapshot || card.tick != world.snapshot->tick || card.selected != selected)
        card = {selection_panel(world), world.snapshot, world.snapshot->tick, selected};
    return card.panel ? &*card.panel : nullptr;
}

std::string result_text(const App& app, const Canvas& canvas, std::optional<Side> winner) {
    const World& world = *app.world;
    const PerSide<u32> alive = world.snapshot->alive;
    const u32 mine = alive[world.local_side], theirs = alive[other_side(world.local_side)];
    if (!winner) return fmt::format("НИЧЬЯ ПО ВРЕМЕНИ: {} ПРОТИВ {}", mine, theirs);
    if (world.observer) return "ПОБЕДА: " + verbatim(side_caption(app, canvas, *winner).text);
    const bool won = *winner == world.local_side;
    if (world.referee.result()->timed_out)
        return fmt::format("{} ПО ВРЕМЕНИ: {} ПРОТИВ {}", won ? "ПОБЕДА" : "ПОРАЖЕНИЕ", mine, theirs);
    return won ? "ПОБЕДА: ВСЕ ВАНТРЕЛЫ СОПЕРНИКА УНИЧТОЖЕНЫ" : "ПОРАЖЕНИЕ: ТВОИ ВАНТРЕЛЫ УНИЧТОЖЕНЫ";
}

} // namespace

std::optional<InfoPanel> selection_panel(const World& world) {
    return info_panel_text(*world.snapshot, *world.specs, selected_in(world));
}

GroundMarks ground_marks(const World& world, const ViewState& view) {
    const Projector eye{view.camera,
                        world.terrain(),
                        view.camera.view(view.aspect()),
                        {f32(view.viewport.width), f32(view.viewport.height)}};
    GroundMarks marks{selection_ring(world, eye)};
    for (const ShownBuilding& building : world.buildings.list)
        if (is_working(building) && !building.powered)
            if (const auto pixel = eye.in_picture(building.pos, building.ground_m)) marks.unpowered.push_back(*pixel);
    for (const Side side : BOTH_SIDES) add_hq_markers(world, eye, side, marks.headquarters);
    if (!world.observer) add_route_labels(world, eye, marks.routes);
    return marks;
}

HudOverlay hud_digits(const App& app) {
    const OrbitCamera& camera = app.view.camera;
    return {app.clock.rate_now, app.clock.rate_average, camera.altitude_m, degrees(longitude_of(camera.focus)),
            degrees(latitude_of(camera.focus))};
}

void lay_out_game(App& app, Canvas& canvas) {
    GameOverlayView view = overlay_view(app, canvas);
    view.panel = current_card(*app.world);
    draw_game_overlay(canvas, view);
    if (app.ui.hud_collapsed) return;
    draw_debug_stats(canvas, *app.world->snapshot);
    draw(canvas, hud_digits(app));
}

void lay_out_messages(App& app, Canvas& canvas) {
    World& world = *app.world;
    if (const auto& result = world.referee.result()) {
        const std::string text = result_text(app, canvas, result->winner);
        return draw(canvas, MessageView{text, tone_of_verdict(text)});
    }
    // In an upright window there is too little room beside the selection's card.
    const bool has_card = world.selection.building || world.selection.deposit || world.snapshot->selected;
    const f32 right = has_card && canvas.width > canvas.height ? info_panel_room(canvas).x : canvas.width;
    const auto banner = [&](std::string_view text, bool positive) {
        draw(canvas, BannerView{text, positive ? Tone::Positive : Tone::Alert, app.ui.build_panel_open, right});
    };
    // Why something did not do is told at once, not after the next that does.
    if (!app.notice.is_refusal()) {
        if (world.build_mode) return banner(world.build_mode->banner.message, world.build_mode->banner.valid);
        if (world.selection.rally_factory) return banner("УКАЖИ ТОЧКУ СПАВНА КЛИКОМ ПО ЗЕМЛЕ (ПКМ - ОТМЕНА)", true);
        if (world.selection.choosing_hopper_target) return banner("УКАЖИ ТОЧКУ ПЕРЕЛЕТА ХОППЕРА (ESC - ОТМЕНА)", true);
    }
    lay_out_notice(app, {.build_panel_open = app.ui.build_panel_open, .right = right});
}

} // namespace vantrel::hud
