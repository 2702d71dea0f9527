// What the shaders of robots, buildings and hoppers have in common.

#include "scene/light/corner_light.glsl"
#include "scene/noise.glsl"
#include "scene/shadows/shadows.glsl"

// Whichever side the player has, its own colour is blue, as in the interface.
bool is_opponent(float side) { return abs(side - scene.own_side) > 0.5; }

vec3 side_colour(float side) { return is_opponent(side) ? vec3(1.0, 0.035, 0.025) : vec3(0.015, 0.33, 1.0); }

// The models are lit in cyan; the opponent gets those lights in its own colour.
vec3 side_light(vec3 colour, float side) {
    bool cyan = colour.b > 1.6 * colour.r && colour.b > 0.5;
    return cyan && is_opponent(side) ? vec3(1.0, 0.05, 0.03) * colour.b : colour;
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

// The same along both axes of a sheet, whose pixels may be narrow one way and long the other.
vec2 line(vec2 distance, vec2 half_width, vec2 pixel) {
    return clamp((half_width - abs(distance)) / pixel + 0.5, 0.0, 1.0) * min(2.0 * half_width / pixel, 1.0);
}

// Cuts a surface into riveted sheets, each with its own tone and sheen. `at` is in metres, and so is `pixel`, which tells
// how far the next pixel is along each axis. Of those in walls, the share `vents` are louvres.
void plate(inout Surface surface, vec2 at, vec2 size, vec2 pixel, float vents) {
    vec3 chance = table_chances(vec3(at / size, 0.0));
    if (chance.z < 0.35) {
        size.x *= 0.5;
        chance.xy = fract(chance.xy + 0.37 * floor(at.x / size.x));
    }
    vec2 inside = (0.5 - abs(fract(at / size) - 0.5)) * size, shares = pixel / size;
    float sharp = fade(0.15, 0.6, max(shares.x, shares.y)), longest = max(pixel.x, pixel.y);
    vec2 seams = line(inside, clamp(0.3 * pixel, 0.011, 0.04), pixel), lips = line(inside - 0.03 - pixel, vec2(0.018), pixel);
    float seam = max(seams.x, seams.y), lip = max(lips.x, lips.y);
    float to_edge = min(inside.x, inside.y), along = max(inside.x, inside.y);
    float rivet = line(length(vec2(to_edge - 0.085, mod(along, 0.26) - 0.085)), 0.014, longest) * fade(0.02, 0.06, longest);
    float louvre = 0.0;
    if (vents > 0.0) {
        float slats = mix(0.5, step(0.5, fract(at.y / 0.13)), fade(0.025, 0.06, pixel.y));
        float in_wall = step(abs(dot(surface.normal, scene.vertical)), 0.5);
        louvre = step(1.0 - vents, chance.y) * in_wall * smoothstep(0.2, 0.2 + longest, to_edge) * slats * sharp;
    }
    surface.albedo *= (1.0 + 0.2 * (chance.x - 0.5) * sharp) * (1.0 - 0.65 * seam + 0.3 * lip - 0.4 * rivet - 0.7 * louvre);
    surface.gloss *= 1.0 - seam;
    surface.normal = normalize(surface.normal + 0.07 * sharp * (chance - 0.5));
}

void dust(inout Surface surface, float cover) {
    surface.albedo = mix(surface.albedo, vec3(0.36, 0.21, 0.12), cover);
    surface.gloss *= 1.0 - cover;
}

// Bare metal shows its surroundings: bright toward the sun's side of the sky, dark where it mirrors the ground.
void polish(inout Surface surface, float metal) {
    vec3 mirrored = reflect(normalize(surface.position), surface.normal);
    float sunward = 0.5 + 0.5 * dot(mirrored, scene.sun_dir), rise = dot(mirrored, scene.vertical);
    float surroundings = 0.42 + 0.26 * smoothstep(-0.25, 0.05, rise) + 0.75 * sunward * sunward * sunward * sunward;
    surface.albedo *= mix(1.0, surroundings, metal);
    surface.gloss = mix(surface.gloss, min(1.5 * surface.gloss, 1.0), metal);
    // The bright band of the horizon, which even a side in shadow shows.
    vec3 horizon = v_sky_night.rgb * vec3(1.15, 1.0, 0.9);
    surface.glow += surface.albedo * horizon * (0.9 * metal * surface.openness * fade(0.0, 0.45, abs(rise - 0.15)));
}

vec4 finish(Surface surface) {
    return vec4(light_thing(surface, sunlight_at(surface.position, surface.normal)), 1.0);
}
