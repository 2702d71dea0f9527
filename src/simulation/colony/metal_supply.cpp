#include "simulation/colony/metal_supply.h"

#include "base/scalar.h"
#include "simulation/colony/building_commands.h"
#include "simulation/colony/power.h"

#include <algorithm>
#include <cmath>

namespace vantrel::simulation {
namespace {

using enum BuildingKind;
using Kinds = std::vector<BuildingKind>;

// What is missing for a workshop that works.
struct Need {
    f32 metal = 0;
    bool workshop = false;
    std::optional<BuildingKind> power; // its source
};

// How much power the first workshop lacks, once all that is owned stands and is switched on.
f32 lack_of_power(const SpecTable& specs, const Kinds& owned) {
    const BuildingSpec& workshop = objects::spec(specs, Fabricator);
    std::vector<objects::PowerEntry> grid;
    f32 lack = workshop.power_consume;
    for (const BuildingKind kind : owned) {
        const BuildingSpec& spec = objects::spec(specs, kind);
        grid.push_back({spec.power_produce, spec.power_consume, spec.power_priority});
        lack -= spec.power_produce;
        if (spec.power_priority > workshop.power_priority) lack += spec.power_consume;
    }
    const std::vector<bool> served = objects::share_power(grid);
    for (usize i = 0; i < owned.size(); ++i)
        if (owned[i] == Fabricator && served[i]) return 0;
    return max(lack, 1.0f);
}

// A reactor is the better source, but a second HQ is the cheaper one.
Need need_of(const SpecTable& specs, Kinds owned, f32 metal) {
    Need need;
    if (!std::ranges::count(owned, Fabricator)) {
        need = {.metal = objects::spec(specs, Fabricator).metal, .workshop = true};
        owned.push_back(Fabricator);
    }
    const f32 lack = lack_of_power(specs, owned);
    if (lack == 0) return need;
    const auto price_of = [&](BuildingKind source) {
        const BuildingSpec& spec = objects::spec(specs, source);
        return spec.metal * std::ceil(lack / max(spec.power_produce, 1.0f));
    };
    const f32 reactor = price_of(Reactor), headquarters = price_of(MainBase);
    const bool takes_reactor = reactor <= headquarters || need.metal + reactor <= metal;
    need.power = takes_reactor ? Reactor : MainBase;
    need.metal += takes_reactor ? reactor : headquarters;
    return need;
}

f32 shortage(const SpecTable& specs, Kinds owned, f32 metal) {
    return max(need_of(specs, std::move(owned), metal).metal - metal, 0.0f);
}

std::string_view advice(const Need& need) {
    if (!need.power) return "СНАЧАЛА ЦЕХ - БЕЗ НЕГО НЕ БУДЕТ МЕТАЛЛА";
    if (need.power == Reactor)
        return need.workshop ? "СНАЧАЛА РЕАКТОР И ЦЕХ - БЕЗ НИХ НЕ БУДЕТ МЕТАЛЛА"
                             : "СНАЧАЛА РЕАКТОР - ЦЕХУ НЕ ХВАТИТ ЭНЕРГИИ";
    return need.workshop ? "СНАЧАЛА ЕЩЁ ОДИН ШТАБ И ЦЕХ - БЕЗ НИХ НЕ БУДЕТ МЕТАЛЛА"
                         : "СНАЧАЛА ЕЩЁ ОДИН ШТАБ - ЦЕХУ НЕ ХВАТИТ ЭНЕРГИИ";
}

} // namespace

std::optional<std::string_view> spending_refusal(const SpecTable& specs, std::span<const BuildingKind> owned, f32 metal,
                                                 BuildingKind wanted) {
    if (!std::ranges::count(owned, MainBase)) return {}; // it comes before all else
    const Kinds now(owned.begin(), owned.end());
    Kinds then = now;
    then.push_back(wanted);
    const f32 price = objects::spec(specs, wanted).metal, left = metal - price;
    if (shortage(specs, then, left) <= shortage(specs, now, metal) + OVERDRAW) return {};
    Need need = need_of(specs, now, metal);
    if (need.metal == 0) need = need_of(specs, then, metal);
    if (need.metal == 0) return {}; // metal will come, he only has to wait
    const f32 purse = metal + OVERDRAW;
    if (price > purse && need.metal > purse) return {}; // he can pay for neither
    return advice(need);
}

std::optional<BuildingKind> worth_demolishing(const SpecTable& specs, std::span<const BuildingKind> owned, f32 metal) {
    metal += OVERDRAW;
    std::optional<BuildingKind> best;
    f32 least = shortage(specs, {owned.begin(), owned.end()}, metal);
    if (least == 0) return {};
    for (usize i = 0; i < owned.size(); ++i) {
        if (owned[i] == MainBase) continue;
        Kinds rest(owned.begin(), owned.end());
        rest.erase(rest.begin() + std::ptrdiff_t(i));
        const f32 left =
            shortage(specs, std::move(rest), metal + BUILDING_REFUND * objects::spec(specs, owned[i]).metal);
        if (left >= least) continue;
        least = left;
        best = owned[i];
    }
    return best;
}

} // namespace vantrel::simulation
