#include "models/objects.h"

#include "models/solids/building_parts.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <mutex>

namespace vantrel {
namespace {

// The editable numbers besides the radius, which alone is an f64.
constexpr std::pair<std::string_view, f32 BuildingSpec::*> FIELDS[] = {
    {"height", &BuildingSpec::height},
    {"metal", &BuildingSpec::metal},
    {"regolith", &BuildingSpec::regolith},
    {"build_time", &BuildingSpec::build_time},
    {"health", &BuildingSpec::health},
    {"power_produce", &BuildingSpec::power_produce},
    {"power_consume", &BuildingSpec::power_consume},
    {"capacity", &BuildingSpec::capacity},
    {"regolith_produce", &BuildingSpec::regolith_produce},
    {"metal_produce", &BuildingSpec::metal_produce},
    {"vantrel_period", &BuildingSpec::vantrel_period},
};

f32 BuildingSpec::*find_field(std::string_view name) {
    for (const auto& [known, member] : FIELDS) {
        if (known == name) return member;
    }
    return nullptr;
}

// Commands can carry any number. Placement searches the ground as far as the largest radius, so a wild one would stop
// the world for hours.
bool is_usable(std::string_view name, f32 value) {
    constexpr f32 LARGEST_SIZE_M = 500;
    if (name == "radius" || name == "height") return value > 0 && value <= LARGEST_SIZE_M;
    return value >= 0 && std::isfinite(value);
}

bool set_field(BuildingSpec& spec, std::string_view name, f32 value) {
    if (name == "radius") {
        spec.radius = value;
        return true;
    }
    const auto member = find_field(name);
    if (member) spec.*member = value;
    return member != nullptr;
}

void measure(SpecTable& table, BuildingKind kind) {
    table.models[index_of(kind)] = mesh::measure_kind(table.specs[index_of(kind)]);
    table.widest_radius = std::ranges::max(table.specs, {}, &BuildingSpec::radius).radius;
}

SpecTablePtr measure_built_in_table() {
    SpecTable table;
    table.specs = objects::BUILDING_SPECS;
    for (const BuildingSpec& spec : table.specs) measure(table, spec.kind);
    return std::make_shared<const SpecTable>(std::move(table));
}

struct EditedTable {
    std::mutex mutex;
    SpecTablePtr table = objects::built_in_specs();
    std::atomic<u64> generation = 0;

    // The table goes first: whoever sees the new generation must get the new values.
    void replace(SpecTable next) {
        next.generation = table->generation + 1;
        table = std::make_shared<const SpecTable>(std::move(next));
        generation = table->generation;
    }
};

EditedTable& edited() {
    static EditedTable instance;
    return instance;
}

} // namespace

std::optional<f32> BuildingSpec::field(std::string_view name) const {
    if (name == "radius") return static_cast<f32>(radius);
    const auto member = find_field(name);
    return member ? std::optional(this->*member) : std::nullopt;
}

namespace objects {

const SpecTablePtr& built_in_specs() {
    static const SpecTablePtr table = measure_built_in_table();
    return table;
}

SpecTablePtr current_specs() {
    const std::scoped_lock lock(edited().mutex);
    return edited().table;
}

u64 spec_generation() { return edited().generation; }

bool set_spec_field(BuildingKind kind, std::string_view name, f32 value) {
    const std::scoped_lock lock(edited().mutex);
    SpecTable next = *edited().table;
    BuildingSpec& changed = next.specs[index_of(kind)];
    if (!is_usable(name, value) || !set_field(changed, name, value)) return false;
    measure(next, kind);
    edited().replace(std::move(next));
    return true;
}

void clear_spec_overrides() {
    const std::scoped_lock lock(edited().mutex);
    edited().replace(*built_in_specs());
}

} // namespace objects
} // namespace vantrel
