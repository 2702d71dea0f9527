// A laser beam in ten quads: its light on the ground, the beam, the flashes at both ends, and sparks.

#include "scene/effects/spark.glsl"
#include "scene/things/things.glsl"

const int GROUND = 0, BEAM = 1, MUZZLE = 2, IMPACT = 3;
const float SHOT_S = 0.18, SPARK_S = 0.36;

VARYING vec2 v_at;
flat VARYING int v_quad;
flat VARYING float v_strength;
flat VARYING vec4 v_colour_power;
flat VARYING vec3 v_life_detail_length; // detail is 1 from close by and 0 from afar

#ifdef VERTEX
layout(location = 0) in vec4 muzzle_side;
layout(location = 1) in vec4 target_seed;
layout(location = 2) in vec4 scale_glare_strength;

void main() {
    float scale = scale_glare_strength.x, glare = scale_glare_strength.y, seed = target_seed.w;
    v_strength = scale_glare_strength.z;
    vec3 muzzle = muzzle_side.xyz, up = up_at(muzzle), way = normalize(target_seed.xyz - muzzle + 1e-6);
    float shots = scene.time_s / SHOT_S + hash1(vec3(seed)), life = fract(shots);
    vec3 chance = hash3(vec3(seed, shots, 1.0));
    // Each shot strikes another spot, which also keeps apart the beams of two robots that fire at each other.
    vec3 hit = target_seed.xyz + (cross(way, up) * (0.08 + 0.25 * chance.x) + up * (0.2 * chance.y) - way * 0.35) * scale;
    float dot_m = metres_per_dot(hit), detail = fade(0.04, 0.25, dot_m), power = 1.0 - 0.5 * life;
    float span_m = distance(muzzle, hit);

    v_at = quad_corner();
    v_quad = gl_VertexID / 6;
    vec3 position;
    float nearer_m = 0.5 * scale;
    if (v_quad == GROUND) {
        float reach_m = 2.6 * scale;
        vec3 end = v_at.x < 0.0 ? muzzle - way * reach_m : hit + way * reach_m;
        position = end + cross(up, way) * (v_at.y * reach_m) - up * (0.7 * scale);
        span_m /= 2.0 * reach_m;
        v_at.x *= span_m + 1.0;
        power *= glare * glare * detail * mix(0.5, 1.0, night_at(up));
        nearer_m = 0.02 * length(hit) + 1.0;
    } else if (v_quad == BEAM) {
        vec3 end = v_at.x < 0.0 ? muzzle : hit;
        float half_width_m = max(0.42 * mix(0.5, 1.0, glare), 3.2 * dot_m) * (0.5 + 0.5 * power);
        position = end + across_line(muzzle, hit) * (v_at.y * half_width_m);
    } else if (v_quad == MUZZLE) {
        position = facing_corner(muzzle, v_at * max(0.8 * scale, 2.5 * dot_m) * power);
    } else if (v_quad == IMPACT) {
        float radius_m = max(1.1 * scale, 5.5 * dot_m) * power * mix(0.55, 1.0, glare);
        position = facing_corner(hit, turned(v_at, TAU * chance.z) * radius_m);
        nearer_m += radius_m;
    } else {
        float sparks = scene.time_s / SPARK_S + hash1(vec3(seed, v_quad, 2.0));
        vec3 scatter = hash3(vec3(seed, v_quad, sparks)) * 2.0 - 1.0;
        life = fract(sparks);
        position = spark_corner(hit, (1.5 * scatter - 0.6 * way + 0.7 * up) * scale, life, SPARK_S, v_at);
    }
    // Over orange ground, pure blue would turn violet.
    vec3 colour = side_colour(muzzle_side.w);
    v_colour_power = vec4(colour + vec3(0.0, 0.2 * colour.b, 0.0), power);
    v_life_detail_length = vec3(life, detail, span_m);
    // Whoever fires in first person sees the beam, not the flash in front of the eye.
    gl_Position = v_quad == MUZZLE && length(muzzle) < 1.5 ? vec4(0.0) : decal_clip(position, nearer_m);
}

#else
out vec4 pixel;

// Daylight ground is too bright for added light to keep its colour, so the glow also covers what lies behind it.
vec4 glow(vec3 colour, float halo, float core) { return vec4(colour * 1.25 * halo + core, min(halo + core, 1.0)); }

void main() {
    vec3 colour = v_colour_power.rgb;
    float power = v_colour_power.a, life = v_life_detail_length.x, detail = v_life_detail_length.y;
    if (v_quad == GROUND) {
        float lit = max(1.0 - length(vec2(max(abs(v_at.x) - v_life_detail_length.z, 0.0), v_at.y)), 0.0);
        pixel = vec4(colour, 0.5) * (0.3 * lit * lit * power);
    } else if (v_quad == BEAM) {
        float inward = 1.0 - abs(v_at.y), behind_bolt = (2.6 * life - 1.0 - v_at.x) * 3.0;
        float bolt = exp(-behind_bolt * behind_bolt);
        float core = smoothstep(mix(0.68, 0.86, detail) - 0.12 * bolt, 1.0, inward) * (0.55 + 0.45 * detail) * (power + bolt) * v_strength;
        pixel = glow(colour, min(inward * inward * mix(1.0, inward, detail) * (0.9 + 0.8 * power + bolt), 1.0), core);
    } else if (v_quad <= IMPACT) {
        float inward = max(1.0 - length(v_at), 0.0);
        float rays = inward * detail * max(1.0 - 14.0 * min(abs(v_at.x), abs(v_at.y)), 0.0);
        float core = smoothstep(0.68, 0.92, inward) + rays * inward;
        pixel = glow(v_quad == MUZZLE ? colour : vec3(1.2, 0.62, 0.12), inward * inward * 1.3 + 0.5 * rays, core);
    } else {
        pixel = spark_pixel(v_at, life);
    }
    pixel.a = min(pixel.a, 1.0);
    pixel *= v_strength;
}
#endif
