#include "scenarios/shot/cameras.h"

#include "base/env.h"
#include "base/log.h"

#include <algorithm>
#include <ranges>

namespace vantrel::shot {
namespace {

constexpr std::string_view DEPOSIT_NAMES[] = {"Regolith", "Ore", "Ice"};

std::vector<f64> numbers_of(const char* variable) {
    const std::string list = env::get(variable).value_or("");
    std::vector<f64> numbers;
    for (const std::string_view part : text::split(list, ','))
        if (const auto number = text::parse<f64>(text::trim(part)); number && std::abs(*number) < 1e12)
            numbers.push_back(*number);
    return numbers;
}

std::optional<DepositKind> wanted_deposit_kind() {
    for (usize kind = 0; kind < std::size(DEPOSIT_NAMES); ++kind)
        if (env::get("QORV_DEPKIND") == text::ascii_lower(DEPOSIT_NAMES[kind])) return DepositKind(kind);
    return std::nullopt;
}

} // namespace

void place_camera(Stage& stage) {
    DVec3& focus = stage.camera.focus;
    stage.hover_by_default_at(stage.camera.altitude_m);
    if (const auto place = numbers_of("QORV_FOCUS"); place.size() == 2)
        focus = from_lon_lat(radians(place[0]), radians(place[1]));
    if (const auto pan = numbers_of("QORV_PAN"); pan.size() == 2) focus = point_beside(focus, pan[0], pan[1]);
}

void look_at_deposit(Stage& stage) {
    if (!env::is_set("QORV_DEPDBG")) return;
    const std::vector<Deposit>& deposits = stage.sim.deposits;
    const auto kind = wanted_deposit_kind();
    auto wanted = deposits | std::views::filter([kind](const Deposit& one) { return !kind || one.kind == kind; });
    const auto nearest = std::ranges::min_element(
        wanted, {}, [&](const Deposit& one) { return chord_squared(one.normal, stage.camera.focus); });
    if (nearest == wanted.end()) return log::print("QORV_DEPDBG: залежей в поле нет ({} всего)", deposits.size());
    stage.camera.focus = nearest->normal;
    log::print("QORV_DEPDBG: камера наведена на залежь {} (всего {} в поле)", DEPOSIT_NAMES[usize(nearest->kind)],
               deposits.size());
}

void look_at_sky(Stage& stage) {
    if (!env::is_set("QORV_SKYCAM")) return;
    const std::vector<f64> angles = numbers_of("QORV_SKYCAM");
    const f64 bearing = angles.empty() ? 0 : angles[0], pitch = angles.size() < 2 ? 6 : angles[1];
    OrbitCamera& camera = stage.camera;
    // The mean height around the focus may lie under the ground.
    camera.ground_m = stage.terrain().height_at(camera.focus);
    camera.pose =
        ViewPose::standing(camera.focus, bearing_at(camera.focus, bearing), camera.ground_m, 0, f32(radians(pitch)));
}

} // namespace vantrel::shot
