// A shadow as one soft ellipse: short and dense at noon, long and pale at sunset, a faint spot at night.

#include "scene/scene.glsl"

layout(std140, binding = 3) uniform Blobs { float strength; };

VARYING vec2 v_at;
flat VARYING vec2 v_alpha_core;

#ifdef VERTEX
layout(location = 0) in vec4 base_radius;
layout(location = 1) in vec4 up_height;
layout(location = 2) in vec4 lamp; // xyz is as long as the lamp is strong

const float MIN_SIN_ALT = 0.22, MAX_STRETCH = 3.2;

void main() {
    vec3 up = up_height.xyz;
    float radius = max(base_radius.w, 0.05), height = max(up_height.w, 0.0), sin_alt = dot(scene.sun_dir, up);
    float day = lamp.w < 0.0 ? 0.0 : clamp((sin_alt - 0.02) / 0.18, 0.0, 1.0), sine = clamp(sin_alt, MIN_SIN_ALT, 1.0);
    float stretch = min(1.0 / sine, MAX_STRETCH);
    vec3 away = up * sin_alt - scene.sun_dir + 1e-4 * cross(up, vec3(0.01, 1.0, 0.0));
    float reach = radius * mix(1.0, stretch, day), shift = 0.6 * height * sqrt(1.0 - sine * sine) / sine * day;
    v_alpha_core = mix(vec2(0.36, 0.1), vec2(0.72 / (1.0 + 0.28 * (stretch - 1.0)), 0.52), day);
    if (lamp.w > 0.0) {
        away = lamp.xyz;
        shift = 0.5 * lamp.w;
        reach = radius + shift;
        v_alpha_core = vec2(0.4 * length(lamp.xyz), 0.3);
    }
    away = normalize(away);
    v_at = quad_corner();
    vec3 position = base_radius.xyz + away * (min(shift, 2.0 * reach) + v_at.y * reach) + cross(up, away) * (v_at.x * radius);
    gl_Position = decal_clip(position, 0.15 + 0.3 * reach + 0.002 * length(position));
}

#else
out vec4 pixel;

void main() {
    float core = 1.0 - smoothstep(v_alpha_core.y, 1.0, length(v_at));
    pixel = vec4(0.012, 0.007, 0.006, strength * v_alpha_core.x * core);
}
#endif
