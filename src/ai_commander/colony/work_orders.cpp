#include "ai_commander/colony/work_orders.h"

#include "ai_commander/colony/build_order.h"
#include "ai_commander/colony/manager.h"

#include <algorithm>
#include <tuple>

namespace vantrel::ai_commander {
namespace {

using enum BuildingKind;

constexpr f32 LOAD = 40;
constexpr f32 IDLE_REGOLITH_RESERVE = 160;
constexpr u32 MOST_GATHERERS_PER_ORDER = 3;
constexpr usize DEPOSITS_IN_ROTATION = 3;
constexpr usize MOST_HELPERS = 2;

u32 whole_loads(f32 amount) { return saturate_cast<u32>(max(amount, 0.0f) / LOAD); }

bool has_store(const AiWorldView& view, DVec3 centre) {
    return std::ranges::any_of(view.buildings, [&](const AiVisibleBuilding& b) {
        return b.faction == view.faction && b.operational() &&
               (b.kind == MainBase || (b.kind == Warehouse && b.powered)) &&
               no_farther_than(b.normal, centre, COLONY_RADIUS_M);
    });
}

std::vector<const AiVisibleDeposit*> deposits_nearest_first(const AiWorldView& view, DVec3 centre) {
    std::vector<const AiVisibleDeposit*> found;
    for (const AiVisibleDeposit& deposit : view.deposits) {
        if (deposit.amount > LOAD && deposit.kind != DepositKind::Ice &&
            no_farther_than(deposit.normal, centre, COLONY_RADIUS_M)) {
            found.push_back(&deposit);
        }
    }
    std::ranges::sort(found, {}, [&](const AiVisibleDeposit* deposit) {
        return std::tuple(chord_squared(deposit->normal, centre), -deposit->amount, deposit->cell);
    });
    return found;
}

bool is_unfinished(const AiColony& colony, const AiWorldView& view) {
    return is_settled(colony, view) && has_all(colony, {MainBase}) &&
           !has_all(colony, {Reactor, Fabricator, Warehouse});
}

} // namespace

u32 wanted_carriers(f32 spare_regolith, u32 gatherers, u32 hands, u32 workshops) {
    const u32 most = min(max(hands, 2u) - 1, MOST_CARRIERS * workshops);
    return min(min(whole_loads(spare_regolith), most) + gatherers / 2, most);
}

Order staff_workshops(const Decision& d, DVec3 centre, Buildings buildings) {
    std::vector<const AiVisibleBuilding*> workshops;
    for (const AiVisibleBuilding& building : buildings) {
        if (building.kind == Fabricator && building.operational()) workshops.push_back(&building);
    }
    if (workshops.empty()) return {};
    std::ranges::sort(workshops, {}, &AiVisibleBuilding::index);

    const auto count = static_cast<u32>(workshops.size());
    const u32 hands = count_near(d, centre, roles::HANDS);
    const auto next = build_order_sequence(buildings, hands, 0);
    const f32 reserve = next ? objects::spec(d.specs, *next).regolith : IDLE_REGOLITH_RESERVE;
    const u32 wanted =
        wanted_carriers(d.view.resources.regolith - reserve, count_near(d, centre, roles::GATHERING), hands, count);
    for (u32 i = 0; i < count; ++i) {
        const u32 share = wanted / count + (i < wanted % count ? 1 : 0);
        if (workshops[i]->carriers != share) {
            return cmd::SetBuildingCarriers{.faction = d.view.faction, .idx = workshops[i]->index, .carriers = share};
        }
    }
    return {};
}

Order gather_order(Decision& d, DVec3 centre) {
    if (!has_store(d.view, centre)) return {};
    const u32 room = whole_loads(d.view.regolith_capacity - d.view.resources.regolith);
    const u32 gatherers = count_near(d, centre, roles::GATHERING);
    if (gatherers >= room) return {};

    Crew idle = robots_near(d, centre, roles::FREE);
    const auto deposits = deposits_nearest_first(d.view, centre);
    if (idle.empty() || deposits.empty()) return {};

    std::ranges::sort(idle, {}, &AiVisibleUnit::id);
    const auto* deposit = deposits[d.ai.gather_counter++ % min(deposits.size(), DEPOSITS_IN_ROTATION)];
    return cmd::GatherAt{.faction = d.view.faction,
                         .ids = ids_of(idle, min(room - gatherers, MOST_GATHERERS_PER_ORDER)),
                         .cell = deposit->cell,
                         .normal = deposit->normal};
}

Order help_unfinished_colony(const Decision& d, DVec3 centre) {
    const AiColony* neediest = nullptr;
    for (const AiColony& colony : d.ai.colonies) {
        if (!is_unfinished(colony, d.view)) continue;
        if (!neediest || colony.kinds_seen_tick < neediest->kinds_seen_tick) neediest = &colony;
    }
    if (!neediest || closer_than(neediest->centre, centre, COLONY_RADIUS_M)) return {};

    RobotList helpers = ids_of(robots_near(d, centre, roles::FREE), MOST_HELPERS);
    if (helpers.empty()) return {};
    d.note("ИИ-{}: {} свободных рук отправлены на помощь недостроенной колонии №{}", d.view.faction, helpers.size(),
           neediest - d.ai.colonies.data());
    return march(d, std::move(helpers), neediest->centre);
}

} // namespace vantrel::ai_commander
