// What the ground looks like at any place and from any distance. GlobeRenderer::bind_ground binds all of this.

#include "scene/light/air.glsl"
#include "scene/globe/pack.glsl"

const float CHART_M = 1.7 * 3389500.0;
const float FINEST_TILE_M = 3.6, OCTAVE_RATIO = 3.4;
const int OCTAVE_COUNT = 13;
const float GRAVEL_TILE = 0.0, SOIL_TILE = 1.0, PLAIN_TILE = 2.0, ROCK_FACE_TILE = 4.0;
const float STEEPEST = 1.5, SLOPE_KNEE = 0.3;

struct Octave {
    vec4 turn_shift;
    vec4 look; // its tile, and how much it gives of relief, tone and ripples
};

layout(std140, binding = 3) uniform GroundBlock {
    vec3 cap_offset;
    mat3 chart_axes;
    vec3 chart_eye; // on those axes
    float eye_radius_m;
    vec2 eye_place; // on the chart
    float grid_turn, grid_texel_m;
    float level, relief_on, tones_on, slope_level;
    vec4 patches[2];
    Octave octaves[OCTAVE_COUNT];
} ground;

layout(binding = 1) uniform sampler2D colour_map;
layout(binding = 2) uniform sampler2D slope_map;
layout(binding = 3) uniform sampler2DArray relief_tiles;
layout(binding = 4) uniform sampler2D noise_lut;

// Patterns lie on a stereographic chart of one half of the planet, mirrored onto the other. It has no pole and no
// cut, and what is round on it is round on the ground.
struct Chart {
    vec2 place; // from the eye's, in about metres
    float growth; // of a metre
    mat2x3 axes;  // on the ground
};

// The difference of two places on the chart, rearranged so that no large numbers cancel.
Chart chart_at(vec3 position) {
    vec3 way = position * ground.chart_axes, point = ground.chart_eye + way;
    float radius = length(point), side = point.z < 0.0 ? -1.0 : 1.0;
    float growth = dot(way, ground.chart_eye + point) / (radius + ground.eye_radius_m) + side * way.z +
                   2.0 * min(side * ground.chart_eye.z, 0.0);
    float divisor = radius + abs(point.z);
    vec2 place = (way.xy * CHART_M - ground.eye_place * growth) / divisor;
    vec3 bend = vec3(point.xy, point.z + side * radius) / (radius * divisor);
    return Chart(place, CHART_M / divisor,
                 ground.chart_axes * mat2x3(vec3(1, 0, 0) - point.x * bend, vec3(0, 1, 0) - point.y * bend));
}

// How a pixel lies on the chart.
struct Pixel {
    float width_m, size_m; // the second is between its width and its depth
    float slant;           // from 1, seen from straight above, to 0
    vec2 away;             // from the eye
};

// Not from screen derivatives, which jump from triangle to triangle.
Pixel pixel_at(Chart chart, vec3 position, vec3 normal) {
    vec3 ray = normalize(position);
    float slant = max(abs(dot(ray, normal)), 0.008), width_m = metres_per_sample(position) * chart.growth;
    float stretch = pow(slant, 0.2 * smoothstep(0.02, 0.25, slant) - 0.7);
    return Pixel(width_m, width_m * stretch, slant, normalize(ray * chart.axes + 1e-6));
}

mat2 turn_of(vec4 turn_shift) { return mat2(turn_shift.x, -turn_shift.y, turn_shift.y, turn_shift.x); }

// All four channels from -1 to 1.
vec4 tile_sample(Chart chart, Pixel pixel, vec4 turn_shift, float tile) {
    vec2 uv = turn_of(turn_shift) * chart.place + turn_shift.zw;
#ifdef UNBAKED
    vec3 point = vec3(uv * 110.0, tile);
    float here = value_noise(point);
    vec2 slope = vec2(value_noise(point + vec3(0.05, 0, 0)), value_noise(point + vec3(0, 0.05, 0))) - here;
    return vec4(2.5 * slope, 0.4 * here - 0.2, 0.0);
#elif defined(ANISOTROPIC)
    mat2 footprint = mat2(vec2(-pixel.away.y, pixel.away.x), pixel.away * (0.7 / pixel.slant));
    footprint = turn_of(turn_shift) * footprint * pixel.width_m;
    return textureGrad(relief_tiles, vec3(uv, tile), footprint[0], footprint[1]) * 2.0 - 1.0;
#else
    float level = log2(length(turn_shift.xy) * pixel.size_m * 1024.0) - 0.2;
    return textureLod(relief_tiles, vec3(uv, tile), level) * 2.0 - 1.0;
#endif
}

// Fades out before the eye could see it repeat.
vec2 patch_sample(Chart chart, Pixel pixel, vec4 turn_shift) {
    float tiles_per_pixel = length(turn_shift.xy) * pixel.size_m;
    vec2 uv = turn_of(turn_shift) * chart.place + turn_shift.zw;
    vec2 value = textureLod(noise_lut, uv, log2(tiles_per_pixel * 1024.0)).rg * 2.0 - 1.0;
    return value * (1.0 - smoothstep(0.001, 0.003, tiles_per_pixel));
}

