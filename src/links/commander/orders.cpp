#include "links/commander/orders.h"

#include "base/sphere.h"
#include "bus/bus_queue.h"
#include "links/json_text.h"
#include "simulation/snapshot/snapshot.h"

#include <algorithm>
#include <fmt/core.h>
#include <nlohmann/json.hpp>

namespace vantrel::links {
namespace {

using namespace json_text;
using enum UiButton::Code;
using Commands = std::vector<Command>;

constexpr u64 MOST_ROBOTS_OF_MODULE = 16, MOST_ROBOTS_OF_MODEL = 8;

// Not the saves, the game modes or the models' set-up: the link has no login.
// clang-format off
constexpr UiButton::Code PRESSABLE[] = {
    MenuPlay, MenuExit, MenuOpen, GameResume, GameQuit, GameQuitYes, GameQuitNo, FollowToggle, FirstPersonToggle,
    FpFire, FpExit, HudToggle, StatusBubblesToggle, BuildingBarsToggle, BuildMainBase, BuildReactor, BuildExtractor,
    BuildFabricator, BuildRoboFactory, BuildWarehouse, BuildLandingPad, BuildFuelPlant, Demolish, OrderVantrel,
    WorkshopToggle, WorkshopWorkerAdd, WorkshopWorkerSub, SettingsPanInertiaDown, SettingsPanInertiaUp,
    SettingsTabControls, ExtractorWorkerAdd, ExtractorWorkerSub, ClearSelect, FactoryRallySet, FactoryRallyClear,
    MenuSettings, SettingsBack, SettingsQualityLegacy, SettingsQualityPack, SettingsVsync, SettingsShadowsOff,
    SettingsShadowsBlobs, SettingsShadowsFull, SettingsGrantAccess, SettingsPack0, SettingsPack1, SettingsPack2,
    SettingsPack3, SettingsPack4, SettingsTabGeneral, SettingsTabFrame, SettingsTabEffects, SettingsTabAudio,
    SettingsTabLanguage, SettingsTabInfo, SettingsLanguageAuto, SettingsLanguageRussian, SettingsLanguageEnglish,
    SettingsTabExperimental, SettingsTiltBuildings, SettingsLongpressDown, SettingsLongpressUp,
    SettingsVolMusicDown, SettingsVolMusicUp, SettingsVolWindDown, SettingsVolWindUp, SettingsVolStepsDown,
    SettingsVolStepsUp, SettingsVolFxDown, SettingsVolFxUp, MenuNet, NetBack, NetServer0, NetHost, NetRefresh,
    NetJoin0, NetJoin1, NetJoin2, NetJoin3, NetJoin4, ReconnectWait, SettingsPrivacy, SettingsSupport, PrivacyOpen,
    PrivacyCopy, PrivacyClose, SettingsBumpFull, SettingsBumpLite, SettingsBumpMin};
// clang-format on

DVec3 place_of(f64 lon, f64 lat) { return from_lon_lat(radians(lon), radians(lat)); }

DVec3 place_in(const Json& order) {
    return place_of(number_of(member(order, "lon")).value_or(0), number_of(member(order, "lat")).value_or(0));
}

// A number too large for an index must not wrap round to a valid one.
i32 index_of(u64 number) { return i32(min(number, u64{INT32_MAX})); }

std::optional<BuildingKind> parse_building_kind(std::string_view name) {
    for (const BuildingKind kind : BUILDING_KINDS)
        if (can_be_ordered(kind) && name_of(kind) == name) return kind;
    return std::nullopt;
}

// Wrong if the order has no place: a missing number must not send anybody to 0°.
Result<DVec3> required_place(const Json& order) {
    const auto lon = number_of(member(order, "lon")), lat = number_of(member(order, "lat"));
    if (!lon) return Error{"нужен lon в градусах", {}};
    if (!lat) return Error{"нужен lat в градусах", {}};
    return place_of(*lon, *lat);
}

// None for a name that is no hopper's.
std::optional<Result<Command>> parse_hopper_op(std::string_view name, const Json& order) {
    if (name == "hopper_unload") return Command(cmd::HopperUnload{});
    if (name == "hopper_board") {
        const auto pad = count_of(member(order, "pad_idx"));
        if (!pad) return Error{"нужен целый pad_idx"};
        return Command(cmd::HopperBoard{.pad_idx = index_of(*pad)});
    }
    if (name != "hopper_launch") return std::nullopt;
    const Result<DVec3> target = required_place(order);
    if (!target) return target.error();
    if (std::abs(member(order, "lon").get<f64>()) > 180) return Error{"lon должен быть конечным числом от -180 до 180"};
    if (std::abs(member(order, "lat").get<f64>()) > 90) return Error{"lat должен быть конечным числом от -90 до 90"};
    return Command(cmd::HopperLaunch{.target = *target});
}

cmd::Select read_selection(const Json& ids) {
    cmd::Select select;
    if (!ids.is_array()) return select;
    for (const Json& id : ids)
        if (const auto number = count_of(id)) select.ids.push_back(u32(*number));
    return select;
}

bool read_build(Commands& commands, const Json& order) {
    const auto kind = parse_building_kind(text_of(member(order, "kind")));
    if (kind) commands.push_back(cmd::BuildAt{.kind = *kind, .normal = place_in(order)});
    return kind.has_value();
}

// The orders that a module and a model spell alike; false for any other name.
bool read_common(Commands& commands, std::string_view name, const Json& order, u64 most_robots) {
    if (name == "select")
        commands.push_back(read_selection(member(order, "ids")));
    else if (name == "gather")
        commands.push_back(cmd::Gather{.deposit = index_of(count_of(member(order, "deposit")).value_or(0))});
    else if (name == "demolish")
        commands.push_back(cmd::DemolishAt{.normal = place_in(order)});
    else if (name == "produce")
        commands.insert(commands.end(), clamp(count_of(member(order, "count")).value_or(1), u64{1}, most_robots),
                        cmd::QueueVantrel{});
    else
        return false;
    return true;
}

void read_camera(Commands& commands, const Json& order) {
    const Json& focus = member(order, "focus");
    if (focus.is_array() && focus.size() >= 2 && focus[0].is_number() && focus[1].is_number())
        commands.push_back(cmd::CameraFocus{place_of(focus[0], focus[1])});
    if (const auto altitude_m = number_of(member(order, "altitude_m")))
        commands.push_back(cmd::CameraSetAltitude{*altitude_m});
}

void read_module_op(Orders& orders, const Json& order) {
    auto& [commands, warnings] = orders;
    const std::string_view op = text_of(member(order, "op"));
    if (op == "move") {
        commands.push_back(cmd::Move{place_in(order)});
    } else if (op == "build") {
        if (!read_build(commands, order))
            warnings.push_back(fmt::format("CONNECT/1: неизвестный вид здания «{}»", text_of(member(order, "kind"))));
    } else if (op == "press") {
        const std::string_view name = text_of(member(order, "id"));
        if (const UiButton button = find_button(name); std::ranges::count(PRESSABLE, button.code))
            commands.push_back(cmd::UiPress{button});
        else
            warnings.push_back(fmt::format("CONNECT/1: неизвестная кнопка «{}»", name));
    } else if (op == "camera") {
        read_camera(commands, order);
    } else if (op == "stance") {
        commands.push_back(cmd::FactionStance{Side(count_of(member(order, "faction")).value_or(1)),
                                              member(order, "aggressive") != Json(false)});
    } else if (const auto flight = parse_hopper_op(op, order)) {
        if (*flight)
            commands.push_back(**flight);
        else
            warnings.push_back(fmt::format("CONNECT/1: отклонён {}: {}", op, flight->error().message));
    } else if (!read_common(commands, op, order, MOST_ROBOTS_OF_MODULE)) {
        warnings.push_back(fmt::format("CONNECT/1: неизвестный op «{}»", op));
    }
}

// Some models write {"lon": "12.5"}.
void read_numbers_in_text(Json& value) {
    if (value.is_structured())
        for (Json& part : value) read_numbers_in_text(part);
    else if (const auto number = value.is_string() ? parse(text_of(value)) : Error{}; number && number->is_number())
        value = Json(*number);
}

template <class... Kinds>
void give_side(Command& command, Side side) {
    const auto give = [side](auto* order) {
        if (order) order->faction = side;
    };
    (give(std::get_if<Kinds>(&command)), ...);
}

cmd::RobotList* robots_of(Command& command) {
    if (auto* gather = std::get_if<cmd::Gather>(&command)) return &gather->ids;
    auto* board = std::get_if<cmd::HopperBoard>(&command);
    return board ? &board->ids : nullptr;
}

cmd::RobotList own_robots(const cmd::RobotList& ids, Side side, const SimSnapshot& snapshot) {
    cmd::RobotList own;
    std::vector<bool> taken(snapshot.unit_side.size());
    for (const RobotIndex unit : ids) {
        if (!unit.in(taken) || taken[unit] || snapshot.unit_side[unit] != side) continue;
        taken[unit] = true;
        own.push_back(unit);
    }
    return own;
}

} // namespace

Orders read_module_line(std::string_view line) {
    const Result<Json> message = parse(line);
    if (!message) return {.warnings = {"CONNECT/1: битый JSON от модуля"}};
    Orders orders;
    if (const Json& list = member(*message, "commands"); list.is_array())
        for (const Json& order : list) read_module_op(orders, order);
    return orders;
}

void read_tool_call(Orders& orders, std::string_view name, Json arguments) {
    auto& [commands, warnings] = orders;
    const auto reject = [&](const Error& why) {
        warnings.push_back(fmt::format("LLM: отклонён инструмент {}: {}", name, why.message));
    };
    read_numbers_in_text(arguments);
    const bool needs_place = name == "move_to" || name == "build" || name == "demolish";
    if (const auto place = required_place(arguments); needs_place && !place) {
        reject(place.error());
    } else if (name == "move_to") {
        commands.push_back(cmd::Move{place_in(arguments)});
    } else if (name == "build") {
        read_build(commands, arguments);
    } else if (const auto flight = parse_hopper_op(name, arguments)) {
        if (*flight)
            commands.push_back(**flight);
        else
            reject(flight->error());
    } else if (!read_common(commands, name, arguments, MOST_ROBOTS_OF_MODEL)) {
        warnings.push_back(fmt::format("LLM: неизвестный инструмент «{}»", name));
    }
}

void push_for_seat(BusQueue& bus, Seat& seat, std::vector<Command> commands, const SimSnapshot& snapshot) {
    using namespace cmd;
    for (Command& command : commands) {
        if (const auto* select = std::get_if<Select>(&command)) {
            seat.selection = own_robots(select->ids, seat.side, snapshot);
            continue;
        }
        if (const auto* move = std::get_if<Move>(&command)) command = MatchOrder{0, seat.selection, move->target};
        if (RobotList* ids = robots_of(command)) {
            if (seat.selection.empty()) continue; // the world would take the player's selection
            *ids = seat.selection;
        }
        give_side<MatchOrder, Gather, QueueVantrel, BuildAt, DemolishAt, HopperBoard, HopperLaunch, HopperUnload>(
            command, seat.side);
        bus.push(std::move(command), {CommandOrigin::Remote, seat.peer});
    }
}

} // namespace vantrel::links
