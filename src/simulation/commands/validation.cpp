#include "simulation/commands/validation.h"

#include "simulation/world/for_each_field.h"

#include <algorithm>

namespace vantrel {
namespace {

// Far beyond anything meant, and small enough that sums and products of such numbers stay finite.
constexpr f64 LARGEST_NUMBER = 1e12;
// Of an obstacle or a deposit: the search for free places around a larger one would hold up the tick.
constexpr f64 LARGEST_RADIUS_M = 500;

bool has_direction(DVec3 v) { return std::isnormal(length_squared(v)); }

// What a type demands beyond sound fields. The world keeps these as they come.
bool is_plausible(const auto&) { return true; }
bool is_plausible(const cmd::Circle& circle) { return circle.radius_m >= 0 && circle.radius_m <= LARGEST_RADIUS_M; }
bool is_plausible(const Deposit& deposit) {
    return is_plausible(cmd::Circle{deposit.normal, deposit.radius_m}) && std::abs(length(deposit.normal) - 1) < 1e-7 &&
           deposit.max >= 0 && deposit.amount >= 0;
}

template <class T>
bool is_sound(const T& value) {
    if constexpr (std::floating_point<T>) {
        return std::abs(value) <= LARGEST_NUMBER;
    } else if constexpr (std::same_as<T, DVec3>) {
        return has_direction(value);
    } else if constexpr (std::same_as<T, BuildingKind>) {
        return index_of(value) < BUILDING_KIND_COUNT;
    } else if constexpr (std::same_as<T, DepositKind>) {
        return value <= DepositKind::Ice;
    } else if constexpr (IS_OPTIONAL<T>) {
        return !value || is_sound(*value);
    } else if constexpr (std::ranges::range<T>) {
        return std::ranges::all_of(value, [](const auto& element) { return is_sound(element); });
    } else if constexpr (HasFields<const T>) {
        bool sound = is_plausible(value);
        for_each_field(value, [&](std::string_view, const auto& field) { sound = sound && is_sound(field); });
        return sound;
    } else {
        return true;
    }
}

template <class Alternative, class Field>
bool is_sound_field(std::string_view name, const Field& field) {
    constexpr bool GATE_IS_OPTIONAL =
        std::same_as<Alternative, cmd::QueueVantrel> || std::same_as<Alternative, cmd::UnqueueVantrel>;
    if constexpr (std::same_as<Field, Side>)
        return name != "faction" || field <= 1;
    else if constexpr (std::same_as<Field, DVec3> && GATE_IS_OPTIONAL)
        return field == DVec3{} || is_sound(field);
    else
        return is_sound(field);
}

template <class Alternative>
std::optional<std::string> fault_of(const Alternative& command) {
    std::optional<std::string> fault;
    if constexpr (HasFields<const Alternative>)
        for_each_field(command, [&](std::string_view name, const auto& field) {
            if (!fault && !is_sound_field<Alternative>(name, field))
                fault = "недопустимое значение поля " + std::string(name);
        });
    return fault;
}

} // namespace

std::optional<std::string> command_fault(const Command& command) {
    return std::visit([](const auto& alternative) { return fault_of(alternative); }, command);
}

} // namespace vantrel
