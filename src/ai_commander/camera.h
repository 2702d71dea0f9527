#pragma once

#include "ai_commander/view.h"

namespace vantrel::ai_commander {

inline constexpr f64 COLONY_ALTITUDE_M = 1'300;
inline constexpr f64 SURVEY_ALTITUDE_M = 2'800;
inline constexpr f64 SEARCH_ALTITUDE_M = 14'000;

inline constexpr f64 LOWEST_ALTITUDE_M = 15;
inline constexpr f64 HIGHEST_ALTITUDE_M = 24'000'000;

// A camera that has stood still over the point from the start.
AiCamera camera_at_rest(DVec3 point);

// One tick of the camera's flight toward its target.
void glide(AiCamera& camera, u64 tick, f64 dt);

// The radius of the ground that a camera sees from that altitude.
f64 view_radius_m(f64 altitude_m);

AiCameraView camera_view(const AiCamera& camera);

inline u64 ticks_since(u64 tick, const AiWorldView& view) { return view.tick > tick ? view.tick - tick : 0; }

// The point lies at least `margin_m` inside the camera's circle.
bool camera_over(const AiWorldView& view, DVec3 point, f64 margin_m);

// It has stood still long enough for the view to be trusted.
bool camera_settled(const AiWorldView& view);

// It is at, or on its way to, the altitude from which deposits are searched.
inline bool camera_high(const AiWorldView& view) { return view.camera.target_altitude_m >= SEARCH_ALTITUDE_M - 1; }

// It shows the point from close enough to run a colony there.
inline bool camera_close_over(const AiWorldView& view, DVec3 point) {
    return camera_over(view, point, 40) && view.camera.target_altitude_m <= COLONY_ALTITUDE_M + 1;
}

// It shows the point and is at, or on its way to, just that altitude.
bool camera_surveys(const AiWorldView& view, DVec3 point, f64 altitude_m);

} // namespace vantrel::ai_commander
