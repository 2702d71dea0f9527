#include "simulation/world/fingerprint.h"

#include "ai_commander/commander.h"
#include "base/hash.h"
#include "simulation/world/sides.h"
#include "vocabulary/for_each_field.h"

#include <algorithm>
#include <fmt/core.h>

namespace vantrel::simulation {
namespace {

struct Hasher {
    u64 hash = 0;

    void enter(auto /*name or index*/, const auto& visit) { visit(); }
    void numbers(auto... values) { (add(values), ...); }

    void add(f32 value) { hash = hash_word(hash, std::bit_cast<u32>(value)); }
    void add(f64 value) { hash = hash_word(hash, std::bit_cast<u64>(value)); }
    void add(std::integral auto value) { hash = hash_word(hash, static_cast<u64>(value)); }
};

struct Dumper {
    std::string text;
    std::string path;

    void enter(std::string_view name, const auto& visit) {
        below((path.empty() ? "" : ".") + std::string(name), visit);
    }
    void enter(usize index, const auto& visit) { below('[' + std::to_string(index) + ']', visit); }

    void below(const std::string& step, const auto& visit) {
        path += step;
        visit();
        path.resize(path.size() - step.size());
    }

    void numbers(auto... values) {
        text += path + " =";
        ((text += fmt::format(" {}", +values)), ...);
        text += '\n';
    }
};

template <class T>
void walk(auto& sink, const T& value);

void walk_named(auto& sink, std::string_view name, const auto& value) {
    sink.enter(name, [&] { walk(sink, value); });
}

void walk_list(auto& sink, const auto& list) {
    walk_named(sink, "size", list.size());
    usize index = 0;
    for (const auto& element : list) sink.enter(index++, [&] { walk(sink, element); });
}

template <class T>
void walk(auto& sink, const T& value) {
    if constexpr (std::is_arithmetic_v<T>) {
        sink.numbers(value);
    } else if constexpr (std::is_enum_v<T>) {
        sink.numbers(static_cast<std::underlying_type_t<T>>(value));
    } else if constexpr (IS_INDEX<T>) {
        sink.numbers(value.value);
    } else if constexpr (std::same_as<T, DVec3>) {
        sink.numbers(value.x, value.y, value.z);
    } else if constexpr (std::same_as<T, FlowField>) {
        walk_named(sink, "goal", value.goal);
        walk_named(sink, "dirs", hash_bytes(0, value.dirs));
    } else if constexpr (requires { value.has_value(); }) {
        walk_named(sink, "present", value.has_value());
        if (value) walk(sink, *value);
    } else if constexpr (std::ranges::range<T>) {
        walk_list(sink, value);
    } else if constexpr (HasFields<const T>) {
        for_each_field(value, [&](std::string_view name, const auto& field) { walk_named(sink, name, field); });
    } else {
        const auto& [key, content] = value;
        walk_named(sink, "key", key);
        walk(sink, content);
    }
}

void walk_world(auto& sink, const Simulation& sim) {
    walk(sink, static_cast<const SharedWorld&>(sim));
    if (!is_shared(sim)) walk(sink, static_cast<const PrivateView&>(sim));
}

} // namespace

u64 world_hash(const Simulation& sim) {
    Hasher hasher;
    walk_world(hasher, sim);
    return hasher.hash;
}

std::string dump_world(const Simulation& sim) {
    Dumper dumper;
    walk_world(dumper, sim);
    return std::move(dumper.text);
}

} // namespace vantrel::simulation
