#include "scenarios/harness/steps.h"

#include "base/files.h"
#include "base/sphere.h"

namespace vantrel::scenario {

std::optional<std::string> make_folder(const Context& s) {
    std::error_code error;
    std::filesystem::create_directories(files::path_from_utf8(s.folder), error);
    return error ? std::optional(error.message()) : std::nullopt;
}

void prepare_folder(Context& s, std::initializer_list<std::string_view> old_files) {
    if (const auto error = make_folder(s)) s.fail("не создана папка кадров: {}", *error);
    std::error_code ignored;
    for (const std::string_view name : old_files)
        std::filesystem::remove(files::path_from_utf8(fmt::format("{}/{}", s.folder, name)), ignored);
}

Script picture(Context& s, std::string file_name) {
    s.shot(file_name);
    co_await picture_written();
}

void show(Context& s, DVec3 focus, f64 altitude_m) {
    s.look_at(focus, altitude_m);
    s.drain();
}

bool is_camera_at(Context& s, f64 altitude_m, f64 tolerance_m) {
    return std::abs(s.ask(query::CameraPose{}).altitude_m - altitude_m) <= tolerance_m;
}

std::vector<u32> live_units(const Context& s, Side side) {
    const SimSnapshot& world = s.snapshot();
    std::vector<u32> units;
    for (u32 unit = 0; unit < world.unit_pos.size(); ++unit)
        if (world.unit_side[unit] == side && world.unit_state[unit] != UnitState::Dead) units.push_back(unit);
    return units;
}

bool anyone_is(const Context& s, Activity activity) {
    const SimSnapshot& world = s.snapshot();
    for (usize unit = 0; unit < world.unit_pos.size(); ++unit)
        if (world.unit_activity[unit] == activity && world.unit_state[unit] != UnitState::Dead) return true;
    return false;
}

const BuildingView* finished_building(const Context& s, BuildingKind kind) {
    for (const BuildingView& building : s.snapshot().buildings)
        if (building.kind == kind && building.side == 0 && building.state == BuildingState::Operational)
            return &building;
    return nullptr;
}

BuildingIndex index_of(const Context& s, const BuildingView* building) {
    return building ? BuildingIndex(building - s.snapshot().buildings.data()) : BuildingIndex{};
}

const BuildingView* building_at(const Context& s, DVec3 place) {
    const BuildingIndex index = nearest_building(s.snapshot(), place, 1, std::nullopt);
    return index ? &s.snapshot().buildings[index] : nullptr;
}

} // namespace vantrel::scenario
