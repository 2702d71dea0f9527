#pragma once

#include "models/objects.h"
#include "scene/camera/orbit_camera.h"
#include "scene/picking/pointer_click.h"
#include "vocabulary/command.h"

namespace vantrel {
struct SimSnapshot;
}

// What lies under a point of the screen. Of several, the one whose centre is nearest to the point; none is NO_INDEX.
// A thing is hit anywhere on its disc, and a little around it while it looks small.
namespace vantrel::picking {

// A world as the player sees it.
struct Sight {
    const SimSnapshot& snapshot;
    const SpecTable& specs;
    const OrbitCamera& camera;
    f32 aspect = 1;
};

// Without a side, these find things of either.
RobotIndex unit_at_screen_point(const Sight& sight, Vec2 ndc, std::optional<Side> side);
BuildingIndex building_at_screen_point(const Sight& sight, Vec2 ndc, std::optional<Side> side);
DepositIndex deposit_at_screen_point(const Sight& sight, Vec2 ndc);

std::optional<DVec3> ground_at_screen_point(const Sight& sight, Vec2 ndc);

// What a click means for the robots: a selection, or an order to those that are selected. The player who only watches
// a machine may select robots of either side and gives no orders.
std::optional<WorldCommand> pick(const Sight& sight, const PointerClick& click, Side local_side,
                                 bool machine_commanded);

} // namespace vantrel::picking
