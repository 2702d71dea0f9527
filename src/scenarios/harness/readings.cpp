#include "scenarios/harness/readings.h"

#include "base/sphere.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <type_traits>

namespace vantrel::scenario {
namespace {

using Json = nlohmann::json;

// Each leaves the field alone and gives false when the value is of another kind.
template <class T>
bool read(const Json& value, T& field) {
    const bool fits = std::is_same_v<T, bool>       ? value.is_boolean()
                      : std::is_integral_v<T>       ? value.is_number_unsigned()
                      : std::is_floating_point_v<T> ? value.is_number()
                                                    : value.is_string();
    if (fits) field = value.get<T>();
    return fits;
}

bool read(const Json& value, DVec3& direction) {
    DVec3 v;
    if (!value.is_array() || value.size() < 3 || !read(value[0], v.x) || !read(value[1], v.y) || !read(value[2], v.z))
        return false;
    direction = normalize_or(v, v);
    return true;
}

// Takes keys and fields in turn.
template <class T, class... Rest>
bool read_keys(const Json& object, const char* key, T& field, Rest&... rest) {
    const auto found = object.find(key);
    if (found == object.end() || !read(*found, field)) return false;
    if constexpr (sizeof...(rest) > 0) return read_keys(object, rest...);
    return true;
}

bool read_entry(const Json& entry, BuildingReading& b) {
    return read_keys(entry, "idx", b.idx, "kind", b.kind, "normal", b.normal, "operational", b.operational, "powered",
                     b.powered, "enabled", b.enabled, "store", b.store, "store2", b.store2, "feed_a", b.feed_a,
                     "feed_b", b.feed_b);
}

bool read_entry(const Json& entry, HopperReading& h) {
    if (u64 pad = 0; read_keys(entry, "pad_idx", pad)) h.pad_idx = pad;
    read_keys(entry, "refuel_kg_s", h.refuel_kg_s);
    return read_keys(entry, "normal", h.normal, "heading", h.heading, "alt_m", h.alt_m, "state", h.state, "fuel_kg",
                     h.fuel_kg, "passengers", h.passengers, "eta_s", h.eta_s, "pitch", h.pitch, "throttle", h.throttle,
                     "speed_mps", h.speed_mps, "vspeed_mps", h.vspeed_mps, "faction", h.faction);
}

bool read_entry(const Json& entry, UiElement& e) {
    return read_keys(entry, "id", e.id, "x0", e.x0, "y0", e.y0, "x1", e.x1, "y1", e.y1);
}

template <class T>
std::vector<T> read_entries(const Json& array) {
    std::vector<T> entries;
    for (usize i = 0; array.is_array() && i < array.size(); ++i) {
        T entry;
        if (!read_entry(array[i], entry)) break;
        entries.push_back(std::move(entry));
    }
    return entries;
}

Json parse(std::string_view text) { return Json::parse(text, nullptr, /*allow_exceptions=*/false); }

} // namespace

bool HopperReading::same_flight(const HopperReading& other) const {
    const auto close = [](f64 a, f64 b, f64 margin) { return std::abs(a - b) < margin; };
    return distance_m(normal, other.normal) < 0.01 && chord(heading, other.heading) < 1e-9 && state == other.state &&
           passengers == other.passengers && close(alt_m, other.alt_m, 0.01) && close(fuel_kg, other.fuel_kg, 0.01) &&
           close(eta_s, other.eta_s, 0.01) && close(pitch, other.pitch, 1e-4) &&
           close(throttle, other.throttle, 1e-4) && close(speed_mps, other.speed_mps, 0.01) &&
           close(vspeed_mps, other.vspeed_mps, 0.01);
}

const BuildingReading* StateReading::building_of_kind(std::string_view kind) const {
    const auto found = std::ranges::find(own_buildings, kind, &BuildingReading::kind);
    return found == own_buildings.end() ? nullptr : &*found;
}

std::optional<HopperReading> StateReading::first_hopper() const {
    return hoppers.empty() ? std::nullopt : std::optional(hoppers.front());
}

std::optional<StateReading> read_state(std::string_view json) {
    Json state = parse(json);
    StateReading s;
    if (!read_keys(state, "tick", s.tick, "units", s.units, "alive_player", s.alive_player, "alive_enemy",
                   s.alive_enemy, "alive_own", s.alive_own, "alive_other", s.alive_other, "selected", s.selected,
                   "buildings", s.buildings, "energy", s.energy, "metal", s.metal, "regolith", s.regolith, "water",
                   s.water, "power_balance", s.power_balance, "vantrel_built", s.vantrel_built))
        return std::nullopt;
    s.own_buildings = read_entries<BuildingReading>(state["own_buildings"]);
    s.hoppers = read_entries<HopperReading>(state["hoppers"]);
    return s;
}

std::vector<UiElement> read_ui_list(std::string_view json) { return read_entries<UiElement>(parse(json)); }

bool lacks_pad_buttons(std::string_view ui_list_json) {
    constexpr std::string_view BUTTONS[] = {"PadBoard", "PadFly", "PadUnload", "PadCockpit"};
    return std::ranges::all_of(BUTTONS, [&](std::string_view name) { return ui_list_json.find(name) == name.npos; });
}

usize count_rises(std::span<const f32> series) {
    usize rises = 0;
    for (usize i = 1; i < series.size(); ++i) rises += series[i] > series[i - 1] + 0.0001f;
    return rises;
}

} // namespace vantrel::scenario
