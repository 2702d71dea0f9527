#include "simulation/logistics/workshops.h"

#include "base/log.h"
#include "models/objects.h"
#include "simulation/logistics/jobs.h"
#include "simulation/world/buildings.h"
#include "simulation/world/unit_task.h"

#include <algorithm>
#include <functional>

namespace vantrel::simulation {
namespace {

WorkshopIndex workshop_at(const std::vector<DVec3>& workshops, DVec3 position) {
    const auto found = std::ranges::find_if(workshops, [&](DVec3 other) { return chord(other, position) < 1e-6; });
    return found == workshops.end() ? WorkshopIndex{} : WorkshopIndex{found - workshops.begin()};
}

// The crew of a workshop that is gone keep their loads, and drop them off as any idle robot does.
void follow_workshops(Simulation& sim, Side side, const std::vector<DVec3>& old_places) {
    const auto moved = [&](WorkshopIndex old) {
        return old.in(old_places) ? workshop_at(sim.sides[side].workshops, old_places[old]) : WorkshopIndex{};
    };
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!sim.unit_workshop_slot[unit] || sim.unit_side[unit] != side) continue;
        sim.unit_workshop_slot[unit] = moved(sim.unit_workshop_slot[unit]);
        if (!sim.unit_workshop_slot[unit])
            set_unit_job(sim, unit, Job::None);
        else if (rule_of(sim.unit_dest_kind[unit]).place == Place::Workshop)
            sim.unit_dest_index[unit] = moved(sim.unit_dest_index[unit]).value;
    }
}

template <class T, class Make>
void remake(std::vector<T>& list, std::span<const Workshop> workshops, Make make) {
    std::vector<T> made;
    for (const Workshop& workshop : workshops) made.push_back(std::invoke(make, workshop));
    list = std::move(made);
}

} // namespace

void set_workshops(Simulation& sim, Side side, std::span<const Workshop> workshops) {
    FactionState& faction = sim.sides[side];
    const std::vector<DVec3> old_places = faction.workshops;
    for (std::vector<f32>* kept : {&faction.workshop_progress, &faction.workshop_regolith, &faction.workshop_metal})
        remake(*kept, workshops, [&](const Workshop& workshop) {
            const WorkshopIndex old = workshop_at(old_places, normalize(workshop.position));
            return old.in(*kept) ? (*kept)[old] : 0.0f;
        });
    remake(faction.workshops, workshops, [](const Workshop& workshop) { return normalize(workshop.position); });
    remake(faction.workshop_enabled, workshops, &Workshop::working);
    remake(faction.workshop_crew, workshops, &Workshop::crew);
    remake(faction.workshop_buildings, workshops, &Workshop::building);
    std::vector<HqSite> hqs;
    collect_operational_hqs(sim.buildings, side, hqs);
    remake(faction.workshop_colonies, workshops,
           [&](const Workshop& workshop) { return nearest_colony(hqs, normalize(workshop.position)); });
    faction.workshop_sites =
        oriented_sites(faction.workshops, objects::spec(*sim.specs, BuildingKind::Fabricator).radius);
    follow_workshops(sim, side, old_places);
}

void release_staff(Simulation& sim, RobotIndex unit) {
    sim.unit_workshop_slot[unit] = NO_INDEX;
    sim.unit_load[unit] = 0;
    sim.has_move[unit] = false;
    set_unit_job(sim, unit, Job::None);
    end_port_visit(sim, unit);
}

void release_reserve_staff(Simulation& sim, Side side) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!sim.leave_after_delivery[unit] || sim.unit_side[unit] != side) continue;
        if (is_alive(sim, unit) && is_loaded(sim, unit)) continue;
        sim.leave_after_delivery[unit] = false;
        if (!is_alive(sim, unit)) continue;
        if (sim.unit_workshop_slot[unit]) release_staff(sim, unit);
        reset_unit_task(sim, unit);
        sim.unit_gathering[unit] = false;
        log::debug(LOG_TARGET, "Вантрела #{} (сторона {}) сдала груз и вышла из штата здания", unit, side);
    }
}

} // namespace vantrel::simulation
