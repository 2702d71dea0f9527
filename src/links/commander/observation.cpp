#include "links/commander/observation.h"

#include "base/sphere.h"
#include "links/json_text.h"
#include "vocabulary/names.h"

#include <algorithm>
#include <charconv>
#include <fmt/ranges.h>

namespace vantrel::links {
namespace {

constexpr f64 BOARDABLE_REACH_M = 58;
constexpr usize MOST_BOARDABLE = 10;

f64 lon(DVec3 place) { return degrees(longitude_of(place)); }
f64 lat(DVec3 place) { return degrees(latitude_of(place)); }

// The fewest digits that read back as the same number, never with an exponent.
std::string shortest(std::floating_point auto number) {
    char digits[400];
    return {digits, std::to_chars(digits, std::end(digits), number, std::chars_format::fixed).ptr};
}

// A row that is written as nothing is left out.
std::string rows(const auto& list, auto write) {
    std::string joined;
    for (const auto& entry : list)
        if (const std::string row = write(entry); !row.empty()) joined.append(joined.empty() ? "" : ",").append(row);
    return joined;
}

std::string pad_of(const SideView::Hopper& hopper) { return hopper.pad ? std::to_string(hopper.pad.value) : "null"; }

std::string deny_part(Refusal deny) {
    std::ranges::replace(deny.reason, '"', '\'');
    return deny.reason.empty() ? "" : fmt::format(R"(,"deny":[{},{}])", deny.tick, json_text::quoted(deny.reason));
}

struct Crowd {
    std::vector<u32> ids;
    f64 lon_sum = 0, lat_sum = 0;

    void add(const SideView::Unit& unit) {
        ids.push_back(unit.id);
        lon_sum += lon(unit.pos);
        lat_sum += lat(unit.pos);
    }
    std::string centroid() const {
        const f64 count = max(f64(ids.size()), 1.0);
        return fmt::format("[{:.4f},{:.4f}]", lon_sum / count, lat_sum / count);
    }
};

std::vector<u32> boardable_ids(const SideView& view) {
    const auto hopper = std::ranges::find_if(view.hoppers, [&](const HopperView& one) {
        return one.side == view.side && one.state == HopperState::Ready && one.passengers == 0;
    });
    std::vector<u32> ids;
    if (hopper == view.hoppers.end()) return ids;
    for (const SideView::Unit& unit : view.units)
        if (unit.side == view.side && ids.size() < MOST_BOARDABLE &&
            is_within(unit.pos, hopper->pos, BOARDABLE_REACH_M))
            ids.push_back(unit.id);
    return ids;
}

} // namespace

std::string module_observation(const SideView& view) {
    const auto unit = [](const SideView::Unit& u) {
        return fmt::format("[{},{:.5f},{:.5f},{},{}]", u.id, lon(u.pos), lat(u.pos), u.side, u32(u.activity));
    };
    const auto building = [](const SideView::Building& b) {
        return fmt::format(R"(["{}",{:.5f},{:.5f},{:d},{}])", name_of(b.kind), lon(b.pos), lat(b.pos), b.done, b.side);
    };
    const auto deposit = [](const SideView::NearDeposit& d) {
        return fmt::format(R"([{},{:.5f},{:.5f},"{}",{}])", d.index, lon(d.pos), lat(d.pos), name_of(d.kind),
                           shortest(d.amount));
    };
    const auto hopper = [](const SideView::Hopper& h) {
        return fmt::format(R"({{"faction":{},"state":{},"lon":{:.5f},"lat":{:.5f},"alt_m":{:.1f},"fuel_kg":{:.1f},)"
                           R"("refuel_kg_s":{:.1f},"passengers":{},"eta_s":{:.1f},"pad_idx":{}}})",
                           h.side, u32(h.state), lon(h.pos), lat(h.pos), h.altitude_m, h.fuel_kg, h.refuel_kg_s,
                           h.passengers, h.lands_in_s, pad_of(h));
    };
    const Resources& stock = view.resources;
    return fmt::format(
        R"({{"proto":"CONNECT/1","tick":{},"my_faction":{},"units":[{}],"resources":[{:.1f},{:.1f},{:.1f}],)"
        R"("factory_metal":{:.1f},"spawn_queue":{},"buildings":[{}],"deposits":[{}],"hoppers":[{}]{}}})",
        view.tick, view.side, rows(view.units, unit), stock.energy, stock.metal, stock.regolith, view.factory_metal,
        view.queue, rows(view.buildings, building), rows(view.deposits, deposit), rows(view.hoppers, hopper),
        deny_part(view.deny));
}

std::string model_observation(const SideView& view) {
    Crowd own, enemy;
    for (const SideView::Unit& unit : view.units) (unit.side == view.side ? own : enemy).add(unit);
    const auto building = [&](const SideView::Building& b) {
        if (b.side != view.side) return std::string();
        return fmt::format(R"(["{}",{:.4f},{:.4f},{:d}])", name_of(b.kind), lon(b.pos), lat(b.pos), b.done);
    };
    const auto deposit = [](const SideView::NearDeposit& d) {
        return fmt::format(R"([{},{:.4f},{:.4f},"{}",{}])", d.index, lon(d.pos), lat(d.pos), name_of(d.kind),
                           shortest(d.amount));
    };
    const auto hopper = [](const SideView::Hopper& h) {
        return fmt::format(R"({{"faction":{},"state":{},"lon":{:.4f},"lat":{:.4f},"alt_m":{},"fuel_kg":{},)"
                           R"("passengers":{},"eta_s":{},"pad_idx":{}}})",
                           h.side, u32(h.state), lon(h.pos), lat(h.pos), shortest(h.altitude_m), shortest(h.fuel_kg),
                           h.passengers, shortest(h.lands_in_s), pad_of(h));
    };
    const Resources& stock = view.resources;
    return fmt::format(
        R"({{"tick":{},"my_count":{},"enemy_count":{},"my_ids":[{}],"my_centroid":{},"enemy_centroid":{},)"
        R"("res":[{},{},{}],"factory_metal":{},"queue":{},"my_buildings":[{}],"deposits":[{}],"hoppers":[{}],)"
        R"("hopper_boardable_ids":[{}]{}}})",
        view.tick, own.ids.size(), enemy.ids.size(), fmt::join(own.ids, ", "), own.centroid(),
        enemy.ids.empty() ? "null" : enemy.centroid(), shortest(stock.energy), shortest(stock.metal),
        shortest(stock.regolith), shortest(view.factory_metal), view.queue, rows(view.buildings, building),
        rows(view.deposits, deposit), rows(view.hoppers, hopper), fmt::join(boardable_ids(view), ", "),
        deny_part(view.deny));
}

} // namespace vantrel::links
