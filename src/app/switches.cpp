#include "app/switches.h"

#include "base/env.h"
#include "scene/sky/sky_params.h"
#include "vocabulary/constants.h"

namespace vantrel {

Switches switches_from_env() {
    Switches switches;
    if (env::is_set("QORV_AISMOKE") || env::is_set("QORV_AIVSAI")) switches.mode = GameMode::AiVsAi;
    switches.altitude_m = env::number<f64>("QORV_ALT");
    if (const auto fov = env::number<f32>("QORV_FOV"); fov && *fov > 0 && *fov < 180) switches.fov_y = radians(*fov);
    if (env::is_set("QORV_RSCALE")) switches.render_scale = env::number<f32>("QORV_RSCALE").value_or(1);
    if (const auto mode = env::number<u8>("QORV_SHADOWS")) switches.shadow_mode = min<u8>(*mode, 3);
    if (env::is_set("QORV_NOSHADOW")) switches.shadow_mode = 0;
    switches.time_scale = max(env::number<f64>("QORV_TIMESCALE").value_or(switches.time_scale), 0.0);
    switches.time_of_day = env::number<f64>("QORV_TOD");
    switches.vsync = env::is_set("QORV_VSYNC");
    switches.touch_ui = env::get("QORV_TOUCHUI") == "1";
    switches.blend_robots = !env::is_set("QORV_NOINTERP");
    switches.blend_debug = env::is_set("QORV_INTERP_DBG");
    switches.fps_log = env::is_set("QORV_FPSLOG");
    switches.frame_profile = env::is_set("QORV_FRAMEPROF");
    return switches;
}

f64 mars_time_s(const Switches& switches, u64 tick) {
    if (switches.time_of_day) return (*switches.time_of_day - 0.5) * sky::SOL_S;
    return switches.time_scale * f64(tick) / TICKS_PER_SECOND;
}

} // namespace vantrel
