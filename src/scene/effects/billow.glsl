// Clouds of dust and smoke.

#include "scene/light/air.glsl"
#include "scene/noise.glsl"

const vec3 DUST = vec3(0.62, 0.355, 0.215);

// From 0 at the ragged edge, which lies inside the unit circle, to about 1 in the thickest lumps.
float billow(vec2 at, float seed) {
    float broad = table_noise(vec3(2.3 * at, seed));
    float lumps = 0.62 * broad + 0.38 * table_noise(vec3(5.5 * at + 1.5 * broad, seed));
    float inward = 1.0 - dot(at, at);
    return max(inward * (0.3 + 1.3 * lumps) - 0.7 * (1.0 - lumps) * (1.0 - inward), 0.0);
}

// What falls on a cloud from all sides.
vec3 light_in_air(vec3 up) {
    float sun_height = dot(scene.sun_dir, up);
    return sun_colour(sun_height) * (0.4 + 0.5 * max(sun_height, 0.0)) + sky_light(sun_height);
}
