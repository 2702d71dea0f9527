// Both machines read the same lists here and must come to the same commands, whatever the lists hold.

#include "base/log.h"
#include "base/sphere.h"
#include "base/text.h"
#include "bus/match_orders.h"
#include "bus/rules_checksum.h"
#include "vocabulary/command.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

namespace vantrel {
namespace {

using Json = nlohmann::json;

constexpr int DEEPEST_NESTING = 128;

// The elements of a JSON array as texts, so that one which cannot be read costs no other. Those nested too deeply are
// left out. None at all unless the brackets and quotes close.
std::vector<std::string_view> elements_of(std::string_view list) {
    list = text::trim(list);
    if (!list.starts_with('[') || !list.ends_with(']')) return {};
    std::vector<std::string_view> elements;
    int depth = 1, deepest = 1;
    bool quoted = false;
    for (usize at = 1, start = 1; at < list.size(); ++at) {
        const char letter = list[at];
        if (quoted && letter == '\\') ++at;
        if (letter == '"') quoted = !quoted;
        if (quoted) continue;
        if (letter == '[' || letter == '{') deepest = max(deepest, ++depth);
        if (letter == ']' || letter == '}') --depth;
        if (depth > 1 || (depth == 1 && letter != ',')) continue;
        if (std::exchange(deepest, 1) <= DEEPEST_NESTING) elements.push_back(list.substr(start, at - start));
        if (depth == 0) return at + 1 == list.size() ? elements : std::vector<std::string_view>{};
        start = at + 1;
    }
    return {};
}

const Json& member(const Json& order, const char* key) {
    static const Json MISSING;
    const auto found = order.find(key);
    return found == order.end() ? MISSING : *found;
}

f64 angle_of(const Json& degrees) { return degrees.is_number() ? radians(std::fmod(degrees.get<f64>(), 360)) : 0; }

std::optional<DVec3> vector_of(const Json& list) {
    if (!list.is_array() || list.size() < 3 || !list[0].is_number() || !list[1].is_number() || !list[2].is_number())
        return std::nullopt;
    return DVec3{list[0].get<f64>(), list[1].get<f64>(), list[2].get<f64>()};
}

cmd::RobotList robots_of(const Json& order) {
    cmd::RobotList robots;
    if (const Json& ids = member(order, "ids"); ids.is_array())
        for (const Json& id : ids)
            if (id.is_number_unsigned()) robots.push_back(static_cast<u32>(id.get<u64>()));
    return robots;
}

std::optional<WorldCommand> build_of(const Json& order, Side side) {
    const auto site = vector_of(member(order, "n"));
    const auto kind = std::ranges::find_if(BUILDING_KINDS, [&](BuildingKind each) {
        return can_be_ordered(each) && member(order, "kind") == name_of(each);
    });
    if (!site || kind == BUILDING_KINDS.end()) return std::nullopt;
    const DVec3 normal = normalize(*site);
    return cmd::PlaceBuilding{side, *kind, normal, tangent_basis(normal).first};
}

std::optional<WorldCommand> command_of(const Json& order, Side side) {
    const Json& op = member(order, "op");
    if (op == "move")
        return cmd::MatchOrder{side, robots_of(order),
                               from_lon_lat(angle_of(member(order, "lon")), angle_of(member(order, "lat")))};
    if (op == "build") return build_of(order, side);
    if (op == "produce") {
        const auto gate = vector_of(member(order, "g")), rally = vector_of(member(order, "r"));
        if (gate && rally) return cmd::QueueVantrel{side, *gate, *rally};
    }
    // Without ids it would mean the selection, which only one machine knows.
    if (cmd::RobotList robots; op == "gather" && !(robots = robots_of(order)).empty()) {
        const Json& deposit = member(order, "dep");
        return cmd::Gather{side, std::move(robots),
                           deposit.is_number_unsigned() ? min<u64>(deposit.get<u64>(), INT32_MAX) : 0};
    }
    return std::nullopt;
}

// None at all if one of them is no JSON.
std::vector<Json> orders_of_list(std::string_view list) {
    std::vector<Json> orders;
    if (list == "[]") return orders;
    for (const std::string_view element : elements_of(list)) {
        try {
            orders.push_back(Json::parse(element));
        } catch (const Json::out_of_range&) {
            // A number too large for a double spoils only its order.
        } catch (const Json::parse_error&) {
            return {};
        }
    }
    return orders;
}

std::vector<WorldCommand> commands_of_list(std::string_view list, Side side) {
    std::vector<WorldCommand> commands;
    for (const Json& order : orders_of_list(list)) {
        auto command = command_of(order, side);
        if (command && !command_fault(*command)) commands.push_back(std::move(*command));
    }
    return commands;
}

} // namespace

std::vector<TimedCommand> commands_of_bucket(const PerSide<std::string>& lists, u64 tick) {
    std::vector<TimedCommand> commands, builds;
    for (const Side side : BOTH_SIDES)
        for (WorldCommand& command : commands_of_list(lists[side], side)) {
            const auto* build = std::get_if<cmd::PlaceBuilding>(&command);
            if (build)
                log::info("qorv", "СЕТЬ build: сторона {} закладывает {} (PlaceBuilding exec {})", side,
                          name_of(build->kind), tick);
            (build ? builds : commands).push_back({std::move(command), tick, {CommandOrigin::Remote, side}});
        }
    std::ranges::move(builds, std::back_inserter(commands));
    return commands;
}

void MatchAccord::take_in(u64 bucket, const PerSide<std::string>& lists) {
    for (const Side side : BOTH_SIDES) {
        bool has_version = false;
        for (const Json& order : orders_of_list(lists[side])) {
            const Json &op = member(order, "op"), &tick = member(order, "tick"), &hash = member(order, "world");
            has_version |= op == "version" && member(order, "rules") == rules_checksum();
            if (op != "hash" || !tick.is_number_unsigned() || !hash.is_number_unsigned()) continue;
            const auto [own, first] = hashes_[side].emplace(tick, hash);
            const auto other = hashes_[other_side(side)].find(own->first);
            if (other != hashes_[other_side(side)].end()) same_worlds_ &= own->second == other->second;
        }
        if (bucket == 0) same_rules_ &= has_version;
    }
}

} // namespace vantrel
