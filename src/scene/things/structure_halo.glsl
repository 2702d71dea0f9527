// The glow around a building's small lights at night.

#define FIRST_INSTANCE_LOCATION 4
#include "scene/things/structure_kind.glsl"

VARYING vec2 v_at;
flat VARYING vec3 v_light;

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 corner_radius;
layout(location = 2) in vec3 colour;
layout(location = 3) in vec4 anim;

void main() {
    vec3 centre = placed(position);
    float own_m = corner_radius.z, radius_m = max(own_m, 3.5 * metres_per_pixel(centre));
    bool beacon = anim.y > 1.0 && colour.g < 0.3;
    float blink = beacon ? 0.6 + 0.4 * cos(3.0 * scene.time_s) : 1.0;
    float strength = night_at(up_scale.xyz) * kind_side_running_plan.z * blink * (anim.y > 1.0 ? 1.0 : 0.55);
    v_at = corner_radius.xy;
    v_light = side_light(colour * colour, kind_side_running_plan.y) * (strength * own_m / radius_m);
    vec3 point = centre + (scene.view_right * v_at.x + scene.view_up * v_at.y) * radius_m;
    gl_Position = strength > 0.0 ? decal_clip(point, 0.4 * radius_m) : vec4(0.0);
}

#else
out vec4 pixel;

void main() {
    float inside = max(1.0 - length(v_at), 0.0), core = inside * inside * inside;
    pixel = vec4(v_light * (0.8 * core + 1.2 * core * core), 0.0);
}
#endif
