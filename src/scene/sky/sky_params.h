#pragma once

#include "scene/camera/orbit_camera.h"

namespace vantrel::sky {

inline constexpr f64 SOL_S = 88'775;

struct SkyBody {
    Vec3 direction; // from the eye
    f32 angular_radius = 0;
};

struct SkyParams {
    SkyBody sun, phobos, deimos;
    Vec3 vertical;
    f32 atmosphere = 0;  // 1 up to 20 km, 0 from 80 km
    f32 horizon_dip = 0; // cosine of the angle from the vertical to the horizon
};

// At time 0 the sun and both moons stand over the start longitude.
Vec3 sun_direction(f64 mars_time_s, f64 start_longitude);
SkyParams sky_params(const OrbitCamera& camera, f64 mars_time_s, f64 start_longitude, f64 moon_scale = 1);

} // namespace vantrel::sky
