#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// The side's hopper, if it stands ready to fly.
const AiVisibleHopper* ready_hopper(const AiWorldView& view);

// The launch would be accepted, with that many robots more aboard.
bool can_reach(const AiVisibleHopper& hopper, f64 metres, u32 boarders);

// The least fuel with which it would be; a full tank where even that is not enough.
f32 fuel_needed_kg(f64 metres, u32 passengers);

// Makes it the commander's trip and sends its passengers to the hopper, which must be on a pad.
WorldCommand begin_trip(Decision& d, const AiVisibleHopper& hopper, HopperTrip trip);

// One step of the trip under way: board, launch, unload, and hand the robots over as an expedition.
Order step_hopper_trip(Decision& d);

} // namespace vantrel::ai_commander
