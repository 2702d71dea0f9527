// What the shaders of robots, buildings and hoppers have in common.

#include "scene/light/lighting.glsl"
#include "scene/noise.glsl"
#include "scene/shadows/shadows.glsl"

vec3 side_colour(float side) { return side < 0.5 ? vec3(0.02, 0.40, 1.0) : vec3(1.0, 0.035, 0.025); }

// The models are lit in cyan; the second side gets those lights in its own colour.
vec3 side_light(vec3 colour, float side) {
    bool cyan = colour.b > 1.6 * colour.r && colour.b > 0.5;
    return cyan && side > 0.5 ? vec3(1.0, 0.10, 0.06) * colour.b : colour;
}

vec2 turned(vec2 v, float angle) { return v * cos(angle) + vec2(-v.y, v.x) * sin(angle); }

// 1 on a line at distance 0, for a pixel of the given size. Lines thinner than a pixel fade instead of flickering.
float line(float distance, float half_width, float pixel) {
    return clamp((half_width - abs(distance)) / pixel + 0.5, 0.0, 1.0) * min(2.0 * half_width / pixel, 1.0);
}

vec3 facing_eye(vec3 normal, vec3 position) {
    // Smooth normals tip a little past the outline of a round thing without the surface being seen from behind.
    return normalize(dot(normal, normalize(position)) > 0.25 ? -normal : normal);
}

// Cuts a surface into plates with seams between them, each with its own tone and sheen. `at` is in metres.
void plate(inout Surface surface, vec2 at, vec2 size, float pixel_m) {
    vec2 cell = at / size;
    cell.x += 0.5 * floor(cell.y);
    vec3 chance = mix(hash3(vec3(cell, 0.0)), vec3(0.5), smoothstep(0.15, 0.6, pixel_m / size.y));
    vec2 inside = (0.5 - abs(fract(cell) - 0.5)) * size;
    float to_edge = min(inside.x, inside.y);
    float seam = line(to_edge, 0.016, pixel_m), rivet = line(length(inside - 0.11), 0.02, pixel_m);
    float worn = smoothstep(0.16 + pixel_m, 0.0, to_edge) * min(0.1 / pixel_m, 1.0);
    surface.albedo *= (0.9 + 0.2 * chance.x) * (1.0 - 0.6 * seam - 0.4 * rivet) * (1.0 - 0.12 * worn);
    surface.gloss *= (0.85 + 0.3 * chance.y) * (1.0 - seam);
    surface.normal = normalize(surface.normal + 0.05 * (chance - 0.5));
}

void dust(inout Surface surface, float cover) {
    surface.albedo = mix(surface.albedo, vec3(0.36, 0.21, 0.12), cover);
    surface.gloss *= 1.0 - cover;
}

// Bare metal shows its surroundings: bright toward the sun's side of the sky, dark where it mirrors the ground.
void polish(inout Surface surface, float metal) {
    vec3 mirrored = reflect(normalize(surface.position), surface.normal);
    float sunward = 0.5 + 0.5 * dot(mirrored, scene.sun_dir);
    float skyward = smoothstep(-0.5, 0.3, dot(mirrored, scene.vertical));
    surface.albedo *= mix(1.0, 0.55 + 0.3 * skyward + 0.45 * sunward * sunward, metal);
    surface.gloss = mix(surface.gloss, min(1.5 * surface.gloss, 1.0), metal);
}

vec4 finish(Surface surface) { return vec4(light_surface(surface, sunlight_at(surface.position, surface.normal)), 1.0); }
