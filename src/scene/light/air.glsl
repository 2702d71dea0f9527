// The dusty air: what it does to the sunlight, the colour of the sky, and the haze before distant things.
// `sun_height` is the sine of the sun's elevation at the place in question.

#include "scene/scene.glsl"

const float HAZE_REACH_M = 24000.0; // along the ground
const float HAZE_DEPTH_M = 800.0 ;  // straight up

vec3 up_at(vec3 position) { return normalize(scene.eye + position); }

vec3 sun_colour(float sun_height) {
    // Like an eye, the picture adapts to a low sun, so that morning and evening are golden and not dim.
    vec3 low = mix(vec3(2.1, 1.8, 1.5), vec3(2.5, 1.9, 1.4), scene.atmosphere);
    vec3 colour = mix(low, vec3(1.52, 1.45, 1.36), smoothstep(0.0, 0.75, sun_height));
    colour *= 1.0 - 0.17 * smoothstep(0.6, 1.0, sun_height);
    return colour * smoothstep(-0.03, 0.07, sun_height);
}

float daylight(float sun_height) { return smoothstep(-0.16, 0.25, sun_height); }

// The light of the whole sky on level ground. Night stays bright enough to play in, but not from orbit.
vec3 sky_light(float sun_height) {
    vec3 night = vec3(0.105, 0.150, 0.270) * mix(0.12, 1.0, scene.atmosphere);
    vec3 day = mix(vec3(0.23, 0.23, 0.29), vec3(0.22, 0.20, 0.195), smoothstep(0.1, 0.6, sun_height));
    return mix(night, day * mix(0.45, 1.0, scene.atmosphere), daylight(sun_height));
}

// Fine dust scatters blue light forward: a low sun stands in a blue glow.
vec3 horizon_colour(vec3 ray, float sun_height) {
    float toward_sun = max(dot(ray, scene.sun_dir), 0.0);
    float glow = toward_sun * toward_sun;
    glow *= glow;
    float low = 1.0 - smoothstep(0.03, 0.35, sun_height);
    vec3 dust = mix(vec3(0.74, 0.47, 0.27), vec3(0.46, 0.27, 0.18), low);
    vec3 halo = mix(vec3(0.90, 0.70, 0.50), vec3(0.34, 0.48, 0.72), low);
    return mix(dust * daylight(sun_height), halo * smoothstep(-0.22, 0.04, sun_height), glow * glow * 0.9) +
           vec3(0.008, 0.011, 0.022) * scene.atmosphere;
}

// The colour of the haze before a place, and the share of the place that still shows through it.
vec4 haze_before(vec3 position, vec3 up) {
    const float LEAST_STEEPNESS = 0.035; // the thin layer is never seen quite edge-on, where it would be a bright line
    float distance_m = length(position);
    vec3 ray = position / distance_m;
    float rise = dot(ray, up), steepness = min(sqrt(rise * rise + LEAST_STEEPNESS * LEAST_STEEPNESS), 1.0);
    // From orbit, the high thin layers add to it toward the planet's edge.
    float rim = 3.0 * (1.0 - scene.atmosphere) * pow(1.0 - steepness, 4.0);
    float layer_m = HAZE_DEPTH_M * mix(0.7 + rim, 4.0, smoothstep(-0.08, 0.08, rise));
    float climb = (steepness * distance_m) / layer_m + distance_m / 50000.0;
    float depth = distance_m / HAZE_REACH_M / sqrt(1.0 + climb * (1.0 + climb));
    vec3 haze = horizon_colour(ray, dot(scene.sun_dir, up)) / (1.0 + 2.2 * max(rise, 0.0));
    return vec4(haze, exp(-depth));
}

// Leaves all but the highlights as they are, and lets those fade to white in place of clipping.
vec3 roll_off(vec3 colour) {
    const float KNEE = 0.6;
    float peak = max(colour.r, max(colour.g, colour.b));
    float over = max(peak - KNEE, 0.0);
    float rolled = peak - over + over * (1.0 - KNEE) / (over + 1.0 - KNEE);
    return mix(colour * (rolled / max(peak, 1e-5)), vec3(rolled), 1.0 - 1.0 / (1.0 + 0.25 * (peak - rolled)));
}
