#pragma once

#include "ai_commander/decision.h"
#include "ai_commander/pulse.h"

namespace vantrel::ai_commander {

// A point so many metres east and north of the scene's origin.
inline DVec3 at(f64 east_m, f64 north_m = 0) {
    constexpr DVec3 ORIGIN{0, 0, 1};
    return offset_on_sphere(ORIGIN, {1, 0, 0}, {0, 1, 0}, angle_of_metres(east_m), angle_of_metres(north_m));
}

// Side 1's commander before a hand-made view. Everything put into the view is in sight, wherever the camera is.
struct Scene {
    AiCommander ai = create(42, 1);
    AiWorldView view{.tick = 20'000, .faction = 1, .resources = {250, 230}, .regolith_capacity = 230};
    SpecTable specs{objects::BUILDING_SPECS};
    SimConfig config;

    Scene() { put_camera(at(0), COLONY_ALTITUDE_M); }

    void put_camera(DVec3 point, f64 altitude_m) {
        view.camera = camera_view({0, point, point, altitude_m, altitude_m});
    }

    AiColony& add_colony(DVec3 centre) {
        ai.phase = AiPhase::Colony;
        ai.rotate_tick = ai.reset_tick = ~u64{0};
        return ai.colonies.emplace_back(AiColony{centre, point_on_ring(centre, 55, 0), view.tick});
    }

    void add_robots(u32 count, DVec3 place, UnitRole role = UnitRole::Free, Side side = 1) {
        for (u32 i = 0; i < count; ++i)
            view.units.push_back(
                {.id = static_cast<u32>(view.units.size()), .faction = side, .normal = place, .role = role});
        if (side == view.faction) view.vantrel_alive += count;
    }

    AiVisibleBuilding& add_building(BuildingKind kind, DVec3 place = at(0), Side side = 1) {
        const auto index = static_cast<u32>(view.buildings.size());
        return view.buildings.emplace_back(
            AiVisibleBuilding{.index = index, .kind = kind, .faction = side, .normal = place});
    }

    AiVisibleDeposit& add_deposit(DVec3 place, f32 amount = 500, DepositKind kind = DepositKind::Regolith) {
        const DepositCell cell{static_cast<i32>(view.deposits.size()), 0};
        return view.deposits.emplace_back(AiVisibleDeposit{cell, place, 10, kind, amount, amount, true});
    }

    // Runs one branch as a pulse would, with the view in memory.
    template <class Branch, class... Args>
    auto run(Branch branch, const Args&... args) {
        remember(ai.memory, view);
        Decision d{ai, view, specs, config};
        return branch(d, args...);
    }

    // One whole decision. The camera obeys at once, and the clock moves on to the next.
    std::vector<WorldCommand> decide() {
        std::vector<WorldCommand> commands = pulse(ai, view, specs, config);
        for (const WorldCommand& command : commands)
            if (const auto* look = std::get_if<cmd::AiCameraLook>(&command)) put_camera(look->focus, look->altitude_m);
        view.tick = ai.next_decision_tick;
        return commands;
    }

    // Decides until a command of that kind comes or the time is up.
    template <class Wanted>
    std::optional<Wanted> await(u64 ticks) {
        for (const u64 end = view.tick + ticks; view.tick < end;)
            for (const WorldCommand& command : decide())
                if (const auto* wanted = std::get_if<Wanted>(&command)) return *wanted;
        return {};
    }
};

template <class Wanted>
bool is(const Order& order) {
    return order && std::holds_alternative<Wanted>(*order);
}

// Throws, and so fails the test, when the order is another or none.
template <class Wanted>
Wanted as(const Order& order) {
    return std::get<Wanted>(order.value());
}

} // namespace vantrel::ai_commander
