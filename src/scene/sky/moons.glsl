// A lumpy rock lit by the sun.

#include "scene/noise.glsl"
#include "scene/sky/sky.glsl"

VARYING vec3 v_offset; // from the middle, in radii
flat VARYING vec4 v_body;
flat VARYING float v_pixel; // likewise

#ifdef VERTEX
layout(location = 0) in vec4 body; // its direction and angular radius

void main() {
    float pixel = 2.0 * scene.tan_half_y / scene.viewport.y * scene.coarseness, radius = max(body.w, 1.2 * pixel);
    v_body = vec4(body.xyz, radius);
    v_pixel = pixel / radius;
    vec3 side = normalize(cross(body.xyz, scene.view_up)), upright = cross(side, body.xyz);
    v_offset = mat2x3(side, upright) * quad_corner() * (1.2 + v_pixel);
    vec4 clip = scene.view_proj * vec4(body.xyz + v_offset * radius, 0.0);
    gl_Position = vec4(clip.xy, clip.w, clip.w);
}
#else
out vec4 pixel;

void main() {
    vec3 offset = v_offset * (0.9 + 0.25 * value_noise(v_offset * 1.1 + 7.0));
    vec3 normal = offset - v_body.xyz * sqrt(max(1.0 - dot(offset, offset), 0.0));
    float pits = 0.6 * value_noise(normal * 3.5) + 0.4 * value_noise(normal * 9.0);
    float lit = smoothstep(-0.05, 0.7, dot(normal, sky.sun.xyz) + 0.4 * (pits - 0.5));
    vec3 rock = vec3(0.74, 0.68, 0.62) * (0.5 + 0.7 * pits) * (lit + 0.04);
    float cover = clamp((1.0 - length(offset)) / v_pixel + 0.5, 0.0, 1.0);

    vec3 ray = normalize(v_body.xyz + v_offset * v_body.w);
    vec4 air = air_at(ray);
    pixel = vec4(roll_off(rock * seen_through(air, ray) + air.rgb), 1.0) * cover;
}
#endif
