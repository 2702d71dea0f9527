// The air that stands before the stars, the sun and the moons.

#include "scene/light/air.glsl"

layout(std140, binding = 3) uniform Sky {
    vec4 sun; // its direction and angular radius
    float horizon_dip;
    float ground_radius_m; // below the camera
    float mean_radius_m;   // of the planet
} sky;

// From within. Alpha is how much it hides of the stars.
vec4 air_from_below(vec3 ray) {
    float sun_height = dot(sky.sun.xyz, scene.vertical);
    float above_ground_m = max(length(scene.eye) - sky.ground_radius_m, 0.0);
    float height = max(dot(ray, scene.vertical) + sqrt(2.0 * above_ground_m / sky.mean_radius_m), 0.0);
    float thick = exp(-height * (3.2 + above_ground_m / 2500.0));
    vec3 zenith = vec3(0.27, 0.155, 0.095) * smoothstep(-0.1, 0.6, sun_height) + vec3(0.002, 0.003, 0.008);
    float off = length(ray - sky.sun.xyz), low = 1.0 - smoothstep(0.03, 0.35, sun_height);
    vec3 aureole = mix(vec3(0.62, 0.58, 0.52), vec3(0.26, 0.48, 0.90), low) * smoothstep(-0.2, 0.03, sun_height);
    vec3 light = mix(zenith * exp(-above_ground_m / 15000.0), horizon_colour(ray, sun_height), thick) +
                 aureole * exp(-6.0 * off) * smoothstep(-0.03, 0.05, height);
    return vec4(light, max(smoothstep(-0.2, 0.0, sun_height), thick * thick));
}

// From outside, as a band along the planet's edge: dust below, thin blue haze above.
vec4 air_from_above(vec3 ray) {
    float along_m = max(-dot(scene.eye, ray), 0.0);
    vec3 lowest = scene.eye + ray * along_m;
    float depth_m = max(13000.0, 2.2 * along_m * 2.0 * scene.tan_half_y / scene.viewport.y);
    float height = max(length(lowest) - sky.mean_radius_m, 0.0) / depth_m;
    float sun_height = dot(sky.sun.xyz, normalize(lowest));
    float dust = 1.0 - exp(-2.5 * exp(-1.5 * height)), haze = exp(-0.6 * height);
    vec3 thin = vec3(0.13, 0.22, 0.42) * smoothstep(-0.25, 0.2, sun_height) * haze;
    return vec4(mix(thin, horizon_colour(ray, sun_height), dust), max(dust, haze));
}

vec4 air_at(vec3 ray) {
    vec4 air = vec4(0.0);
    if (scene.atmosphere > 0.0) air = air_from_below(ray) * scene.atmosphere;
    if (scene.atmosphere < 1.0) air += air_from_above(ray) * (1.0 - scene.atmosphere);
    return air;
}

// The share of a body's light that comes through the air and past the planet.
float seen_through(vec4 air, vec3 ray) {
    return step(sky.horizon_dip, dot(ray, normalize(scene.eye))) * (1.0 - 0.6 * air.a);
}

#ifndef VERTEX
// Half a step of noise up or down keeps wide gradients from showing bands.
float dither() { return fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584)))) - 0.5; }
#endif
