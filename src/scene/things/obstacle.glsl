// A weathered concrete drum.

#include "scene/things/things.glsl"

VARYING vec3 v_position;
VARYING vec3 v_normal;
VARYING vec3 v_metres;
VARYING vec3 v_colour;

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec3 colour;
layout(location = 4) in vec4 foot_radius;

const float TALLEST_M = 5.0; // and a little more for a wide one: the camera must stay above it

void main() {
    vec3 up = up_at(foot_radius.xyz), east = normalize(cross(vec3(0.01, 1.0, 0.0), up));
    mat3 axes = mat3(east, up, cross(east, up));
    // Its foot reaches into the ground, for slopes.
    v_metres = vec3(position.x, position.y > 0.0 ? position.y : -0.5, position.z) * foot_radius.w;
    v_metres.y = min(v_metres.y, TALLEST_M + 0.12 * foot_radius.w);
    v_position = foot_radius.xyz + axes * v_metres;
    v_normal = axes * normal;
    v_colour = colour;
    gl_Position = to_target(v_position);
}

#elif defined(CASTER)
void main() {}

#else
out vec4 pixel;

void main() {
    Surface surface = Surface(v_position, normalize(v_normal), 0.35 * v_colour, 0.1, 1.0, vec3(0.0));
    plate(surface, abs(dot(surface.normal, scene.vertical)) > 0.7 ? v_metres.xz : v_metres.xy, vec2(3.0, 2.0), metres_per_pixel(v_position));
    dust(surface, 0.2 + 0.4 * value_noise(0.5 * v_metres));
    pixel = finish(surface);
}
#endif
