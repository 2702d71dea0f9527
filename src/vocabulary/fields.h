#pragma once

// Ends a record and names all its members, in order. Whatever must cover every field (growing the
// robot arrays, the world hash, the dump, the text form of commands) walks this list, and the
// structured binding stops compiling when a member is missing from it.
#define VANTREL_FIELDS(...)                                                                                            \
    template <class Self, class Visitor>                                                                               \
    static void visit_members(Self& self, Visitor&& visitor) {                                                         \
        auto& [__VA_ARGS__] = self;                                                                                    \
        visitor(#__VA_ARGS__, __VA_ARGS__);                                                                            \
    }

// For a record made of other records: its base classes, each with a field list of its own.
#define VANTREL_FIELD_GROUPS(...) using FieldGroups = ::vantrel::TypeList<__VA_ARGS__>;

namespace vantrel {

template <class... Types>
struct TypeList {};

} // namespace vantrel
