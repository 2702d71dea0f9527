#pragma once

#include "vocabulary/for_each_field.h"
#include "vocabulary/names.h"
#include "vocabulary/world_commands.h"

#include <algorithm>
#include <cmath>
#include <fmt/core.h>
#include <string>
#include <utility>

// Writing and checking any one command by its list of fields. The world's commands and the bus's share this; everybody
// else calls their `to_text` and `command_fault`.
namespace vantrel::command_fields {

struct Writer {
    std::string text;

    void quoted(std::string_view content) {
        text += '"';
        for (const char c : content) {
            if (c == '"' || c == '\\' || c == '\n' || c == '\r') text += '\\';
            text += c == '\n' ? 'n' : c == '\r' ? 'r' : c;
        }
        text += '"';
    }

    void separate(bool& first) { text += std::exchange(first, false) ? "" : ", "; }

    template <class T>
    void record(std::string_view name, const T& content) {
        text += name;
        if constexpr (HasFields<const T>) {
            text += " { ";
            bool first = true;
            for_each_field(content, [&](std::string_view field_name, const auto& field) {
                separate(first);
                text.append(field_name).append(": ");
                value(field);
            });
            text += " }";
        }
    }

    void tuple(const auto& content) {
        text += '(';
        bool first = true;
        for_each_field(content, [&](std::string_view, const auto& field) {
            separate(first);
            value(field);
        });
        text += ')';
    }

    template <class T>
    void value(const std::vector<T>& list) {
        text += '[';
        bool first = true;
        for (const T& element : list) {
            separate(first);
            value(element);
        }
        text += ']';
    }

    template <class T>
    void value(const std::optional<T>& content) {
        text += content ? "Some(" : "None";
        if (!content) return;
        value(*content);
        text += ')';
    }

    void value(const std::string& content) { quoted(content); }
    void value(const Deposit& deposit) { record("Deposit", deposit); }
    void value(BuildingKind kind) { text += index_of(kind) < BUILDING_KIND_COUNT ? name_of(kind) : "?"; }
    void value(DepositKind kind) { text += kind <= DepositKind::Ice ? name_of(kind) : "?"; }

    template <class T>
    void value(const T& content) {
        if constexpr (IS_INDEX<T>)
            value(content.value);
        else if constexpr (Number<T>)
            text += fmt::format("{}", content);
        else if constexpr (HasFields<const T>)
            tuple(content);
        else
            text += to_text(content);
    }
};

std::string text_of(std::string_view name, const auto& record) {
    Writer writer;
    writer.record(name, record);
    return std::move(writer.text);
}

// Far beyond anything meant, and small enough that sums and products of such numbers stay finite.
inline constexpr f64 LARGEST_NUMBER = 1e12;
// Of an obstacle or a deposit: the search for free places around a larger one would hold up the tick.
inline constexpr f64 LARGEST_RADIUS_M = 500;

inline bool has_direction(DVec3 v) { return std::isnormal(length_squared(v)); }

// What a type demands beyond sound fields. The world keeps these as they come.
bool is_plausible(const auto&) { return true; }
inline bool is_plausible(const cmd::Circle& circle) {
    return circle.radius_m >= 0 && circle.radius_m <= LARGEST_RADIUS_M;
}
inline bool is_plausible(const Deposit& deposit) {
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

} // namespace vantrel::command_fields
