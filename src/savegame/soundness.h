#pragma once

#include "savegame/save_game.h"

namespace vantrel::savegame {

// Saves come from strangers too. False for values that no world can have written; indices are checked by the load.
bool is_sound(const SaveGame& save);

} // namespace vantrel::savegame
