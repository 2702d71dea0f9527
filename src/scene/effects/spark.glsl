// A glowing splinter, drawn as the streak of its last moment.

#include "scene/sprites.glsl"

const float GRAVITY = 3.71;

// It flies `way` in all, most of it early in its life, which runs from 0 to 1.
vec3 spark_corner(vec3 start, vec3 way, float life, float life_s, vec2 corner) {
    vec2 moments = vec2(max(life - 0.13, 0.0), life + 0.01);
    vec2 flown = 1.0 - (1.0 - moments) * (1.0 - moments), fallen = 0.5 * GRAVITY * moments * moments * life_s * life_s;
    vec3 tail = start + way * flown.x - scene.vertical * fallen.x;
    vec3 head = start + way * flown.y - scene.vertical * fallen.y;
    float half_width = corner.x < 0.0 ? 0.4 : 1.1;
    return (corner.x < 0.0 ? tail : head) + across_line(tail, head) * (corner.y * half_width * metres_per_dot(start));
}

vec4 spark_pixel(vec2 at, float life) {
    float toward_head = 0.5 + 0.5 * at.x;
    float cover = (1.0 - abs(at.y)) * toward_head * toward_head * min(4.0 * (1.0 - life), 1.6);
    return vec4(mix(vec3(1.6, 1.4, 0.8), vec3(1.5, 0.4, 0.03), sqrt(life)), 0.8) * min(cover, 1.0);
}
