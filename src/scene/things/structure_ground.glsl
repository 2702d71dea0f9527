// The ground around a building: trodden, dark along the walls, and marked with the colour of its side.

#define FIRST_INSTANCE_LOCATION 0
#include "scene/things/structure_kind.glsl"

VARYING vec3 v_position;
VARYING vec2 v_at; // in radii
flat VARYING vec4 v_instance;
flat VARYING vec2 v_radius_progress, v_shadow_at;

const float REACH = 1.7, MARKING_AT = 1.12;

#ifdef VERTEX
void main() {
    float radius = shapes[int(kind_side_running_plan.x)].radius;
    v_at = quad_corner() * REACH;
    v_position = placed(vec3(v_at.x, 0.0, v_at.y) * radius);
    vec3 sun = scene.sun_dir * model_axes();
    v_shadow_at = -0.7 * daylight(sun.y) * sun.xz / (length(sun.xz) + 0.25);
    v_instance = kind_side_running_plan;
    v_radius_progress = vec2(radius * forward_scale.w, origin_progress.w);
    gl_Position = decal_clip(v_position, 0.6 + 0.004 * length(v_position));
}

#else
out vec4 pixel;

void main() {
    float radius_m = v_radius_progress.x, pixel_m = metres_per_pixel(v_position), out_at = length(v_at);
    float distant = smoothstep(300.0, 1200.0, scene.altitude_m);
    float trodden = mix(0.2, 0.5, distant) * fade(0.9, 1.4, out_at + 0.25 * table_noise(vec3(4.0 * v_at, v_instance.x)) - 0.12);
    float shade = 0.85 * sky_cover(v_instance.x, vec3(v_at.x, 0.0, v_at.y)) * v_radius_progress.y * v_radius_progress.y;
    // The true shadow is only a pixel or two from afar; this one lifts the building off the ground.
    shade = max(shade, 0.7 * distant * v_radius_progress.y * fade(0.7, 0.95, distance(v_at, v_shadow_at)));
    pixel = vec4(0.0, 0.0, 0.0, 1.0 - (1.0 - trodden) * (1.0 - shade));

    float arcs = smoothstep(0.0, pixel_m / radius_m, min(abs(v_at.x), abs(v_at.y)) - 0.3);
    float marking = line((out_at - MARKING_AT) * radius_m, max(0.05, 0.8 * pixel_m), pixel_m) * arcs;
    // From nearby the paint on the building says enough.
    marking *= smoothstep(350.0, 800.0, scene.altitude_m);
    float brightness = mix(0.35, 1.0, v_instance.z);
    pixel = mix(pixel, vec4(side_colour(v_instance.y) * brightness, 1.0), marking * float(v_instance.w == PLAN_NONE));
}
#endif
