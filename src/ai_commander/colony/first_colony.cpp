#include "ai_commander/colony/manager.h"
#include "ai_commander/expansion/expeditions.h"

#include <algorithm>
#include <tuple>

namespace vantrel::ai_commander {
namespace {

constexpr f32 LEAST_FIRST_AMOUNT = 80;
constexpr f64 HOME_MARGIN_M = 100;
constexpr usize LISTED_DEPOSITS = 6;

struct Band {
    DVec3 centre;
    f64 nearest_m;
    f64 farthest_m;
};

bool first_site_ok(const AiVisibleDeposit& deposit, const Band& band, std::span<const DVec3> enemy) {
    return deposit.amount > LEAST_FIRST_AMOUNT && deposit.buildable && deposit.kind != DepositKind::Ice &&
           !closer_than(deposit.normal, band.centre, band.nearest_m) &&
           no_farther_than(deposit.normal, band.centre, band.farthest_m) &&
           !any_closer_than(enemy, deposit.normal, COLONY_RADIUS_M);
}

const AiVisibleDeposit* nearest_site(Decision& d, const Band& band) {
    const auto rank = [&](const AiVisibleDeposit& deposit) {
        return std::tuple(deposit.kind != DepositKind::Regolith, chord_squared(deposit.normal, band.centre),
                          deposit.cell);
    };
    const std::vector<DVec3> enemy = enemy_sites(d);
    const AiVisibleDeposit* best = nullptr;
    for (const AiVisibleDeposit& deposit : d.view.deposits) {
        if (first_site_ok(deposit, band, enemy) && (!best || rank(deposit) < rank(*best))) best = &deposit;
    }
    if (best) next_u32(d.ai.rng); // the number is unused, but recorded games depend on the draw
    return best;
}

void print_nearest_deposits(const Decision& d) {
    std::vector<std::pair<f64, f32>> listed;
    for (const AiVisibleDeposit& deposit : d.view.deposits) {
        listed.emplace_back(distance_m(d.ai.home, deposit.normal), deposit.amount);
    }
    std::ranges::sort(listed);
    listed.resize(min(listed.size(), LISTED_DEPOSITS));
    std::string text;
    for (const auto& [metres, amount] : listed) {
        text += fmt::format("{}({:#}, {:#})", text.empty() ? "" : ", ", metres, amount);
    }
    log::print("STARTDBG: видно залежей {} · ближайшие [{}]", d.view.deposits.size(), text);
}

Order settle_at(Decision& d, const AiVisibleDeposit& site) {
    AiCommander& ai = d.ai;
    const DVec3 goal = expedition_goal(ai, site.normal);
    ai.home_copy = goal;
    ai.colonies.push_back({.centre = goal, .deposit_centre = site.normal, .founded_tick = d.view.tick});
    serve(ai, 0);
    if (d.own.empty()) return {};

    const AiVisibleUnit* founder = *std::ranges::min_element(
        d.own, {}, [&](const AiVisibleUnit* robot) { return chord_squared(robot->normal, ai.home); });
    ai.last_expedition_robot = founder->id;
    return march(d, {founder->id}, goal);
}

Order look_further(Decision& d) {
    const u32 n = d.ai.look_around;
    Order look = look_at(d, spiral_point(d.ai.home, 2'000 + 1'000 * (n % 6), n), SEARCH_ALTITUDE_M);
    if (look) count_up(d.ai.look_around);
    return look;
}

} // namespace

Order found_first_colony(Decision& d) {
    AiCommander& ai = d.ai;
    ai.phase = AiPhase::Start;
    const bool at_home = ai.look_around == 0;
    if (!camera_high(d.view) || (at_home && !camera_over(d.view, ai.home, HOME_MARGIN_M))) {
        return look_at(d, at_home ? ai.home : d.view.camera.target, SEARCH_ALTITUDE_M);
    }
    if (!camera_settled(d.view)) return {};
    if (d.config.startdbg) print_nearest_deposits(d);

    const Band bands[] = {{ai.home, 0, 1'200}, {ai.home, 180, 6'000}, {d.view.camera.focus, 0, 6'500}};
    for (const Band& band : bands) {
        if (const AiVisibleDeposit* site = nearest_site(d, band)) return settle_at(d, *site);
    }
    return look_further(d);
}

} // namespace vantrel::ai_commander
