// The burnt ground under a wreck, and the glare of the engines on the ground below them.

#define FIRST_INSTANCE_LOCATION 0
#include "scene/things/hopper_pose.glsl"

VARYING vec2 v_at;
flat VARYING vec2 v_wreck_glare;

#ifdef VERTEX
const float RADIUS_M = 32.0, WRECK_LIFT_M = 1.8, GLARE_BELOW_M = 90.0;

void main() {
    float wreck = min(forward_wreck.w, 1.0), altitude_m = legs_ramp_sill_altitude.w;
    vec3 ground_normal = ground_normal_cut.xyz;
    vec3 up = up_at(origin_side.xyz), east = normalize(cross(vec3(0.01, 1.0, 0.0), ground_normal));
    v_at = quad_corner();
    v_wreck_glare = vec2(wreck, up_throttle.w * fade(0.0, GLARE_BELOW_M, altitude_m));
    vec3 centre = origin_side.xyz - up * (altitude_m + wreck * WRECK_LIFT_M);
    centre += 10.0 * wreck * (up_throttle.xyz - ground_normal * dot(up_throttle.xyz, ground_normal));
    vec3 position = centre + (east * v_at.x + cross(ground_normal, east) * v_at.y) * RADIUS_M;
    gl_Position = v_wreck_glare == vec2(0.0) ? vec4(0.0) : decal_clip(position, 5.0);
}

#else
out vec4 pixel;

void main() {
    float out_at = length(v_at), rays = table_noise(vec3(7.0 * v_at / max(out_at, 0.01), 1.5 * out_at));
    float soot = fade(0.35, 0.65 + 0.35 * rays, out_at + 0.12 * table_noise(vec3(9.0 * v_at, 0.0)));
    float glare = max(1.0 - out_at, 0.0);
    pixel = vec4(0.012, 0.009, 0.008, 0.96) * (soot * v_wreck_glare.x) +
            vec4(0.9, 0.42, 0.14, 0.0) * (glare * glare * v_wreck_glare.y);
}
#endif
