#include "ai_commander/memory.h"

#include "ai_commander/camera.h"
#include "ai_commander/geometry.h"

namespace vantrel::ai_commander {
namespace {

constexpr u64 VANISH_TICKS = 8;

template <class Thing>
void store(std::vector<std::optional<Seen<Thing>>>& entries, u32 key, const Thing& thing, u64 tick) {
    if (key >= entries.size()) entries.resize(key + 1);
    entries[key] = {thing, tick};
}

template <class Thing>
void forget(std::vector<std::optional<Seen<Thing>>>& entries, const AiWorldView& view, u64 lifetime) {
    const bool steady = camera_settled(view);
    for (auto& entry : entries) {
        if (!entry) continue;
        const u64 age = ticks_since(entry->tick, view);
        const bool vanished = steady && age > VANISH_TICKS &&
                              no_farther_than(entry->thing.normal, view.camera.focus, view.camera.radius_m);
        if (vanished || age > lifetime) entry.reset();
    }
}

} // namespace

void remember(AiMemory& memory, const AiWorldView& view) {
    for (const auto& unit : view.units) store(memory.units, unit.id, unit, view.tick);
    for (const auto& building : view.buildings) {
        store(memory.buildings, building.index, building, view.tick);
    }
    for (const auto& deposit : view.deposits) memory.deposits[deposit.cell] = {deposit, view.tick};

    forget(memory.units, view, UNIT_MEMORY_TICKS);
    forget(memory.buildings, view, PLACE_MEMORY_TICKS);
    std::erase_if(memory.deposits,
                  [&](const auto& entry) { return ticks_since(entry.second.tick, view) > PLACE_MEMORY_TICKS; });
}

} // namespace vantrel::ai_commander
