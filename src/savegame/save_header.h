#pragma once

#include "base/result.h"
#include "base/types.h"

namespace vantrel {

// What a slot shows of a saved game. No two saves have the same, apart from copies of one file.
struct SaveHeader {
    std::string name;
    u64 saved_at = 0; // seconds since 1970, UTC
    u64 tick = 0;

    bool operator==(const SaveHeader&) const = default;
};

struct WrittenSave : SaveHeader {
    bool kept_another = false; // game, which was the autosave until then
};
using SaveOutcome = Result<WrittenSave>;

} // namespace vantrel
