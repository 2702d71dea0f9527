// One stride of a robot: two prints on either side, pressed into the dust.

#include "scene/effects/billow.glsl"
#include "scene/sprites.glsl"

const float HALF_WIDTH_M = 0.55, GAUGE_M = 0.33;
const vec2 HALF_SOLE_M = vec2(0.085, 0.13);

VARYING vec2 v_at; // metres to the right and ahead
flat VARYING vec4 v_depth_half_length_sun;
flat VARYING float v_pixel_m;
flat VARYING vec3 v_dust;

#ifdef VERTEX
layout(location = 0) in vec4 middle_depth;
layout(location = 1) in vec4 half_way;

void main() {
    vec3 middle = middle_depth.xyz, ahead = normalize(half_way.xyz), right = normalize(cross(ahead, up_at(middle)));
    v_at = quad_corner() * vec2(HALF_WIDTH_M, length(half_way.xyz));
    vec2 sun = vec2(dot(scene.sun_dir, right), dot(scene.sun_dir, ahead)) * (1.0 - night_at(scene.vertical));
    v_depth_half_length_sun = vec4(middle_depth.w, length(half_way.xyz), sun);
    v_dust = 0.8 * DUST * light_in_air(scene.vertical);
    v_pixel_m = metres_per_sample(middle);
    gl_Position = decal_clip(middle + right * v_at.x + ahead * v_at.y, 0.5 + 0.015 * length(middle));
}

#else
out vec4 pixel;

void main() {
    float spacing_m = v_depth_half_length_sun.y, blur_m = 0.02 + 0.7 * v_pixel_m;
    vec2 at = vec2(v_at.x - sign(v_at.x) * GAUGE_M, (fract(v_at.y / spacing_m + 0.25 * sign(v_at.x)) - 0.5) * spacing_m);
    float outside = rounded_box(at, HALF_SOLE_M, 0.07), print = fade(-blur_m, blur_m, outside);
    // The wall of the hollow that lies toward the sun is in shade.
    float wall = clamp(dot(at / HALF_SOLE_M, v_depth_half_length_sun.zw), -1.0, 1.0);
    float tread = cos(at.y * TAU / 0.075) * fade(0.015, 0.035, v_pixel_m);
    pixel = vec4(0.0);
    // Under the bright dust, which is pushed up around the print, the soil is darker.
    paint(pixel, vec3(0.0), 0.08 * fade(0.03, HALF_WIDTH_M - GAUGE_M, abs(at.x)));
    paint(pixel, v_dust, (0.2 - 0.14 * wall) * fade(0.01, 0.07, outside) * (1.0 - print) * min(0.03 / v_pixel_m, 1.0));
    paint(pixel, vec3(0.0), print * (0.3 + 0.14 * wall + 0.07 * tread));
    // From afar, the prints of an army would hide the army.
    pixel *= v_depth_half_length_sun.x * mix(1.0, 0.42, smoothstep(0.02, 0.07, v_pixel_m));
}
#endif
