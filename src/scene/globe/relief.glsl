// What makes flat ground rise and hide what lies behind it, for eyes close above it.

#include "scene/globe/ground.glsl"

const float HEIGHT_RANGE = 24.0 / 1024.0; // of the tiles, as a share of their side
const float HIGHEST = 0.5, LOWEST = -0.2; // of that range, where the steps begin and end
const int STEPS = 7;

layout(binding = 8) uniform sampler2DArray relief_heights;

// One octave of the relief, along the line of sight.
struct Profile {
    vec3 place; // in its tile, where the sight meets level ground
    vec2 away;  // for each metre
    float level; // as coarse as a pixel or a step, whichever is longer
    float range_m;
};

Profile profile_of(Chart chart, Pixel pixel, Octave octave, float share, float fall) {
    mat2 turn = turn_of(octave.turn_shift);
    float tiles_per_m = length(octave.turn_shift.xy);
    float range_m = uprightness() * share * octave.look.y * HEIGHT_RANGE / tiles_per_m;
    float step_m = range_m * (HIGHEST - LOWEST) / (fall * float(STEPS));
    return Profile(vec3(turn * chart.place + octave.turn_shift.zw, octave.look.x), turn * pixel.away,
                   log2(tiles_per_m * max(1.4 * pixel.width_m, step_m) * 512.0), range_m);
}

float height_m(Profile profile, float nearer_m) {
    vec3 place = vec3(profile.place.xy - profile.away * nearer_m, profile.place.z);
    return (textureLod(relief_heights, place, profile.level).r - 0.5) * profile.range_m;
}

// How much nearer than level ground the sight ends, in metres along the chart: at the first of a few steps that is below
// the relief.
float nearer_by_relief(Chart chart, Pixel pixel) {
    const float LEAST_FALL = 0.16; // seen at a greater slant, a step would pass over the stones
    float scale = octave_scale(pixel), faded = fract(scale);
    float fall = max(pixel.slant * inversesqrt(1.001 - pixel.slant * pixel.slant), LEAST_FALL);
    int finest = int(scale);
    Profile fine = profile_of(chart, pixel, ground.octaves[min(finest + 1, OCTAVE_COUNT - 1)], min(2.0 - 2.0 * faded, 1.0), fall);
    Profile broad = profile_of(chart, pixel, ground.octaves[min(finest + 2, OCTAVE_COUNT - 1)], min(1.5 * faded, 1.0), fall);

    float range_m = (fine.range_m + broad.range_m) / fall, step_m = range_m * (HIGHEST - LOWEST) / float(STEPS);
    float nearer_m = range_m * HIGHEST, before = 1.0;
    for (int i = 0; i <= STEPS; ++i) {
        float above = nearer_m * fall - height_m(fine, nearer_m) - height_m(broad, nearer_m);
        if (above < 0.0) return nearer_m + step_m * above / (above - before);
        before = above;
        nearer_m -= step_m;
    }
    return nearer_m + step_m;
}
