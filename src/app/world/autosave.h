#pragma once

#include "app/notice.h"
#include "savegame/save_header.h"

#include <future>

namespace vantrel {

struct App;
struct OrbitCamera;
struct World;

struct Autosave {
    u64 last_tick = 0;             // when the last one was due, or when this game was begun or loaded
    bool has_orders = false;       // from the player's hand since this game was begun or loaded
    std::optional<SaveHeader> own; // that it wrote last or was loaded from; it writes over no other in the slot
    std::future<SaveOutcome> outcome;
};

// Follows the number of its slot when that had to be taken from another game.
inline constexpr std::string_view OTHER_GAME_KEPT = ". ПРЕЖНЯЯ ИГРА ОТЛОЖЕНА: ЕЁ ВЕРНЁТ ИМПОРТ ФАЙЛА";
Notice notice_of_autosave(const WrittenSave& saved);

// Saves a local game every five minutes of its world, however few frames show them, and tells the player once the file
// is written.
void autosave(World& world, const OrbitCamera& camera);

// Once more for a player who loads another game or closes this one. Nothing when the game is decided, or when he has
// only looked into it. Without a slot the game goes among the earlier autosaves.
std::optional<std::future<SaveOutcome>> save_before_leaving(App& app, std::optional<u64> slot);

} // namespace vantrel
