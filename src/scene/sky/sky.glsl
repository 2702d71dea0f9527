#include "scene/light/air.glsl"

// Each body is its direction and its angular radius.
layout(std140, binding = 3) uniform Sky {
    vec4 sun, phobos, deimos;
    float horizon_dip;
    float ground_radius_m; // below the camera
} sky;

VARYING vec3 toward;

#ifdef VERTEX
void main() {
    vec2 corner = quad_corner();
    toward = scene.view_forward + scene.view_right * corner.x * scene.tan_half_x +
             scene.view_up * corner.y * scene.tan_half_y;
    gl_Position = vec4(corner, 1.0, 1.0);
}
#else
#include "scene/noise.glsl"

const float PLANET_RADIUS_M = 3389500.0;

out vec4 colour;

// At most one star in each cell of a grid on the faces of a cube.
vec3 star_field(vec3 ray, float cells, float pixel) {
    vec3 size = abs(ray);
    float longest = max(size.x, max(size.y, size.z));
    vec3 on_face = step(longest, size);
    vec3 cell = mix(floor(ray / longest * cells), sign(ray) * cells, on_face);
    vec3 dice = hash3(cell), kind = hash3(cell + 517.0);
    vec3 star = normalize(cell + (0.2 + 0.6 * dice) * (1.0 - on_face));
    float off = length(ray - star) / pixel;
    float brightness = 0.03 * kind.x + pow(kind.x, 14.0);
    return mix(vec3(1.0, 0.82, 0.66), vec3(0.72, 0.84, 1.0), kind.y) * brightness * exp(-1.1 * off * off);
}

vec3 stars(vec3 ray, float pixel) {
    const vec3 GALACTIC_POLE = vec3(0.62, 0.53, -0.58);
    float off_plane = dot(ray, GALACTIC_POLE);
    float clouds = 0.55 * value_noise(ray * 5.0) + 0.3 * value_noise(ray * 13.0) + 0.15 * value_noise(ray * 37.0);
    float milky_way = exp(-22.0 * off_plane * off_plane) * smoothstep(0.25, 0.85, clouds);
    return star_field(ray, 14.0, pixel) * 1.3 + star_field(ray, 60.0, pixel) * (0.05 + 0.35 * milky_way) +
           vec3(0.0065, 0.0065, 0.0085) * milky_way;
}

// A lumpy rock lit by the sun. Alpha is how much of the pixel it covers.
vec4 moon(vec3 ray, vec4 body, float pixel) {
    float radius = max(body.w, 1.2 * pixel);
    vec3 offset = (ray - body.xyz) / radius;
    if (body.w <= 0.0 || dot(offset, offset) > 4.0) return vec4(0.0);
    offset *= 0.9 + 0.25 * value_noise(offset * 1.1 + 7.0);
    vec3 normal = offset - body.xyz * sqrt(max(1.0 - dot(offset, offset), 0.0));
    float pits = 0.6 * value_noise(normal * 3.5) + 0.4 * value_noise(normal * 9.0);
    float lit = smoothstep(-0.05, 0.7, dot(normal, sky.sun.xyz) + 0.4 * (pits - 0.5));
    float cover = clamp((1.0 - length(offset)) * radius / pixel + 0.5, 0.0, 1.0);
    return vec4(vec3(0.74, 0.68, 0.62) * (0.5 + 0.7 * pits) * (lit + 0.04), cover);
}

vec3 sun(vec3 ray, float pixel) {
    float off = length(ray - sky.sun.xyz), radius = max(sky.sun.w, 3.0 * pixel);
    float disc = clamp((radius - off) / pixel + 0.5, 0.0, 1.0);
    float glare = radius / (off + radius);
    return vec3(1.0, 0.96, 0.9) * (30.0 * disc + 8.0 * glare * glare * glare + 3.0 * glare * glare);
}

// The air seen from within. Alpha is how much it hides of the stars.
vec4 air_from_below(vec3 ray) {
    float sun_height = dot(sky.sun.xyz, scene.vertical);
    float above_ground_m = max(length(scene.eye) - sky.ground_radius_m, 0.0);
    float height = max(dot(ray, scene.vertical) + sqrt(2.0 * above_ground_m / PLANET_RADIUS_M), 0.0);
    float thick = exp(-height * (3.2 + above_ground_m / 2500.0));
    vec3 zenith = vec3(0.27, 0.155, 0.095) * smoothstep(-0.1, 0.6, sun_height) + vec3(0.002, 0.003, 0.008);
    float off = length(ray - sky.sun.xyz), low = 1.0 - smoothstep(0.03, 0.35, sun_height);
    vec3 aureole = mix(vec3(0.62, 0.58, 0.52), vec3(0.26, 0.48, 0.90), low) * smoothstep(-0.2, 0.03, sun_height);
    vec3 light = mix(zenith * exp(-above_ground_m / 15000.0), horizon_colour(ray, sun_height), thick) +
                 aureole * exp(-6.0 * off) * smoothstep(-0.03, 0.05, height);
    return vec4(light, max(smoothstep(-0.2, 0.0, sun_height), thick * thick));
}

// The air seen from outside, as a band along the planet's edge: dust below, thin blue haze above.
vec4 air_from_above(vec3 ray, float pixel) {
    float along_m = max(-dot(scene.eye, ray), 0.0);
    vec3 lowest = scene.eye + ray * along_m;
    float depth_m = max(13000.0, 2.2 * pixel * along_m);
    float height = max(length(lowest) - PLANET_RADIUS_M, 0.0) / depth_m;
    float sun_height = dot(sky.sun.xyz, normalize(lowest));
    float dust = 1.0 - exp(-2.5 * exp(-1.5 * height)), haze = exp(-0.6 * height);
    vec3 thin = vec3(0.13, 0.22, 0.42) * smoothstep(-0.25, 0.2, sun_height) * haze;
    return vec4(mix(thin, horizon_colour(ray, sun_height), dust), max(dust, haze));
}

void main() {
    vec3 ray = normalize(toward);
    float pixel = 2.0 * scene.tan_half_y / scene.viewport.y;
    vec4 air = mix(air_from_above(ray, pixel), air_from_below(ray), scene.atmosphere);

    vec4 phobos = moon(ray, sky.phobos, pixel), deimos = moon(ray, sky.deimos, pixel);
    vec3 space = stars(ray, pixel) * (1.0 - air.a) + sun(ray, pixel);
    space = mix(mix(space, deimos.rgb, deimos.a), phobos.rgb, phobos.a);
    space *= step(sky.horizon_dip, dot(ray, normalize(scene.eye))) * (1.0 - 0.6 * air.a);

    // Half a step of noise keeps the wide gradients from showing bands.
    vec3 light = roll_off(space + air.rgb);
    colour = vec4(light + (hash1(vec3(gl_FragCoord.xy, 0.0)) - 0.5) * 0.008 * sqrt(light), 1.0);
}
#endif
