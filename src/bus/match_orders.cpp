#include "bus/match_orders.h"

#include "base/log.h"
#include "base/sphere.h"
#include "bus/command.h"
#include "bus/rules_checksum.h"
#include "simulation/snapshot/snapshot.h"

#include <algorithm>
#include <fmt/ranges.h>

namespace vantrel {
namespace {

using Order = std::optional<std::string>;

std::string json_of(const cmd::RobotList& ids) {
    const std::vector<u32> numbers(ids.begin(), ids.end());
    return fmt::format("[{}]", fmt::join(numbers, ","));
}

std::string json_of(DVec3 v) { return fmt::format("[{:.9f},{:.9f},{:.9f}]", v.x, v.y, v.z); }

std::string move_order(const cmd::RobotList& ids, DVec3 target) {
    return fmt::format(R"({{"op":"move","ids":{},"lon":{:.6f},"lat":{:.6f}}})", json_of(ids),
                       degrees(longitude_of(target)), degrees(latitude_of(target)));
}

struct OrderWriter {
    const cmd::RobotList& selection;
    Side side;
    const SimSnapshot& snapshot;
    bool debug;

    bool is_live(RobotIndex unit) const {
        return unit.in(snapshot.unit_state) && snapshot.unit_state[unit] != UnitState::Dead;
    }

    Order move_selection(DVec3 target) const {
        cmd::RobotList ids = selection;
        std::erase_if(ids, [this](RobotIndex unit) { return !is_live(unit) || snapshot.unit_side[unit] != side; });
        return ids.empty() ? Order{} : move_order(ids, target);
    }

    Order operator()(const cmd::Move& move) const {
        Order order = move_selection(move.target);
        if (!order && debug) log::print("NETDBG приказ Move без выделения — пропущен");
        return order;
    }
    Order operator()(const cmd::Attack& attack) const {
        return is_live(attack.enemy) ? move_selection(snapshot.unit_pos[attack.enemy]) : Order{};
    }
    Order operator()(const cmd::AttackBuilding& attack) const {
        return attack.building.in(snapshot.buildings) ? move_selection(snapshot.buildings[attack.building].pos)
                                                      : Order{};
    }
    Order operator()(const cmd::MatchOrder& order) const { return move_order(order.ids, order.target); }
    Order operator()(const cmd::QueueVantrel& order) const {
        return fmt::format(R"({{"op":"produce","g":{},"r":{}}})", json_of(order.gate), json_of(order.rally));
    }
    Order operator()(const cmd::Gather& order) const {
        const cmd::RobotList& ids = order.ids.empty() ? selection : order.ids;
        if (ids.empty() || !order.deposit) return {};
        return fmt::format(R"({{"op":"gather","ids":{},"dep":{}}})", json_of(ids), order.deposit.value);
    }
    // In a match no camera moves the list, so both machines know a deposit by its number.
    Order operator()(const cmd::GatherAt& order) const {
        const auto listed = std::ranges::find(snapshot.deposits, order.cell, &Deposit::cell);
        if (listed == snapshot.deposits.end()) return {};
        return (*this)(cmd::Gather{order.faction, order.ids, listed - snapshot.deposits.begin()});
    }
    Order operator()(const cmd::BuildAt& order) const {
        return fmt::format(R"({{"op":"build","kind":"{}","n":{}}})", name_of(order.kind),
                           json_of(normalize(order.normal)));
    }
    Order operator()(const auto&) const { return {}; }
};

} // namespace

void follow_selection(MatchOrders& match, const Command& command) {
    if (std::holds_alternative<cmd::ClearSelection>(command)) match.selection.clear();
    const auto* select = std::get_if<cmd::Select>(&command);
    if (!select) return;
    if (!select->additive) {
        match.selection = select->ids;
        return;
    }
    for (const RobotIndex unit : select->ids)
        if (std::ranges::count(match.selection, unit) == 0) match.selection.push_back(unit);
}

void queue_order(MatchOrders& match, Side side, const Command& command, const SimSnapshot& snapshot) {
    if (Order order = std::visit(OrderWriter{match.selection, side, snapshot, match.debug}, command))
        match.queued.push_back(std::move(*order));
}

std::string version_order() { return fmt::format(R"({{"op":"version","rules":"{}"}})", rules_checksum()); }

std::string hash_order(HashedTick hashed) {
    return fmt::format(R"({{"op":"hash","tick":{},"world":{}}})", hashed.tick, hashed.hash);
}

} // namespace vantrel
