#include "scene/noise.glsl"

#include "scene/globe/ground.glsl"
#include "scene/ground/deposit_colours.glsl"
#include "scene/light/lighting.glsl"
#include "scene/shadows/shadows.glsl"

const float FRINGE = 1.45;
const int CELLS = 6;
const int REGOLITH = 0, ORE = 1, ICE = 2;

VARYING vec3 position;
VARYING vec3 patch_slope;
VARYING vec2 place; // in radii from the middle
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
    position = middle_half_side.xyz + axes * at * middle_half_side.w + cross(axes[0], axes[1]) * dot(row, through(at.x));
    patch_slope = axes * vec2(dot(row, slope_through(at.x)), dot(heights_m * slope_through(at.y), through(at.x))) /
                  middle_half_side.w;
    place = at * FRINGE;
    kind_share_seed_radius = vec4(first_kind.w, second_share.w, seed, middle_half_side.w / FRINGE);
    // Nearer the eye on the same ray, so that it wins against the ground that it lies on.
    gl_Position = to_clip(position * 0.9);
}
#else
out vec4 colour;

void main() {
    int kind = int(kind_share_seed_radius.x);
    float share = kind_share_seed_radius.y, seed = kind_share_seed_radius.z;
    float lobes = value_noise(vec3(place * 1.7, seed)) + 0.5 * value_noise(vec3(place * 4.6, seed)) - 0.75;
    float inside = mix(0.35, 1.0, sqrt(share)) - length(place) * (1.0 + 0.4 * lobes);
    if (inside < -0.45) discard;

    vec3 up = up_at(position);
    Chart chart = chart_at(position);
    Detail detail = detail_at(chart, kind == REGOLITH ? 0.5 : kind == ORE ? -0.3 : 0.0);
    vec2 metres = place * kind_share_seed_radius.w;
    float sharpness = log2(chart.pixel_m * 1024.0);
    vec4 fine = textureLod(relief_tiles, vec3(metres / 19.0 + 0.37 * seed, 0.0), sharpness - log2(19.0)) * 2.0 - 1.0;
    vec4 broad = textureLod(relief_tiles, vec3(metres / 90.0 + 0.61 * seed, 2.0), sharpness - log2(90.0)) * 2.0 - 1.0;

    vec3 albedo, slope = detail.slope;
    float gloss = 0.0, core = smoothstep(0.0, 0.6, inside + broad.z);
    if (kind == REGOLITH) {
        albedo = REGOLITH_COLOUR * exp2(0.5 * broad.z + 0.3 * fine.z + 0.2 * core - 0.2);
        slope = 0.6 * slope + chart.axes[0] * (0.22 * broad.w + 0.1 * fine.w);
    } else if (kind == ORE) {
        albedo = mix(ORE_COLOUR * exp2(2.5 * broad.z + 0.8 - 0.8 * core), ORE_VEIN_COLOUR, smoothstep(0.15, 0.5, abs(fine.z)));
        slope += chart.axes * fine.xy;
        gloss = 0.25;
    } else {
        float frost = clamp(1.15 - 0.6 * core + 3.0 * broad.z + 2.5 * length(broad.xy), 0.0, 1.0);
        albedo = mix(DEEP_ICE_COLOUR, ICE_COLOUR, frost);
        slope *= 0.25 + 0.45 * frost;
        gloss = 0.5 - 0.35 * frost;
    }
    slope += patch_slope;

    float ragged = inside + 0.55 * broad.z + 0.25 * fine.z;
    float cover = 0.75 * smoothstep(-0.06, 0.1, ragged) + 0.25 * smoothstep(-0.35, 0.2, ragged);
    cover *= (1.0 - smoothstep(FRINGE - 0.2, FRINGE, length(place))) * mix(0.35, 1.0, smoothstep(0.0, 0.08, share));
    Surface surface = Surface(position, normalize(up - slope), albedo * side_light(slope, up), gloss, 1.0, vec3(0.0));
    colour = vec4(light_surface(surface, sunlight_at(position, normalize(up - patch_slope))), cover);
}
#endif
