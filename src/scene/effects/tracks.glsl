// One stride of a robot: two prints on either side, pressed into the dust.

#include "scene/sprites.glsl"

const float HALF_WIDTH_M = 0.55, GAUGE_M = 0.33;
const vec2 HALF_SOLE_M = vec2(0.075, 0.115);

VARYING vec2 v_at; // metres to the right and ahead
flat VARYING vec4 v_depth_half_length_sun;
flat VARYING float v_pixel_m;

#ifdef VERTEX
layout(location = 0) in vec4 middle_depth;
layout(location = 1) in vec4 half_way;

void main() {
    vec3 middle = middle_depth.xyz, ahead = normalize(half_way.xyz), right = normalize(cross(ahead, up_at(middle)));
    v_at = quad_corner() * vec2(HALF_WIDTH_M, length(half_way.xyz));
    vec2 sun = vec2(dot(scene.sun_dir, right), dot(scene.sun_dir, ahead)) * (1.0 - night_at(scene.vertical));
    v_depth_half_length_sun = vec4(middle_depth.w, length(half_way.xyz), sun);
    v_pixel_m = metres_per_pixel(middle);
    gl_Position = decal_clip(middle + right * v_at.x + ahead * v_at.y, 0.15 + 0.004 * length(middle));
}

#else
out vec4 pixel;

void main() {
    float spacing_m = v_depth_half_length_sun.y, blur_m = 0.025 + 0.7 * v_pixel_m;
    vec2 at = vec2(v_at.x - sign(v_at.x) * GAUGE_M, (fract(v_at.y / spacing_m + 0.25 * sign(v_at.x)) - 0.5) * spacing_m);
    float outside = rounded_box(at, HALF_SOLE_M, 0.05), print = smoothstep(blur_m, -blur_m, outside);
    // The wall of the hollow that lies toward the sun is in shade.
    float wall = clamp(dot(at / HALF_SOLE_M, v_depth_half_length_sun.zw), -1.0, 1.0);
    pixel = vec4(0.0, 0.0, 0.0, v_depth_half_length_sun.x * print * (0.27 + 0.22 * wall));
}
#endif
