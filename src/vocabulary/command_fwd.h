#pragma once

#include "base/types.h"

// Enough for a header that only passes commands on. The commands themselves are slow to compile.
namespace vantrel {

struct WorldCommand;
struct IssuedCommand;
struct TimedCommand;

struct CommandOrigin {
    enum Kind : u32 { Pc, Mobile, Ai, Remote, Replay, System };

    Kind kind = System;
    u32 id = 0; // the side of an Ai, the peer of a Remote

    bool operator==(const CommandOrigin&) const = default;
};

// Lets a list of commands write a comma before each of its entries.
template <template <class...> class List, class Ignored, class... Entries>
using WithoutFirst = List<Entries...>;

} // namespace vantrel
