#pragma once

#include "base/vec.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// The JSON replies of the bus, parsed into plain records, so that no script needs the JSON library.
namespace vantrel::scenario {

struct BuildingReading {
    u64 idx = 0;
    std::string kind; // "MainBase"
    DVec3 normal;
    bool operational = false, powered = false, enabled = false;
    f32 store = 0, store2 = 0, feed_a = 0, feed_b = 0;
};

struct HopperReading {
    static constexpr u8 ON_PAD = 0, FLYING = 1;

    // Alike in all but the pad and the side, to within what the state's text can tell apart.
    bool same_flight(const HopperReading& other) const;

    std::optional<u64> pad_idx;
    DVec3 normal, heading;
    f64 alt_m = 0;
    u8 state = 0;
    f32 fuel_kg = 0, refuel_kg_s = 0;
    u32 passengers = 0;
    f32 eta_s = 0, pitch = 0, throttle = 0, speed_mps = 0, vspeed_mps = 0;
    u8 faction = 0;
};

struct StateReading {
    // The first of the side's buildings of this kind, or null.
    const BuildingReading* building_of_kind(std::string_view kind) const;
    std::optional<HopperReading> first_hopper() const;

    u64 tick = 0;
    u64 units = 0, alive_player = 0, alive_enemy = 0, alive_own = 0, alive_other = 0, selected = 0, buildings = 0;
    f64 energy = 0, metal = 0, regolith = 0, water = 0, power_balance = 0;
    u64 vantrel_built = 0;
    std::vector<BuildingReading> own_buildings;
    std::vector<HopperReading> hoppers; // up to the first that cannot be read
};

// In pixels from the top left.
struct UiElement {
    std::string id; // "MenuPlay", "SaveLoadSlot(3)"
    f32 x0 = 0, y0 = 0, x1 = 0, y1 = 0;
};

// None when the text is not a whole state.
std::optional<StateReading> read_state(std::string_view json);
std::vector<UiElement> read_ui_list(std::string_view json);

// Of the text of a UiList reply.
bool lacks_pad_buttons(std::string_view ui_list_json);

// How often a value is noticeably above the one before it.
usize count_rises(std::span<const f32> series);

} // namespace vantrel::scenario
