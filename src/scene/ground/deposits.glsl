#include "scene/noise.glsl"

#include "scene/globe/ground.glsl"
#include "scene/ground/deposit_colours.glsl"
#include "scene/light/corner_light.glsl"
#include "scene/shadows/shadows.glsl"

const float FRINGE = 1.45;
const int CELLS = 6;
const int REGOLITH = 0, ORE = 1, ICE = 2;

VARYING vec3 position;
VARYING vec3 patch_slope;
VARYING vec3 from_middle;
VARYING vec2 place; // in radii from the middle
VARYING vec3 soil;
VARYING vec3 v_chart_place_growth;
VARYING mat2x3 v_chart_axes;
flat VARYING vec4 kind_share_seed_radius;

#ifdef VERTEX
layout(location = 0) in vec4 middle_half_side;
layout(location = 1) in vec4 first_kind;
layout(location = 2) in vec4 second_share;
layout(location = 3) in mat3 heights_m;
layout(location = 6) in float seed;

// The weights of the parabola through three values at -1, 0 and 1, and those of its slope.
vec3 through(float x) { return vec3(0.5 * x * (x - 1.0), 1.0 - x * x, 0.5 * x * (x + 1.0)); }
vec3 slope_through(float x) { return vec3(x - 0.5, -2.0 * x, x + 0.5); }

void main() {
    int cell = gl_VertexID / 6;
    vec2 at = (2.0 * vec2(cell % CELLS, cell / CELLS) + 1.0 + quad_corner()) / float(CELLS) - 1.0;
    mat2x3 axes = mat2x3(first_kind.xyz, second_share.xyz);
    vec3 row = heights_m * through(at.y);
    position = middle_half_side.xyz + axes * at * middle_half_side.w;
    position += cross(axes[0], axes[1]) * dot(row, through(at.x));
    patch_slope = axes * vec2(dot(row, slope_through(at.x)), dot(heights_m * slope_through(at.y), through(at.x))) /
                  middle_half_side.w;
    place = at * FRINGE;
    from_middle = axes * at;
    kind_share_seed_radius = vec4(first_kind.w, second_share.w, seed, middle_half_side.w / FRINGE);
    // Nearer the eye on the same ray, so that it wins against the ground that it lies on.
    // Seen at a slant it comes only a little nearer, or it would show through the crests before it.
    float distance_m = length(position), steepness = abs(dot(position, up_at(position))) / distance_m;
    float slanted_m = 0.25 * middle_half_side.w + 0.01 * distance_m;
    gl_Position = decal_clip(position, min(0.1 * distance_m, slanted_m + distance_m * smoothstep(0.3, 1.0, steepness)));

    light_corner(position);
    Chart chart = chart_at(position);
    v_chart_place_growth = vec3(chart.place, chart.growth);
    v_chart_axes = chart.axes;
    soil = planet_colour(map_place(up_at(position), 1.0), position);
}
#else
out vec4 colour;

// A tile laid over the patch; all four channels from -1 to 1.
vec4 pattern(float tile, float side_m, float pixel_m) {
    vec2 uv = place * kind_share_seed_radius.w / side_m + 0.37 * kind_share_seed_radius.z;
    return textureLod(relief_tiles, vec3(uv, tile), log2(pixel_m * 1024.0 / side_m)) * 2.0 - 1.0;
}

