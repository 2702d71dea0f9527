#include "scene/effects/billow.glsl"
#include "scene/sprites.glsl"

VARYING vec2 v_at;
VARYING float v_height; // above the ground, in radii
flat VARYING vec4 v_colour;
flat VARYING vec3 v_sunward_seed;

#ifdef VERTEX
layout(location = 0) in vec4 origin_life;
layout(location = 1) in vec4 drift_radius;
layout(location = 2) in vec4 opacity_seed_glow;

void main() {
    float life = origin_life.w, left = 1.0 - life, spread = 1.0 - left * left * left;
    float radius_m = drift_radius.w * mix(0.25, 1.0, 0.5 * (spread + life));
    vec3 up = up_at(origin_life.xyz);
    vec3 centre = origin_life.xyz + drift_radius.xyz * spread + up * (0.35 * radius_m);
    v_at = quad_corner();
    vec3 position = facing_corner(centre, v_at * radius_m);
    v_height = dot(position - origin_life.xyz, up) / radius_m;

    // A puff that would fill the picture thins out.
    float opacity = opacity_seed_glow.x * smoothstep(0.0, 0.06, life) * smoothstep(0.0, 0.9, left) *
                    smoothstep(1.0, 2.5, length(centre) / radius_m);
    vec3 engines = vec3(1.3, 0.8, 0.4) * (opacity_seed_glow.z * pow(left, 8.0));
    v_colour = vec4(roll_off(DUST * (light_in_air(up) + engines)), opacity);
    v_sunward_seed = vec3(dot(scene.sun_dir, scene.view_right), dot(scene.sun_dir, scene.view_up), opacity_seed_glow.y + life);
    gl_Position = opacity < 0.004 ? vec4(0.0) : decal_clip(position, 0.3 * radius_m);
}

#else
out vec4 pixel;

void main() {
    float thick = billow(v_at, v_sunward_seed.z), shade = 0.62 + 0.45 * thick + 0.3 * dot(v_at, v_sunward_seed.xy);
    pixel = vec4(v_colour.rgb * shade, 1.0) * (v_colour.a * smoothstep(0.0, 0.8, thick) * smoothstep(0.0, 0.3, v_height));
}
#endif
