// How every lit surface gets its colour, so that all of them stand under the same sun.

#include "scene/light/air.glsl"
#include "scene/light/lamps.glsl"

struct Surface {
    vec3 position;
    vec3 normal;    // unit, on the side of the eye
    vec3 albedo;
    float gloss;    // 0 dust, 0.5 paint, 1 glass
    float openness; // the share of the sky that it sees: 1 in the open, less in corners and indoors
    vec3 glow;      // light of its own
};

// What changes so slowly from place to place that a fine mesh can work it out at its corners.
struct Light {
    vec3 up, sun, sky;
    float day;
    vec4 haze;
    vec3 lamps;
};

Light light_at(vec3 position, vec3 normal) {
    vec3 up = up_at(position);
    float sun_height = dot(scene.sun_dir, up);
    return Light(up, sun_colour(sun_height), sky_light(sun_height), daylight(sun_height), haze_before(position, up),
                 lamp_light(position, normal));
}

// `sunlight` is the share of the sun that no shadow takes. Gives the finished colour of the pixel.
vec3 light_surface(Surface surface, float sunlight, Light light) {
    const vec3 GROUND_BOUNCE = vec3(0.36, 0.21, 0.13);
    vec3 up = light.up, normal = surface.normal, to_eye = -normalize(surface.position);
    float sun_height = dot(scene.sun_dir, up);
    vec3 sun = light.sun, sky = light.sky;

    vec3 direct = sun * (max(dot(normal, scene.sun_dir), 0.0) * sunlight);
    vec3 from_ground = GROUND_BOUNCE * (sun * max(sun_height, 0.0) + sky);
    vec3 ambient = mix(from_ground, sky, 0.55 + 0.45 * dot(normal, up)) * surface.openness;
    // By starlight the eye loses colours.
    vec3 pale = mix(surface.albedo, vec3(dot(surface.albedo, vec3(0.3, 0.6, 0.1))), 0.5 - 0.5 * light.day);
    vec3 colour = surface.albedo * direct + pale * ambient;
    colour += mix(surface.albedo, pale, 0.5) * light.lamps;

    float mirrored = max(dot(normal, normalize(to_eye + scene.sun_dir)), 1e-4);
    float grazing = 1.0 - clamp(dot(normal, to_eye), 0.0, 1.0);
    float highlight = pow(mirrored, exp2(3.0 + 4.5 * surface.gloss)) * 0.55 * surface.gloss;
    colour += surface.gloss * (direct * highlight + ambient * (0.04 + 0.6 * grazing * grazing * grazing));

    return roll_off(mix(light.haze.rgb, colour + surface.glow, light.haze.a));
}

vec3 light_surface(Surface surface, float sunlight) {
    return light_surface(surface, sunlight, light_at(surface.position, surface.normal));
}
