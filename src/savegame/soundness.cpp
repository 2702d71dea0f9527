#include "savegame/soundness.h"

#include <algorithm>

namespace vantrel::savegame {
namespace {

// Far beyond any flight, and far below what would overflow its physics.
constexpr f64 MOST_ALTITUDE_M = 1e9, MOST_SPEED_M_S = 1e6;

bool is_sound_unit(const SavedUnit& unit) {
    return unit.side <= 1 && is_direction(unit.pos) && is_direction(unit.heading) &&
           unit.dest_kind <= Job::DeliverSubstance && unit.isru_substance <= Substance::Water &&
           unit.load_kind <= load_kind_of(Substance::Water);
}

bool is_sound_building(const SavedBuilding& building) {
    return building.side <= 1 && is_direction(building.pos) && is_direction(building.heading) &&
           (!building.rally || is_direction(*building.rally));
}

bool is_sound_hopper(const SavedHopper& hopper) {
    return hopper.side <= 1 && hopper.state <= HopperState::Crashed && is_direction(hopper.pos) &&
           is_direction(hopper.heading) && is_direction(hopper.launch_from) && is_direction(hopper.launch_to) &&
           std::abs(hopper.altitude_m) < MOST_ALTITUDE_M && length(hopper.velocity) < MOST_SPEED_M_S;
}

bool is_sound_commander(const std::optional<SavedCommander>& commander) {
    return !commander || ai_commander::is_sound(*commander);
}

} // namespace

bool is_sound(const SaveGame& save) {
    using std::ranges::all_of;
    return is_direction(save.origin.home) && is_direction(save.camera.focus) && all_of(save.units, is_sound_unit) &&
           all_of(save.buildings, is_sound_building) && all_of(save.hoppers, is_sound_hopper) &&
           all_of(save.ai_commanders, is_sound_commander);
}

} // namespace vantrel::savegame
