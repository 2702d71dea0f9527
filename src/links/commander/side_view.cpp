#include "links/commander/side_view.h"

#include "base/aoi.h"
#include "base/sphere.h"
#include "simulation/snapshot/snapshot.h"

#include <algorithm>

namespace vantrel::links {
namespace {

constexpr u8 FOG_LEVEL = 15;
constexpr f64 PAD_REACH_M = 100;
constexpr usize MOST_DEPOSITS = 8;

// The places from which a side looks, in cells that are halved until each holds a few. A question skips every cell
// whose box is out of sight, so it costs little whether the armies are packed or scattered.
class Lookouts {
public:
    explicit Lookouts(std::vector<DVec3> places) : places_(std::move(places)), boxes_(places_.size() / 4 + 2) {
        if (!places_.empty()) split(1, places_);
    }

    bool see(DVec3 target) const { return !places_.empty() && see(1, places_, target); }

private:
    static constexpr usize MOST_IN_CELL = 32;

    struct Box {
        DVec3 low, high;
    };

    // The halves of cell n are 2n and 2n + 1.
    void split(usize cell, std::span<DVec3> places) {
        auto& [low, high] = boxes_[cell] = {places[0], places[0]};
        for (const DVec3 p : places) {
            low = {min(low.x, p.x), min(low.y, p.y), min(low.z, p.z)};
            high = {max(high.x, p.x), max(high.y, p.y), max(high.z, p.z)};
        }
        if (places.size() <= MOST_IN_CELL) return;
        const DVec3 size = high - low;
        const auto longest = size.x > max(size.y, size.z) ? &DVec3::x : size.y > size.z ? &DVec3::y : &DVec3::z;
        const usize half = places.size() / 2;
        std::ranges::nth_element(places, places.begin() + half, {}, longest);
        split(2 * cell, places.first(half));
        split(2 * cell + 1, places.subspan(half));
    }

    bool see(usize cell, std::span<const DVec3> places, DVec3 target) const {
        const auto in_sight = [target](DVec3 place) { return is_within(place, target, SIGHT_M); };
        const auto& [low, high] = boxes_[cell];
        if (!in_sight({clamp(target.x, low.x, high.x), clamp(target.y, low.y, high.y), clamp(target.z, low.z, high.z)}))
            return false;
        if (places.size() <= MOST_IN_CELL) return std::ranges::any_of(places, in_sight);
        const usize half = places.size() / 2;
        return in_sight(places[half]) || see(2 * cell, places.first(half), target) ||
               see(2 * cell + 1, places.subspan(half), target);
    }

    std::vector<DVec3> places_;
    std::vector<Box> boxes_;
};

DVec3 centre_of_fog_cell(DVec3 place) { return aoi::cell_centre(aoi::cell_id(place, FOG_LEVEL)); }

std::vector<DVec3> lookouts_of(const SimSnapshot& snapshot, Side side, Sight::Rule rule) {
    std::vector<DVec3> places;
    if (rule == Sight::Camera) return places;
    for (usize unit = 0; unit < snapshot.unit_pos.size(); ++unit)
        if (snapshot.unit_side[unit] == side && snapshot.unit_state[unit] != UnitState::Dead)
            places.push_back(snapshot.unit_pos[unit]);
    if (rule == Sight::NearRobots) return places;

    for (const BuildingView& building : snapshot.buildings)
        if (building.side == side) places.push_back(building.pos);
    std::vector<u64> cells;
    for (const DVec3 place : places) cells.push_back(aoi::cell_id(place, FOG_LEVEL));
    std::ranges::sort(cells);
    cells.erase(std::unique(cells.begin(), cells.end()), cells.end());
    places.resize(cells.size());
    std::ranges::transform(cells, places.begin(), aoi::cell_centre);
    return places;
}

BuildingIndex pad_under(const SimSnapshot& snapshot, const HopperView& hopper) {
    const auto pad = std::ranges::find_if(snapshot.buildings, [&](const BuildingView& building) {
        return building.kind == BuildingKind::LandingPad && building.state == BuildingState::Operational &&
               building.side == hopper.side && is_within(building.pos, hopper.pos, PAD_REACH_M);
    });
    return pad == snapshot.buildings.end() ? BuildingIndex{} : BuildingIndex(pad - snapshot.buildings.begin());
}

std::vector<SideView::NearDeposit> nearest_deposits(const std::vector<Deposit>& all, const SideView& view) {
    const auto first = std::ranges::find(view.units, view.side, &SideView::Unit::side);
    if (first == view.units.end()) return {};
    DVec3 sum;
    for (const SideView::Unit& unit : view.units)
        if (unit.side == view.side) sum += unit.pos;
    const DVec3 centre = length_squared(sum) > 0 ? normalize(sum) : first->pos;

    std::vector<std::pair<f64, usize>> ranked;
    for (usize index = 0; index < all.size(); ++index)
        if (all[index].amount > 1) ranked.emplace_back(chord_squared(all[index].normal, centre), index);
    const std::span nearest = std::span(ranked).first(min(ranked.size(), MOST_DEPOSITS));
    std::ranges::partial_sort(ranked, ranked.begin() + std::ssize(nearest));
    std::vector<SideView::NearDeposit> deposits;
    for (const auto& [distance, index] : nearest)
        deposits.push_back({all[index].normal, index, all[index].kind, all[index].amount});
    return deposits;
}

} // namespace

SideView view_of_side(const SimSnapshot& snapshot, Side side, const Sight& sight, const Refusal& refused) {
    const Lookouts lookouts(lookouts_of(snapshot, side, sight.rule));
    const bool by_camera = sight.rule == Sight::Camera;
    const auto in_sight = [&](DVec3 place) {
        if (by_camera) return dot(place, sight.focus) >= sight.least_cosine;
        return lookouts.see(sight.rule == Sight::MatchFog ? centre_of_fog_cell(place) : place);
    };

    SideView view{side, snapshot.tick, snapshot.resources[side], snapshot.factory_metal[side],
                  snapshot.spawn_queue[side]};
    view.units.reserve(snapshot.unit_pos.size());
    for (u32 unit = 0; unit < snapshot.unit_pos.size(); ++unit) {
        const DVec3 place = snapshot.unit_pos[unit];
        const Side owner = snapshot.unit_side[unit];
        if (snapshot.unit_state[unit] != UnitState::Dead && ((owner == side && !by_camera) || in_sight(place)))
            view.units.push_back(
                {place, unit, owner, unit < snapshot.unit_activity.size() ? snapshot.unit_activity[unit] : Activity{}});
    }
    for (const BuildingView& one : snapshot.buildings)
        if (one.side == side || by_camera || in_sight(one.pos))
            view.buildings.push_back({one.pos, one.kind, one.state == BuildingState::Operational, one.side});
    for (const HopperView& hopper : snapshot.hoppers)
        if (hopper.side == side || in_sight(hopper.pos)) view.hoppers.push_back({hopper, pad_under(snapshot, hopper)});
    view.deposits = nearest_deposits(snapshot.deposits, view);
    const Refusal& by_world = snapshot.last_refusal[side];
    view.deny = by_world.reason.empty() || refused.tick > by_world.tick ? refused : by_world;
    return view;
}

} // namespace vantrel::links
