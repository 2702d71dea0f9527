#include "scene/noise.glsl"

#include "scene/globe/ground.glsl"
#include "scene/ground/deposit_colours.glsl"
#include "scene/light/corner_light.glsl"
#include "scene/shadows/shadows.glsl"

const int SAND = 0, BASALT = 1, ORE = 2, ICE = 3, SLAB = 4;

VARYING vec3 position;
VARYING vec3 carved_normal;
VARYING vec3 grain_place; // in its pattern
VARYING float height;     // above the ground, in radii
VARYING float height_m;
VARYING vec3 soil;
flat VARYING vec4 tint_kind;

#ifdef VERTEX
layout(location = 0) in vec3 lump_position;
layout(location = 1) in vec3 lump_normal;
layout(location = 4) in vec4 place_radius;
layout(location = 5) in vec4 up_spin;
layout(location = 6) in vec4 in_tint_kind;

// Cuts the lump with a dozen planes of its own, and rounds the edges between them. Gives the normal.
vec3 chisel(inout vec3 point, float seed, float sharpness) {
    float sum = 1.0;
    vec3 normal = lump_normal * sign(dot(lump_normal, point));
    for (int i = 0; i < 12; ++i) {
        vec3 dice = hash3(vec3(seed, i, 0));
        float turn = 2.4 * float(i) + 1.2 * dice.x, rise = (float(i) + 2.0 * dice.y - 2.5) / 9.0;
        vec3 face = normalize(vec3(cos(turn), 2.2 * rise * abs(rise) + 0.15, sin(turn)));
        float weight = pow(max(dot(point, face) / (0.5 + 0.36 * dice.z), 1e-3), sharpness);
        sum += weight;
        normal += weight * face;
    }
    point *= pow(sum, -1.0 / sharpness);
    return normalize(normal);
}

void main() {
    int kind = int(in_tint_kind.w);
    float seed = up_spin.w * 4096.0;
    vec3 dice = hash3(vec3(seed, -1.0, 0.0));
    vec3 point = (lump_position - vec3(0.0, 0.4, 0.0)) * vec3(1.3, 1.9, 1.3);
    vec3 normal = chisel(point, seed, kind == SAND ? 14.0 : 40.0);
    vec3 stretch = vec3(1.22, (0.7 + 0.45 * dice.x) * (kind == ICE ? 1.4 : 1.0), 1.2 - 0.25 * dice.y);
    if (kind == SLAB) stretch.y = 0.55 + 0.15 * dice.x;
    point = point * stretch + vec3(0.35 * point.y, 0.12, 0.0);
    normal = normalize(normal / stretch);
    if (kind == SLAB) { // worn flat on top
        float top = 0.36 + 0.08 * dice.y, worn = smoothstep(top - 0.03, top + 0.03, point.y);
        point.y = min(point.y, mix(top, point.y, 0.2));
        normal = normalize(mix(normal, vec3(0.0, 1.0, 0.0), 0.85 * worn));
    }

    vec3 up = up_spin.xyz, first = normalize(cross(abs(up.y) > 0.92 ? vec3(1, 0, 0) : vec3(0, 1, 0), up));
    vec3 side = first * cos(up_spin.w) + cross(up, first) * sin(up_spin.w);
    mat3 axes = mat3(side, up, cross(side, up));
    position = place_radius.xyz + axes * point * place_radius.w;
    carved_normal = axes * normal;
    grain_place = axes * point * 0.07 * sqrt(place_radius.w) + dice;
    height = point.y;
    height_m = point.y * place_radius.w;
    tint_kind = in_tint_kind;
    gl_Position = to_target(position);
#ifndef CASTER
    light_corner(position);
    soil = planet_colour(map_place(up, 1.0), position);
#endif
}
#elif defined(CASTER)
void main() {}
#else
out vec4 colour;

