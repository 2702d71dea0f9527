#pragma once

#include "app/notice.h"
#include "app/world/world.h"
#include "bus/bus_queue.h"

// What passes between the window and its world in every frame.
namespace vantrel {

// How far around the camera's focus there must be deposits.
f64 deposit_reach_m(f64 altitude_m);

// A robot counts as under the camera while the cosine of its angle from the focus is at least this.
f64 least_visible_cosine(f64 altitude_m);

// Asks for the deposits around the camera once it has moved, climbed or sunk far enough.
void keep_deposits_near(DepositArea& area, const OrbitCamera& camera, BusQueue& bus);

// Makes the snapshot the one that is shown, and tells the player what it has to say to them.
void take_in(World& world, SnapshotPtr snapshot, Notice& notice);

// Moves the doors of the shown snapshot's buildings, and places the bodies that robots and the player can stand on.
void place_things(World& world, const OrbitCamera& camera, f32 dt);

} // namespace vantrel
