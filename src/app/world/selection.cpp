#include "app/world/selection.h"

#include "base/sphere.h"
#include "simulation/snapshot/snapshot.h"

#include <utility>

namespace vantrel {
namespace {

constexpr f64 SAME_PLACE_M = 0.1;

// Neither buildings nor deposits move or overlap, so a place names one.
template <class Place, class Thing>
void follow(std::optional<Place>& index, const std::vector<Thing>& before, const std::vector<Thing>& now,
            DVec3 Thing::*place) {
    const std::optional<Place> old = std::exchange(index, std::nullopt);
    if (!old || !old->in(before)) return;
    for (usize i = 0; i < now.size() && !index; ++i)
        if (is_within(now[i].*place, before[*old].*place, SAME_PLACE_M)) index = Place(i);
}

} // namespace

void Selection::carry_over(const SimSnapshot& before, const SimSnapshot& now) {
    follow(building, before.buildings, now.buildings, &BuildingView::pos);
    follow(rally_factory, before.buildings, now.buildings, &BuildingView::pos);
    follow(deposit, before.deposits, now.deposits, &Deposit::normal);
}

} // namespace vantrel
