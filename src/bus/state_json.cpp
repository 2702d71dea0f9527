#include "bus/state_json.h"

#include "base/sphere.h"
#include "simulation/snapshot/snapshot.h"

#include <fmt/ranges.h>
#include <nlohmann/json.hpp>

namespace vantrel {
namespace {

constexpr f64 REPORTED_PAD_RANGE_M = 100;

std::string json_of(DVec3 v) { return fmt::format("[{:.12f},{:.12f},{:.12f}]", v.x, v.y, v.z); }

std::string building_json(usize index, const BuildingView& building) {
    const auto [store, store2, feed_a, feed_b] = building.stores;
    return fmt::format(R"({{"idx":{},"kind":"{}","normal":{},"operational":{},"powered":{},"enabled":{},)"
                       R"("store":{:.2f},"store2":{:.2f},"feed_a":{:.2f},"feed_b":{:.2f}}})",
                       index, name_of(building.kind), json_of(building.pos),
                       building.state == BuildingState::Operational, building.powered, building.enabled, store, store2,
                       feed_a, feed_b);
}

std::string pad_json(const SimSnapshot& snapshot, const HopperView& hopper) {
    for (usize i = 0; i < snapshot.buildings.size(); ++i) {
        const BuildingView& pad = snapshot.buildings[i];
        if (pad.kind == BuildingKind::LandingPad && pad.side == hopper.side &&
            is_within(pad.pos, hopper.pos, REPORTED_PAD_RANGE_M))
            return std::to_string(i);
    }
    return "null";
}

std::string hopper_json(const SimSnapshot& snapshot, const HopperView& hopper) {
    return fmt::format(R"({{"faction":{},"state":{},"normal":{},"heading":{},"alt_m":{:.2f},"fuel_kg":{:.2f},)"
                       R"("refuel_kg_s":{:.2f},"passengers":{},"eta_s":{:.2f},"pitch":{:.5f},"throttle":{:.5f},)"
                       R"("speed_mps":{:.2f},"vspeed_mps":{:.2f},"pad_idx":{}}})",
                       hopper.side, u32(hopper.state), json_of(hopper.pos), json_of(hopper.heading), hopper.altitude_m,
                       hopper.fuel_kg, hopper.refuel_kg_s, hopper.passengers, hopper.eta_s, hopper.pitch,
                       hopper.throttle, hopper.speed, hopper.vertical_speed, pad_json(snapshot, hopper));
}

} // namespace

std::string state_json(const SimSnapshot& snapshot, Side side) {
    std::vector<std::string> buildings, hoppers;
    for (usize i = 0; i < snapshot.buildings.size(); ++i)
        if (snapshot.buildings[i].side == side) buildings.push_back(building_json(i, snapshot.buildings[i]));
    for (const HopperView& hopper : snapshot.hoppers)
        if (hopper.side == side) hoppers.push_back(hopper_json(snapshot, hopper));
    const Resources& stock = snapshot.resources[side];
    return fmt::format(R"({{"tick":{},"units":{},"alive_player":{},"alive_enemy":{},"alive_own":{},"alive_other":{},)"
                       R"("selected":{},"buildings":{},"energy":{:.0f},"metal":{:.0f},"regolith":{:.0f},)"
                       R"("water":{:.2f},"power_balance":{:.0f},"vantrel_built":{},)"
                       R"("own_buildings":[{}],"hoppers":[{}]}})",
                       snapshot.tick, snapshot.unit_pos.size(), snapshot.alive[0], snapshot.alive[1],
                       snapshot.alive[side], snapshot.alive[other_side(side)], snapshot.selected_count,
                       snapshot.buildings.size(), stock.energy, stock.metal, stock.regolith, stock.water,
                       snapshot.power_balance[side], snapshot.vantrel_built[side], fmt::join(buildings, ","),
                       fmt::join(hoppers, ","));
}

} // namespace vantrel
