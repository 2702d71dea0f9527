// The ring under a selected or targeted robot, and the arrowhead that stands for one too small to see.

#include "scene/things/things.glsl"

VARYING vec2 v_at; // in radii of the ring, y ahead
flat VARYING vec4 v_state;
flat VARYING vec2 v_arrow_pixel;

const float QUAD_REACH = 1.35;

#ifdef VERTEX
layout(location = 0) in vec4 position_scale;
layout(location = 1) in vec3 up;
layout(location = 2) in vec4 forward_arrow;
layout(location = 3) in vec4 side_selected_targeted_health;

void main() {
    vec3 centre = position_scale.xyz, right = normalize(cross(up, forward_arrow.xyz));
    float pixel_m = metres_per_pixel(centre), arrow = forward_arrow.w;
    float least_px = mix(6.0, 4.0, smoothstep(1500.0, 8000.0, length(centre))) * scene.viewport.y / 800.0;
    float radius_m = max(0.85 * position_scale.w, least_px * pixel_m);
    v_at = quad_corner() * QUAD_REACH;
    v_state = side_selected_targeted_health;
    v_arrow_pixel = vec2(arrow, pixel_m / radius_m);
    vec3 position = centre + (right * v_at.x + cross(right, up) * v_at.y) * radius_m;
    gl_Position = decal_clip(position, 0.4 * radius_m + mix(0.002, 0.03, arrow) * length(centre));
}

#else
out vec4 pixel;

void lay(vec3 colour, float cover) { pixel = mix(pixel, vec4(colour, 1.0), cover); }

void main() {
    float arrow = v_arrow_pixel.x, size = v_arrow_pixel.y;
    float selected = v_state.y, targeted = v_state.z, health = v_state.w;
    float to_ring = length(v_at) - 1.0, half_width = max(0.035, 0.65 * size), turn = atan(v_at.x, -v_at.y) / PI;
    pixel = vec4(0.0);

    float dashes = targeted > 0.5 ? step(0.3, fract(2.0 * turn + scene.time_s)) : 1.0;
    float ring = max(selected * (1.0 - arrow), targeted) * dashes;
    vec3 ring_colour = targeted > 0.5 ? vec3(1.0, 0.75, 0.05) : vec3(0.25, 1.0, 0.35);
    lay(vec3(0.0), 0.35 * ring * line(to_ring, half_width + size, size));
    lay(ring_colour * (abs(turn) >= 1.0 - health ? 1.0 : 0.12), ring * line(to_ring, half_width, size));

    vec2 folded = vec2(abs(v_at.x), v_at.y);
    float outside = max(dot(folded - vec2(0.0, 0.8), vec2(0.92, 0.39)), -0.42 - 0.3 * folded.x - folded.y) / size;
    lay(selected > 0.5 ? vec3(0.5, 1.0, 0.55) : vec3(0.01), arrow * clamp(1.4 + 0.4 * selected - outside, 0.0, 1.0));
    lay(side_colour(v_state.x), arrow * clamp(0.5 - outside, 0.0, 1.0));
}
#endif