void main() {
    int kind = int(kind_share_seed_radius.x);
    float share = kind_share_seed_radius.y, seed = kind_share_seed_radius.z;
    float lobes = table_noise(vec3(place * 1.7, seed)) + 0.5 * table_noise(vec3(place * 4.6, seed)) - 0.75;
    float outward = length(place) * (1.0 + 0.45 * lobes), inside = mix(0.35, 1.0, sqrt(share)) - outward;
    if (outward > 1.6) discard;

    vec3 up = up_at(position);
    Chart chart = Chart(v_chart_place_growth.xy, v_chart_place_growth.z, v_chart_axes);
    Pixel pixel = pixel_at(chart, position, up - patch_slope);
    vec3 slope = detail_at(chart, pixel, kind == REGOLITH ? 0.3 : 0.0).slope;
    vec4 fine = pattern(GRAVEL_TILE, 15.0, pixel.size_m), broad = pattern(PLAIN_TILE, 130.0, pixel.size_m);
    vec4 plates = pattern(ROCK_FACE_TILE, 42.0, pixel.size_m);
    float depth = inside + 1.1 * broad.z, core = smoothstep(0.0, 0.7, depth);

    vec3 albedo;
    float gloss = 0.0;
    if (kind == REGOLITH) { // a drift of pale sand, in a seam of the dark grit that the wind has sorted out
        float tone = 0.5 * fine.z + 0.9 * broad.z - 0.1 * broad.w + 0.35 * core - 0.4;
        albedo = REGOLITH_COLOUR * exp2(tone * vec3(0.8, 1.0, 1.15));
        slope = 0.6 * slope + chart.axes[0] * (0.3 * broad.w + 0.14 * fine.w) + chart.axes * fine.xy * 0.3;
        depth += 0.06 * broad.w + 0.3 * fine.z;
        albedo = mix(vec3(0.13, 0.06, 0.035), albedo, smoothstep(-0.04, 0.2, depth));
        depth += 0.1;
    } else if (kind == ORE) { // an outcrop, with dust in its cracks
        albedo = mix(ORE_COLOUR * exp2(2.0 * plates.z + 0.5 - 0.5 * core), ORE_VEIN_COLOUR,
                     0.6 * smoothstep(0.1, 0.6, abs(fine.z)) * core);
        slope = 0.6 * slope + chart.axes * (0.6 * fine.xy + 1.1 * plates.xy);
        depth += 1.0 * plates.z - 0.5 * fine.z;
        gloss = 0.06 * core;
    } else { // floes of bare ice in a ring of frost
        float frost = clamp(1.0 - 0.62 * core + 2.2 * abs(plates.z) + 1.5 * broad.z, 0.0, 1.0);
        albedo = mix(DEEP_ICE_COLOUR, ICE_COLOUR, frost);
        slope = slope * (0.15 + 0.5 * frost) + chart.axes * plates.xy * 0.5 * core;
        depth += 0.5 * plates.z + 0.4 * fine.z;
        gloss = 0.5 - 0.35 * frost;
    }

    float cover = 0.45 * smoothstep(-0.02, 0.08, depth) + 0.55 * smoothstep(-0.4, 0.5, depth);
    // Mixed in linear light, a little white goes a long way and a little black none.
    cover = kind == ICE ? cover * cover : kind == ORE ? cover * (2.0 - cover) : cover;
    cover *= (1.0 - smoothstep(FRINGE - 0.3, FRINGE, length(place))) * mix(0.35, 1.0, smoothstep(0.0, 0.08, share));

    // What has been dug away leaves a pit: benches of dark subsoil that step down from a bank of spoil.
    float edge = outward + 0.25 * broad.z + 0.05 * fine.z, dug = fade(0.5, 0.95, share);
    float pit = dug * fade(1.0, 1.18, edge) * (1.0 - cover * smoothstep(0.0, 0.15, share));
    float bank = smoothstep(0.9, 0.97, edge), riser = smoothstep(0.1, 0.9, -cos(3.0 * TAU * edge / 0.95 + 1.0));
    riser = mix(riser, 0.4, smoothstep(0.03, 0.12, pixel.size_m / kind_share_seed_radius.w));
    vec3 subsoil = mix(soil, albedo, 0.15) * exp2(0.9 * fine.z - 0.35 * riser);
    albedo = mix(albedo, subsoil * mix(0.3 + 0.3 * edge, 1.3, bank), pit / max(max(cover, pit), 0.01));
    vec3 pit_slope = normalize(from_middle + 1e-6) * mix(0.75 * riser * min(4.0 * edge, 1.0), -0.4, bank) + chart.axes * fine.xy * 0.9;
    slope = mix(slope, pit_slope, pit / max(max(cover, pit), 0.01));
    cover = max(cover, pit);

    cover *= smoothstep(0.8, 2.5, kind_share_seed_radius.w / pixel.size_m); // a speck would twinkle
    albedo *= side_light(patch_slope, slope, up);
    Surface surface = Surface(position, ground_normal(position, patch_slope, slope, up), albedo, gloss, 1.0, vec3(0.0));
    colour = vec4(light_thing(surface, sunlight_on_ground(position, normalize(up - patch_slope))), cover);
}
#endif
