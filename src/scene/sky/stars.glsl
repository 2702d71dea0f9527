// Each star as a spot that is as many pixels wide wherever in the picture it stands.

#include "scene/sky/sky.glsl"

VARYING vec2 v_at; // in its widths
flat VARYING vec3 v_light;

#ifdef VERTEX
layout(location = 0) in vec4 direction;
layout(location = 1) in vec4 light_spread; // beyond a pixel, in radians

const float REACH = 2.5;

void main() {
    vec4 clip = scene.view_proj * vec4(direction.xyz, 0.0);
    gl_Position = vec4(0.0);
    if (max(abs(clip.x), abs(clip.y)) > 1.2 * clip.w) return;
    vec4 air = air_at(direction.xyz);
    v_light = light_spread.rgb * ((1.0 - air.a) * seen_through(air, direction.xyz));
    v_at = quad_corner() * REACH;
    float pixels = scene.coarseness + light_spread.w * 0.5 * scene.viewport.y / scene.tan_half_y;
    gl_Position = vec4(clip.xy + v_at * pixels * 2.0 / scene.viewport * clip.w, clip.w, clip.w);
}
#else
out vec4 pixel;

void main() {
    vec3 light = v_light * exp(-1.1 * dot(v_at, v_at));
    pixel = vec4(light + dither() * min(light, 0.0006), 0.0);
}
#endif
