#pragma once

#include "ai_commander/camera.h"
#include "ai_commander/commander.h"
#include "ai_commander/geometry.h"
#include "base/log.h"
#include "models/objects.h"
#include "vocabulary/command.h"
#include "vocabulary/config.h"

#include <limits>
#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace vantrel::ai_commander {

// A colony is what lies this close to its centre.
inline constexpr f64 COLONY_RADIUS_M = 260;

using Order = std::optional<WorldCommand>;
using Crew = std::vector<const AiVisibleUnit*>;
using Buildings = std::span<const AiVisibleBuilding>;

// The side's robots: those in the camera's circle, then those beyond it.
Crew own_units(const AiWorldView& view);

// What every branch of one decision works with.
struct Decision {
    AiCommander& ai;
    const AiWorldView& view;
    const SpecTable& specs;
    const SimConfig& config;
    const Crew own = own_units(view);
    std::vector<WorldCommand> queued_commands; // issued ahead of the branch's own command

    // A line of the commander's diary, written only while it is being debugged.
    template <class... Args>
    void note(fmt::format_string<Args...> format, Args&&... args) const {
        if (config.aidbg) {
            log::info("qorv::simulation::ai_commander", format, std::forward<Args>(args)...);
        }
    }
};

// Every camera move goes through here: none during the cooldown, none to where it already goes.
Order look_at(Decision& d, DVec3 point, f64 altitude_m);

// True at most once in `period` ticks.
inline bool take_turn(u64& due_tick, const AiWorldView& view, u64 period) {
    if (view.tick < due_tick) return false;
    due_tick = view.tick + period;
    return true;
}

template <class Counter>
void count_up(Counter& counter) {
    counter = saturating_add(counter, 1);
}

WorldCommand march(const Decision& d, RobotList ids, DVec3 target);

class RoleSet {
public:
    constexpr RoleSet(std::initializer_list<UnitRole> roles) {
        for (const UnitRole role : roles) bits_ |= 1u << static_cast<u32>(role);
    }
    constexpr bool has(UnitRole role) const { return (bits_ >> static_cast<u32>(role) & 1) != 0; }

private:
    u32 bits_ = 0;
};

namespace roles {
using enum UnitRole;
inline constexpr RoleSet FREE = {Free};
inline constexpr RoleSet GATHERING = {Gathering};
inline constexpr RoleSet SPARE = {Free, Gathering};
inline constexpr RoleSet HANDS = {Free, Gathering, Carrier, Building};
inline constexpr RoleSet WORKFORCE = {Free, Gathering, Carrier, Building, Moving};
inline constexpr RoleSet ANY = {Free, Gathering, Carrier, Building, Moving, Fighting, Avatar};
} // namespace roles

// The side's robots of those roles in the colony around `centre`, in list order.
Crew robots_near(const Decision& d, DVec3 centre, RoleSet wanted);
u32 count_near(const Decision& d, DVec3 centre, RoleSet wanted);

// The ids of the first `limit` robots.
RobotList ids_of(const Crew& robots, usize limit = std::numeric_limits<usize>::max());

// Free robots of the side in the camera's circle.
u32 idle_in_view(const AiWorldView& view);

// The side's buildings in the view that belong to the colony around `centre`.
std::vector<AiVisibleBuilding> colony_buildings(const AiWorldView& view, DVec3 centre);

bool enemy_building_in_view(const AiWorldView& view, DVec3 centre);

// Where the other side's buildings were last seen.
std::vector<DVec3> enemy_sites(const Decision& d);

bool any_closer_than(std::span<const DVec3> points, DVec3 point, f64 metres);

std::string attention_text(const AiCommander& ai);

} // namespace vantrel::ai_commander
