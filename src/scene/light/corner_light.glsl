// The light and the haze change so little across a thing that one corner works them out for a whole triangle. Lamps are
// left to its pixels.

#include "scene/light/lighting.glsl"

flat VARYING vec4 v_haze, v_sun_day, v_sky_night;

#ifdef VERTEX
void light_corner(vec3 position) {
    vec3 up = up_at(position);
    float sun_height = dot(scene.sun_dir, up);
    v_haze = haze_before(position, up);
    v_sun_day = vec4(sun_colour(sun_height), daylight(sun_height));
    v_sky_night = vec4(sky_light(sun_height), night_at(up));
}
#endif

vec3 light_thing(Surface surface, float sunlight) {
    vec3 lamps = lamp_light(surface.position, surface.normal);
    return light_surface(surface, sunlight, Light(scene.vertical, v_sun_day.rgb, v_sky_night.rgb, v_sun_day.a, v_haze, lamps));
}
