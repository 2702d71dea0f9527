#include "scene/light/lighting.glsl"

layout(std140, binding = 3) uniform Globe { vec3 cap_offset; } globe;
layout(binding = 1) uniform sampler2D colour_map;

VARYING vec3 position;
VARYING vec3 normal;

#ifdef VERTEX
layout(location = 0) in vec3 in_position;
layout(location = 1) in vec3 in_normal;

void main() {
    position = in_position + globe.cap_offset;
    normal = in_normal;
    gl_Position = to_clip(position);
}
#else
out vec4 colour;

void main() {
    vec3 up = up_at(position);
    vec3 albedo = textureLod(colour_map, vec2(atan(up.x, up.z) / TAU + 0.5, acos(up.y) / PI), 0.0).rgb;
    colour = vec4(light_surface(Surface(position, normalize(normal), albedo, 0.0, 1.0, vec3(0.0)), 1.0), 1.0);
}
#endif
