// How much of the sun reaches a point past the things and the mountains.

#include "scene/shadows/cascades.glsl"

layout(binding = 0) uniform sampler2DArrayShadow shadow_map;

#ifndef SHADOW_TAPS
#define SHADOW_TAPS 4
#endif

const float SHADOW_TEXEL = 1.0 / 2048.0;

float sunlight_in(Cascade cascade, float layer, vec3 position, vec3 normal, float softness) {
    // Off the surface by as far as the taps reach, or it would shade itself.
    vec3 lifted = position + normal * (cascade.texel_m * (0.8 + softness));
    vec3 mapped = (cascade.from_world * vec4(lifted, 1.0)).xyz;
    vec4 tap = vec4(0.5 + mapped.xy * vec2(0.5, -0.5), layer, mapped.z - 0.5 * cascade.texel_m * cascade.depth_per_m);
    vec4 along = vec4(0.8, 0.4, 0.0, 0.0) * (softness * SHADOW_TEXEL), across = along.yxzw * vec4(-1.0, 1.0, 1.0, 1.0);
#if SHADOW_TAPS == 1
    float lit = 4.0 * texture(shadow_map, tap);
#elif SHADOW_TAPS == 2
    float lit = 2.0 * (texture(shadow_map, tap + 0.7 * along) + texture(shadow_map, tap - 0.7 * along));
#else
    float lit = texture(shadow_map, tap + along) + texture(shadow_map, tap - along) +
                texture(shadow_map, tap + across) + texture(shadow_map, tap - across);
#endif
    vec3 edge = abs(mapped * vec3(1.0, 1.0, 2.0) - vec3(0.0, 0.0, 1.0));
    float inside = 1.0 - smoothstep(0.9, 1.0, max(edge.x, max(edge.y, edge.z)));
    // A negative strength shows where the map lies.
    if (cascade.strength < 0.0) return 1.0 + cascade.strength * inside * (1.0 - 0.125 * lit);
    return 1.0 - cascade.strength * inside * (1.0 - 0.25 * lit);
}

float sunlight_past(vec3 position, vec3 object_normal, vec3 normal) {
    float share = 1.0;
    if (cascades.objects.strength != 0.0) share = sunlight_in(cascades.objects, 0.0, position, object_normal, 0.9);
    if (cascades.relief.strength != 0.0) share = min(share, sunlight_in(cascades.relief, 1.0, position, normal, 1.6));
    return share;
}

float sunlight_at(vec3 position, vec3 normal) { return sunlight_past(position, normal, normal); }

// The ground is not in the layer of the things and needs no lift there, so their shadows start right at their feet.
float sunlight_on_ground(vec3 position, vec3 normal) { return sunlight_past(position, vec3(0.0), normal); }