struct Detail {
    vec3 slope; // uphill
    float tone; // below 0 bare rock, above dust
    float hue;
};

#ifndef LEVEL
#define LEVEL int(ground.level)
#endif

// Of the ground's stones: on the way down from orbit they slowly rise out of the flat pattern.
float uprightness() { return fade(2000.0, 18000.0, scene.altitude_m); }

// The finest octave that suits a pixel, and how far it has faded.
float octave_scale(Pixel pixel) {
    const float LEAST_TILE_PIXELS = 280.0;
    float lead = 1.0 + 0.4 * float(LEVEL); // with fewer octaves, each must be larger not to be seen repeating
#ifdef ON_GROUND // where most of what is seen stands upright, and is not foreshortened
    pixel.size_m = mix(pixel.size_m, sqrt(pixel.width_m * pixel.size_m), uprightness());
#endif
    return max(log2(pixel.size_m * LEAST_TILE_PIXELS / FINEST_TILE_M) / log2(OCTAVE_RATIO) + lead, 0.0);
}

// Seen along the ground, the full pattern would be streaks.
float contrast_at(Pixel pixel) { return mix(0.2, 1.0, smoothstep(0.0, 0.6, pixel.slant)); }

// Of all octaves a pixel takes the few that suit its size, the finest fading in and the coarsest out. Where the coarser
// ones leave dust, the finer ones show ripples; where they bare the rock, stones and ledges.
Detail detail_at(Chart chart, Pixel pixel, float dustiness) {
    if (ground.relief_on + ground.tones_on == 0.0) return Detail(vec3(0.0), 0.0, 0.0);
    vec2 patches = patch_sample(chart, pixel, ground.patches[0]) + patch_sample(chart, pixel, ground.patches[1]);
    float scale = octave_scale(pixel);
    int finest = int(scale), count = 4 - LEVEL;
    float faded = scale - float(finest);

    vec2 slope = vec2(0.0);
    float tone = 0.18 * patches.x + dustiness, dust = tone;
    for (int i = count - 1; i >= 0; --i) {
        Octave octave = ground.octaves[min(finest + i, OCTAVE_COUNT - 1)];
        vec4 texel = tile_sample(chart, pixel, octave.turn_shift, octave.look.x);
        float age = float(i + 1) - faded, weight = min(min(1.5 * age, 1.0), float(count) - age);
        float crisp = 1.3 - 0.35 * smoothstep(1.3, 2.3, age) - 0.4 * smoothstep(2.0, 3.0, age); // enlarged, it blurs
        float sand = smoothstep(-0.13, 0.17, dust), rough = mix(1.4, 0.42, sand);

        vec2 tilt = texel.xy * (STEEPEST * octave.look.y * rough);
        tilt.x += texel.w * octave.look.w * sand * sand * crisp;
        slope += tilt * turn_of(vec4(normalize(octave.turn_shift.xy), 0.0, 0.0)) * (weight * crisp);
        float shade = max(texel.z, 0.12 - 0.62 * crisp) * octave.look.z * weight; // an enlarged stone is a smudge
        tone += shade * mix(rough, 1.0, 0.4);
        dust = dust * (1.0 - 0.3 * weight) + 1.25 * shade;
    }
    float contrast = contrast_at(pixel);
    slope *= contrast;
    tone *= contrast;
    dust *= contrast;
    // Dust ends in a clear edge, as ragged as the finest octave.
    tone = 0.85 * tone + 0.13 * smoothstep(-0.075, -0.025, dust) - 0.085;
    return Detail(chart.axes * slope * ground.relief_on, tone * ground.tones_on, patches.y * ground.tones_on);
}

// The least that is still ground: one octave fading into the next, without patches, dust or ripples.
Detail plain_detail_at(Chart chart, Pixel pixel, float dustiness) {
    if (ground.relief_on + ground.tones_on == 0.0) return Detail(vec3(0.0), 0.0, 0.0);
    float scale = octave_scale(pixel), faded = fract(scale);
    vec3 sum = vec3(0.0);
    for (int i = 0; i < 2; ++i) {
        Octave octave = ground.octaves[min(int(scale) + i, OCTAVE_COUNT - 1)];
        vec3 texel = tile_sample(chart, pixel, octave.turn_shift, octave.look.x).xyz;
        sum += texel * octave.look.yyz * min(1.5 * (i == 0 ? 1.0 - faded : faded), 1.0);
    }
    sum *= contrast_at(pixel);
    // The tiles are turned only a little against each other, so their mean turn serves for all.
    vec2 slope = STEEPEST * sum.xy * turn_of(vec4(0.825, 0.565, 0.0, 0.0));
    return Detail(chart.axes * slope * ground.relief_on, (sum.z + 0.85 * dustiness) * ground.tones_on, 0.0);
}