// A tile laid on from three sides: the slope, and the tone in w.
vec4 grain(vec3 place, vec3 normal, float tile) {
    vec3 share = normal * normal;
    vec3 x = texture(relief_tiles, vec3(place.yz, tile)).xyz * 2.0 - 1.0;
    vec3 y = texture(relief_tiles, vec3(place.zx, tile)).xyz * 2.0 - 1.0;
    vec3 z = texture(relief_tiles, vec3(place.xy, tile)).xyz * 2.0 - 1.0;
    return share.x * vec4(0.0, x) + share.y * vec4(y.y, 0.0, y.xz) + share.z * vec4(z.xy, 0.0, z.z);
}

void main() {
    int kind = int(tint_kind.w);
    vec3 up = scene.vertical, smooth_normal = normalize(carved_normal);
    vec3 facet = normalize(cross(dFdx(position), dFdy(position)));
    vec3 hewn = mix(smooth_normal, facet * sign(dot(facet, smooth_normal)), kind == ORE || kind == ICE ? 0.8 : 0.3);
    vec4 rough = grain(grain_place, smooth_normal, ROCK_FACE_TILE);
    vec4 fine = grain(3.3 * grain_place, smooth_normal, ROCK_FACE_TILE), finest = grain(13.0 * grain_place, smooth_normal, GRAVEL_TILE);
    vec3 normal = normalize(hewn - (1.5 * rough.xyz + 1.4 * fine.xyz + 1.1 * finest.xyz) * (kind == ICE ? 0.4 : 1.0));

    vec3 albedo = mix(vec3(0.088, 0.066, 0.056), soil, 0.3);
    float dust = 0.3 * smoothstep(0.7, 1.0, dot(normal, up) - rough.w);
    dust += 0.5 * (1.0 - smoothstep(0.0, 0.16, height + 0.3 * rough.w));
    float gloss = 0.1;
    vec3 glow = vec3(0.0);
    if (kind == SAND) {
        albedo = REGOLITH_COLOUR * vec3(0.85, 0.78, 0.7);
        dust = gloss = 0.0;
    } else if (kind == SLAB) { // beds of sandstone, with dust on every ledge
        float bed = 1.3 * height_m + 1.2 * rough.w, steep = fade(0.8, 0.97, dot(smooth_normal, up));
        float ledge = sin(TAU * bed) * steep * fade(0.15, 0.5, metres_per_sample(position));
        normal = normalize(normal + 0.25 * ledge * up);
        albedo = mix(albedo, soil, 0.2) * exp2(steep * (1.1 * value_noise(vec3(bed, 0.0, 0.0)) - 0.7) + 0.12 * ledge);
        dust += 0.35 * (1.0 - steep) * fade(-0.2, 0.12, grain(0.31 * grain_place, up, PLAIN_TILE).w * 3.0 + rough.w);
        dust = min(dust, 1.0);
    } else if (kind == ORE) {
        albedo = mix(ORE_COLOUR * 2.2, ORE_VEIN_COLOUR, smoothstep(-0.08, 0.15, rough.w + 0.4 * (tint_kind.r - 1.0)));
        dust *= 0.1;
        gloss = 0.65;
    } else if (kind == ICE) {
        albedo = mix(DEEP_ICE_COLOUR, ICE_COLOUR, clamp(0.65 * height + abs(rough.w), 0.0, 1.0));
        dust = 0.0;
        gloss = 0.8;
        glow = DEEP_ICE_COLOUR * sky_light(dot(scene.sun_dir, up)) * 1.1; // light that has passed through it
    }
    albedo = mix(albedo * tint_kind.rgb * exp2(kind == ICE ? 0.0 : 1.3 * rough.w + 1.6 * fine.w + 1.4 * finest.w), soil, dust);

    float openness = 0.55 + 0.45 * smoothstep(0.0, 0.45, height);
    Surface surface = Surface(position, normal, albedo, gloss, openness, glow);
    colour = vec4(light_thing(surface, sunlight_at(position, smooth_normal)), 1.0);
}
#endif
