// The end of a robot in 21 quads: the burnt ground, five billows of fire that turn to smoke, a flash, and debris.

#include "scene/effects/billow.glsl"
#include "scene/effects/spark.glsl"

const int GROUND = 0, FLASH = 6;
const float FLASH_S = 0.2, FLAME_S = 0.85, DEBRIS_S = 0.9, FIRE_S = 2.2, SOOT_S = 25.0;

VARYING vec2 v_at;
flat VARYING int v_quad;
flat VARYING vec3 v_age_seed_strength;
flat VARYING vec3 v_light; // on the smoke; for the ground, how dark the soot is

float heat_at(float age) { return max(1.0 - age / FLAME_S, 0.0); }

#ifdef VERTEX
layout(location = 0) in vec4 ground_age;
layout(location = 1) in vec4 scale_seed;

void main() {
    v_at = quad_corner();
    v_quad = gl_VertexID / 6;
    vec3 ground = ground_age.xyz, up = up_at(ground), chance = hash3(vec3(scale_seed.y, v_quad, 3.0));
    float scale = scale_seed.x, age = ground_age.w;
    vec3 body = ground + up * (0.7 * scale), scatter = chance * 2.0 - 1.0;
    v_age_seed_strength = vec3(age, 200.0 * chance.x, 0.0);
    v_light = light_in_air(up);

    if (v_quad == GROUND) {
        float radius_m = scale * (age < FLAME_S ? 4.5 : 1.5);
        gl_Position = decal_clip(lying_corner(ground, v_at * radius_m), 0.5 + 0.3 * radius_m + 0.015 * length(ground));
        v_at *= radius_m / (1.5 * scale);
        // From afar the marks grow faint, or they would be taken for robots.
        v_light = vec3(mix(0.62, 0.26, smoothstep(0.05, 0.3, metres_per_dot(ground))) * fade(0.3 * SOOT_S, SOOT_S, age));
        v_age_seed_strength.z = (0.35 + 0.3 * night_at(up)) * heat_at(age) * heat_at(age);
    } else if (v_quad < FLASH) {
        float grown = 1.0 - exp(-9.0 * age), radius_m = scale * (0.3 + (0.4 + 0.6 * chance.z) * grown + 0.35 * age);
        vec3 centre = body + ((0.85 * grown + 0.5 * age) * scatter + up * (0.4 * grown + 1.1 * age)) * scale;
        age *= 1.0 + 0.6 * chance.y;
        v_age_seed_strength.xz = vec2(age, mix(0.6 * fade(0.3, FIRE_S, age), 0.95, heat_at(age)));
        gl_Position = decal_clip(facing_corner(centre, v_at * radius_m), radius_m);
    } else if (v_quad == FLASH) {
        float radius_m = max(2.6 * scale, 7.0 * metres_per_dot(body)) * step(age, FLASH_S);
        gl_Position = decal_clip(facing_corner(body, v_at * radius_m), radius_m);
    } else {
        float life_s = DEBRIS_S * (0.5 + 0.5 * fract(7.0 * chance.x)), life = min(age / life_s, 1.0);
        v_age_seed_strength.x = life;
        gl_Position = to_clip(spark_corner(body, (4.0 * scatter + 2.6 * up) * (scale * (0.3 + fract(13.0 * chance.y))), life, life_s, v_at));
    }
}

#else
out vec4 pixel;

vec3 flame_colour(float heat) { return vec3(2.0, 1.1, 0.55) * vec3(heat, heat * heat, heat * heat * heat * heat); }

void main() {
    float age = v_age_seed_strength.x, seed = v_age_seed_strength.y, strength = v_age_seed_strength.z;
    if (v_quad == GROUND) {
        float out_at = length(v_at), streaks = table_noise(vec3(5.0 * v_at / (out_at + 0.2), seed));
        float soot = fade(0.05, 0.55 + 0.45 * streaks, out_at), near = max(1.0 - out_at / 3.0, 0.0);
        pixel = vec4(vec3(1.0, 0.42, 0.1) * (near * near * strength), v_light.x * soot);
    } else if (v_quad < FLASH) {
        float thick = billow(v_at, seed + 1.2 * age), heat = heat_at(age);
        float cover = smoothstep(0.2 * age, 0.25 + 0.6 * age, thick) * strength;
        vec3 smoke = v_light * vec3(0.030, 0.021, 0.016) * (0.3 + 1.5 * thick * thick + 1.2 * age);
        pixel = vec4(smoke + flame_colour(clamp(1.05 * thick * sqrt(heat) - 0.5 * (1.0 - heat), 0.0, 1.0)), 1.0) * cover;
    } else if (v_quad == FLASH) {
        float heat = max(1.0 - length(v_at), 0.0) * (1.0 - age / FLASH_S);
        pixel = vec4(2.2, 1.6, 0.8, 0.5) * (heat * heat);
    } else {
        pixel = spark_pixel(v_at, age);
    }
}
#endif
