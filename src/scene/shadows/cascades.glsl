// The two views from the sun, as ShadowMaps uploads them.

#include "scene/scene.glsl"

struct Cascade {
    mat4 from_world;
    float strength; // 0 when it is off
    float texel_m;
    float depth_per_m;
};

layout(std140, binding = 2) uniform Cascades {
    Cascade objects, relief;
    vec3 cap_offset;
} cascades;

// For shaders that also serve, with CASTER defined, to draw their things into the shadow map.
vec4 to_target(vec3 position) {
#ifdef CASTER
    return cascades.objects.from_world * vec4(position, 1.0);
#else
    return to_clip(position);
#endif
}
