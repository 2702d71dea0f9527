#include "app/commands/queries.h"

#include "app/app.h"
#include "app/stand/stand.h"
#include "app/world/intake.h"
#include "app/world/planet_pack.h"
#include "bus/shapes_reply.h"
#include "bus/state_json.h"
#include "simulation/snapshot/snapshot.h"

namespace vantrel {
namespace {

SnapshotPtr latest_snapshot(const App& app) {
    return app.world ? app.world->host.latest_snapshot() : std::make_shared<SimSnapshot>();
}

Side own_side(const App& app) { return app.world ? app.world->local_side : 0; }

f64 lon(DVec3 place) { return degrees(longitude_of(place)); }
f64 lat(DVec3 place) { return degrees(latitude_of(place)); }

} // namespace

reply::Unit answer_query(const App& app, query::NearestFreeUnit) {
    const SnapshotPtr snapshot = latest_snapshot(app);
    const Side own = own_side(app);
    reply::Unit nearest;
    f64 least = INF;
    for (usize unit = 0; unit < snapshot->unit_pos.size(); ++unit) {
        const DVec3 place = snapshot->unit_pos[unit];
        const f64 distance = chord(place, app.view.camera.focus);
        if (snapshot->unit_side[unit] != own || snapshot->unit_state[unit] != UnitState::Idle || distance >= least)
            continue;
        least = distance;
        nearest = {unit, place, lon(place), lat(place)};
    }
    return nearest;
}

reply::Pose answer_query(const App& app, query::UnitPose asked) {
    const SnapshotPtr snapshot = latest_snapshot(app);
    if (!asked.id.in(snapshot->unit_pos)) return {};
    const DVec3 place = snapshot->unit_pos[asked.id];
    return {place, lon(place), lat(place), snapshot->terrain->height_at(place)};
}

reply::Camera answer_query(const App& app, query::CameraPose) {
    const OrbitCamera& camera = app.view.camera;
    if (!camera.pose) return {lon(camera.focus), lat(camera.focus), camera.altitude_m};
    const DVec3 place = normalize_or(camera.pose->eye, camera.focus);
    const f64 ground_m = app.world ? app.world->terrain().height_at(place) : camera.ground_m;
    return {lon(place), lat(place), max(length(camera.pose->eye) - PLANET_RADIUS_M - ground_m, 0.0)};
}

reply::Placement answer_query(const App& app, query::PlacementValid) {
    if (!app.world || !app.world->build_mode || !app.world->build_mode->ghost) return {false, "НЕТ ПРИЗРАКА"};
    return {app.world->build_mode->ghost->valid, app.world->build_mode->banner.message};
}

reply::Building answer_query(const App& app, const query::BuildingNear& asked) {
    const SnapshotPtr snapshot = latest_snapshot(app);
    const BuildingIndex nearest = nearest_building(*snapshot, asked.normal, asked.radius_m, std::nullopt);
    if (!nearest) return {};
    const BuildingView& building = snapshot->buildings[nearest];
    return {true, objects::spec(*app.world->specs, building.kind).title, building.state == BuildingState::Operational};
}

reply::Json answer_query(const App& app, query::State) { return {state_json(*latest_snapshot(app), own_side(app))}; }

reply::Json answer_query(const App& app, query::UiList) { return {to_json(app.menu.layout)}; }

reply::Units answer_query(const App& app, query::VisibleUnits asked) {
    const SnapshotPtr snapshot = latest_snapshot(app);
    const OrbitCamera& camera = app.view.camera;
    const f64 least_cosine = least_visible_cosine(camera.altitude_m);
    reply::Units visible;
    for (usize unit = 0; unit < snapshot->unit_pos.size(); ++unit) {
        const DVec3 place = snapshot->unit_pos[unit];
        const Side side = snapshot->unit_side[unit];
        if (snapshot->unit_state[unit] != UnitState::Dead && asked.side.value_or(side) == side &&
            dot(place, camera.focus) >= least_cosine)
            visible.units.push_back({unit, place, lon(place), lat(place), side});
    }
    return visible;
}

reply::MapSample answer_query(const App& app, const query::MapSample& asked) {
    if (!app.world || !app.world->pack || !is_direction(asked.direction)) return {};
    WorldPack& used = *app.world->pack;
    const auto values = used.sampler.sample(normalize(asked.direction), used.pack->max_lod(PackLayer::Height));
    if (!values) return {};
    const MaskValues& masks = values->masks;
    return {true,
            values->height_m,
            masks.slope,
            masks.buildability(),
            masks.ice_probability,
            masks.material_id,
            mars_layers::geology_unit_name(masks.material_id)};
}

reply::AiScreen answer_query(const App& app, query::AiScreen asked) {
    return {latest_snapshot(app)->kept_ai_views[asked.side == 0 ? 0 : 1]};
}

reply::Json answer_query(const App& app, const query::ViewerShapes& asked) {
    if (!app.stand->open) return {shapes_reply_json(asked)};
    const Phases& phases = app.stand->open->view.phases;
    BodyPhases shown{.ramp = phases[RAMP], .all_legs = phases[LEGS], .build = phases[BUILD]};
    shown.doors.fill(phases[DOORS]);
    return {shapes_reply_json(asked, shown)};
}

reply::Screenshot answer_query(App& app, const query::Screenshot& asked) {
    app.screenshot = {asked.path, false};
    return {asked.path};
}

} // namespace vantrel
