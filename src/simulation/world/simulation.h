#pragma once

#include "base/random.h"
#include "planet/deposit.h"
#include "simulation/navigation/move_group.h"
#include "simulation/world/boxed.h"
#include "simulation/world/building_map.h"
#include "simulation/world/faction.h"
#include "simulation/world/port.h"
#include "simulation/world/robots.h"
#include "simulation/world/scratch.h"
#include "simulation/world/statistics.h"
#include "vocabulary/config.h"
#include "vocabulary/hopper.h"
#include "vocabulary/match.h"

#include <map>
#include <string_view>

namespace vantrel {

struct AiCommander;
struct AiWorldView;
namespace objects {
struct SpecTable;
}
struct Terrain;

struct Colonies {
    std::vector<Building> buildings;
    std::vector<f32> building_damage_taken; // in this tick, per building
    std::vector<Hopper> hoppers;
    PerSide<FactionState> sides;
    PerSide<DVec3> side_home{UNSET_PLACE, UNSET_PLACE}; // stands in for a missing MainBase
    PerSide<Refusal> last_refusal;
    PerSide<u32> gave_up_count{};
    ColonyId colony_counter = 0; // the last id handed out
    bool side1_economy = false;
    f32 hydrogen_made = 0;
    f32 methane_made = 0;
    f32 fuel_made = 0;

    VANTREL_FIELDS(buildings, building_damage_taken, hoppers, sides, side_home, last_refusal, gave_up_count,
                   colony_counter, side1_economy, hydrogen_made, methane_made, fuel_made)
};

struct Ports {
    std::vector<Port> ports;
    PerSide<PortRanges> port_ranges;
    std::vector<u16> port_waiting;
    std::vector<u8> port_busy;
    std::vector<PortQueue> port_queues;
    std::vector<u32> port_round_robin;

    VANTREL_FIELDS(ports, port_ranges, port_waiting, port_busy, port_queues, port_round_robin)
};

// What was left of a deposit when it was last worked.
struct DepositChange {
    f32 amount = 0;
    u64 tick = 0;

    VANTREL_FIELDS(amount, tick)
};

struct Deposits {
    std::vector<Deposit> deposits;
    std::map<DepositCell, DepositChange> deposit_changes;
    u64 deposit_generation = 0; // counts the replacements of the list
    u64 deposit_seed = 0;

    VANTREL_FIELDS(deposits, deposit_changes, deposit_generation, deposit_seed)
};

struct Navigation {
    std::vector<Obstacle> obstacles; // the start obstacles, then the building obstacles
    std::vector<Obstacle> start_obstacles;
    std::vector<Obstacle> building_obstacles;      // footprints of buildings and landed hoppers
    std::vector<Obstacle> building_part_obstacles; // hopper legs
    std::optional<u64> rock_field;                 // the seed of the rocks; none: no rocks
    std::vector<MoveGroup> groups;                 // by ascending id
    GroupId group_counter = 1;                     // the next id

    VANTREL_FIELDS(obstacles, start_obstacles, building_obstacles, building_part_obstacles, rock_field, groups,
                   group_counter)
};

struct Match {
    u64 seed = 0;
    u64 tick = 0; // completed steps
    Pcg rng;      // every random decision of the world, in tick order
    bool at_war = false;
    PerSide<bool> stance_aggressive{true, true};
    bool match_mode = false; // a symmetric match, watched for its verdict
    bool both_seen = false;  // both sides have had live robots at one time
    std::optional<Verdict> verdict;

    VANTREL_FIELDS(seed, tick, rng, at_war, stance_aggressive, match_mode, both_seen, verdict)
};

struct ScriptedEnemy {
    bool scripted_enemy = false;
    bool enemy_factory_seen = false;
    u8 enemy_build_stage = 0; // how many of its sites it has founded
    bool enemy_waves = false;
    bool wave_attacking = false;
    u64 enemy_wave_tick = 0; // of the next wave
    DVec3 enemy_gate = UNSET_PLACE;
    DVec3 enemy_rally = UNSET_PLACE;
    DVec3 enemy_base = UNSET_PLACE;
    DVec3 wave_attack_target = UNSET_PLACE;

    VANTREL_FIELDS(scripted_enemy, enemy_factory_seen, enemy_build_stage, enemy_waves, wave_attacking, enemy_wave_tick,
                   enemy_gate, enemy_rally, enemy_base, wave_attack_target)
};

// What a side's player has selected, and what its camera has seen.
struct PrivateView {
    PerRobot<u8> unit_selected;
    PerSide<AiCamera> ai_cameras;
    PerSide<bool> ai_view_wanted{};
    PerSide<AiSiteGrid> ai_site_grids;
    std::map<DepositCell, f32> site_scores; // of the deposits that an AI camera has had time to judge

    VANTREL_FIELDS(unit_selected, ai_cameras, ai_view_wanted, ai_site_grids, site_scores)
};

struct Commanders {
    PerSide<Boxed<AiCommander>> ai_commanders;

    VANTREL_FIELDS(ai_commanders)
};

// The state on which two machines must agree.
struct SharedWorld : Match, Robots, Colonies, Ports, Deposits, Navigation, ScriptedEnemy, Commanders {
    VANTREL_FIELD_GROUPS(Match, Robots, Colonies, Ports, Deposits, Navigation, ScriptedEnemy, Commanders)
};

// The whole game world of both sides, as one value. Its base classes are its state; its own members are what it is
// given and what is only watched.
struct Simulation : SharedWorld, PrivateView {
    VANTREL_FIELD_GROUPS(SharedWorld, PrivateView)

    SimConfig config;
    WorldOrigin origin;
    std::shared_ptr<const Terrain> terrain;
    std::shared_ptr<const objects::SpecTable> specs;
    f64 (*profiling_clock_ms)() = [] { return 0.0; }; // read only to fill `tick_timing`

    BuildingMap building_map; // follows `buildings`
    PerSide<std::shared_ptr<const AiWorldView>> kept_ai_views;
    TickCounters counters;      // of the running tick
    TickCounters tick_counters; // of the last one
    TickTiming tick_timing;
    Scratch scratch;
};

namespace simulation {

inline constexpr std::string_view LOG_TARGET = "qorv::simulation";

} // namespace simulation
} // namespace vantrel