// The place on the planet's maps, and the level of them that suits a pixel.
vec3 map_place(vec3 up, float pixel_m) {
    float texel_m = PI * 3389500.0 / float(textureSize(colour_map, 0).y);
    vec2 uv = vec2(atan(up.x, up.z) / TAU + 0.5, atan(length(up.xz), up.y) / PI);
    return vec3(uv, log2(pixel_m / texel_m) - 0.4);
}

vec3 planet_colour(vec3 place, vec3 position) {
    vec3 colour = with_pack(textureLod(colour_map, place.xy, place.z).rgb, place, position);
    float brightness = dot(colour, vec3(0.3, 0.6, 0.1));
    // The map shows Hellas under a winter's frost; away from the poles, what is pale is dust.
    float pale = smoothstep(0.45, 0.8, colour.b / max(colour.r, 1e-4)) * smoothstep(0.14, 0.3, brightness);
    float polar = smoothstep(0.31, 0.37, abs(place.y - 0.5)), orbit = 1.0 - scene.atmosphere;
    colour *= mix(vec3(1.0), mix(vec3(1.1, 0.86, 0.68), vec3(1.0 + 1.1 * orbit) * vec3(1.0, 1.1, 1.25), polar), pale);
    // From orbit the basalt is slate grey and the dust ochre, as through a telescope.
    vec3 graded = mix(vec3(0.5, 0.58, 0.68), vec3(1.15, 1.11, 1.0), smoothstep(0.04, 0.21, brightness));
    colour *= mix(vec3(1.0), graded, orbit);
    // The map is a photograph through hazy air: its dark lands get back their contrast, its frost leaves room for the
    // sun. From close by it is a shade darker, for the things on it to stand out.
    float contrast = pow(min(brightness, 0.17) / 0.17, 0.3) / (1.0 + max(brightness - 0.18, 0.0));
    return colour * vec3(0.93, 0.87, 0.82) * contrast * mix(1.25, 1.0, scene.atmosphere);
}

vec3 grid_slope(vec3 place, vec3 up) {
    vec2 code = textureLod(slope_map, place.xy + vec2(ground.grid_turn, 0.0), place.z + ground.slope_level).rg * 2.008 - 1.0;
    vec2 slope = SLOPE_KNEE * code / max(1.0 - abs(code), 0.05);
    vec3 east = normalize(vec3(up.z, 0.0, -up.x) + vec3(1e-9, 0.0, 0.0));
    return slope.x * east + slope.y * cross(up, east);
}

// Bare rock is darker and greyer than the ground around it, dust brighter and yellower.
vec3 toned(vec3 colour, float tone, float hue) {
    vec3 shift = tone < 0.0 ? vec3(1.5, 1.35, 1.1) : vec3(0.80, 1.02, 1.00);
    return colour * exp2(tone * shift + hue * vec3(0.02, 0.17, 0.24));
}

// Under a high sun, in the shade and at night all slopes are lit alike: light from the side keeps the relief readable.
struct SideLight {
    float land;    // how much brighter the land is for its own slope
    vec3 toward;   // unit, except where there is no side to speak of
    float strength; // on the details
};

SideLight side_light_on(vec3 land_slope, vec3 up) {
    float sun_height = dot(scene.sun_dir, up);
    vec3 north_west = vec3(0.0, 1.0, 0.0) - up * up.y - vec3(up.z, 0.0, -up.x);
    vec3 side = (scene.sun_dir - up * sun_height) * daylight(sun_height) + 0.2 * north_west;
    side *= inversesqrt(dot(side, side) + 0.003);
    vec2 lit = vec2(sun_height, dot(scene.sun_dir, normalize(up - land_slope)));
    vec2 strength = vec2(0.35, 0.25 + 0.5 * smoothstep(0.2, 0.6, lit.y)) + vec2(0.8, 0.55) * smoothstep(0.7, 1.0, lit) +
                    1.0 - smoothstep(-0.05, 0.15, lit);
    float facing = dot(land_slope, side);
    return SideLight(1.0 - strength.x * facing * inversesqrt(1.0 + 8.0 * facing * facing), side, strength.y);
}

float side_light(SideLight light, vec3 detail_slope) {
    float facing = dot(detail_slope, light.toward);
    return light.land * (1.0 - light.strength * facing * inversesqrt(1.0 + 3.0 * facing * facing));
}

float side_light(vec3 land_slope, vec3 detail_slope, vec3 up) {
    return side_light(side_light_on(land_slope, up), detail_slope);
}

// Seen at a slant, what faces away from the eye is hidden behind what faces it, and the relief evens out.
vec3 ground_normal(vec3 position, vec3 land_slope, vec3 detail_slope, vec3 up) {
    vec3 normal = normalize(up - land_slope);
    return normalize(normal - detail_slope * (0.5 + 0.5 * abs(dot(normal, normalize(position)))));
}
