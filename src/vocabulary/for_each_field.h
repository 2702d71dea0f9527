#pragma once

#include "base/random.h"
#include "planet/deposit.h"
#include "vocabulary/fields.h"

#include <optional>
#include <string_view>
#include <type_traits>

namespace vantrel {

namespace field_walk {

struct IgnoreMembers {
    void operator()(const auto&...) const {}
};

// Takes the first name off a list such as "a, b, c".
constexpr std::string_view take_name(std::string_view& names) {
    const std::string_view name = names.substr(0, names.find(','));
    names.remove_prefix(name.size() == names.size() ? name.size() : name.size() + 2);
    return name;
}

template <class Part, class Whole>
using LikeConst = std::conditional_t<std::is_const_v<Whole>, const Part, Part>;

} // namespace field_walk

// Where a record's field list is found. Records of the layers below get theirs here.
template <class Record>
struct FieldList {
    using In = Record;
};

#define VANTREL_FIELDS_OF(Record, ...)                                                                                 \
    template <>                                                                                                        \
    struct FieldList<Record> {                                                                                         \
        using In = FieldList;                                                                                          \
        VANTREL_FIELDS(__VA_ARGS__)                                                                                    \
    };

VANTREL_FIELDS_OF(Vec2, x, y)
VANTREL_FIELDS_OF(DVec2, x, y)
VANTREL_FIELDS_OF(DVec3, x, y, z)
VANTREL_FIELDS_OF(Pcg, state)
VANTREL_FIELDS_OF(DepositCell, lon, lat)
VANTREL_FIELDS_OF(Deposit, normal, radius_m, kind, max, amount, cell)

template <class T>
using FieldListOf = typename FieldList<std::remove_const_t<T>>::In;

template <class T>
concept HasFieldGroups = requires {
    typename T::FieldGroups;
};

template <class T>
concept HasFields = HasFieldGroups<T> || requires(T& record) {
    FieldListOf<T>::visit_members(record, field_walk::IgnoreMembers{});
};

template <class T>
inline constexpr bool IS_OPTIONAL = false;
template <class T>
inline constexpr bool IS_OPTIONAL<std::optional<T>> = true;

// Calls visit(name, field) for every field of a record, in declaration order.
template <HasFields Record, class Visitor>
void for_each_field(Record& record, Visitor&& visit) {
    if constexpr (HasFieldGroups<Record>) {
        [&]<class... Group>(TypeList<Group...>) {
            (for_each_field(static_cast<field_walk::LikeConst<Group, Record>&>(record), visit), ...);
        }(typename Record::FieldGroups{});
    } else {
        FieldListOf<Record>::visit_members(record, [&](std::string_view names, auto&... members) {
            (visit(field_walk::take_name(names), members), ...);
        });
    }
}

} // namespace vantrel
