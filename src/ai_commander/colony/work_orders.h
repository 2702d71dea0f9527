#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// How many robots a colony's workshops should have between them.
u32 wanted_carriers(f32 spare_regolith, u32 gatherers, u32 hands, u32 workshops);

// Corrects the carriers of the first workshop that does not have its share.
Order staff_workshops(const Decision& d, DVec3 centre, Buildings buildings);

// Sends free robots to a deposit of the colony while the stores have room.
Order gather_order(Decision& d, DVec3 centre);

// Sends free robots to the unfinished colony that has waited longest.
Order help_unfinished_colony(const Decision& d, DVec3 centre);

} // namespace vantrel::ai_commander
