// Clouds of dust and smoke.

#include "scene/light/air.glsl"
#include "scene/noise.glsl"

// From 0 at the ragged edge, which lies inside the unit circle, to about 1 in the middle.
float billow(vec2 at, float seed) {
    float lumps = 0.65 * value_noise(vec3(2.0 * at, seed)) + 0.35 * value_noise(vec3(5.0 * at, seed));
    return max((1.0 - dot(at, at)) * (0.45 + lumps) - 0.35 * (1.0 - lumps) * length(at), 0.0) * step(dot(at, at), 1.0);
}

// What falls on a cloud from all sides.
vec3 light_in_air(vec3 up) {
    float sun_height = dot(scene.sun_dir, up);
    return sun_colour(sun_height) * (0.4 + 0.5 * max(sun_height, 0.0)) + sky_light(sun_height);
}
