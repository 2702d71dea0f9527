// What structures::StructureModels knows of each kind of building, and one building's instance.

#include "scene/things/things.glsl"

const int KIND_COUNT = 11, MOST_DOORS = 8;
const float COVER_LEVELS = 16.0, COVER_REACH = 1.35;
const float PLAN_NONE = 0.0, PLAN_SITE = 1.0, PLAN_ALLOWED = 2.0, PLAN_REFUSED = 3.0;

struct Shape {
    float radius, height, door_lift, rim_radius; // model units
    vec3 hall;                                   // half width, ceiling, half depth
    vec3 doorway_low[MOST_DOORS], doorway_high[MOST_DOORS];
};

layout(std140, binding = 3) uniform Shapes { Shape shapes[KIND_COUNT]; };
layout(binding = 1) uniform sampler3D covers;

// `at` is in radii across and in heights up.
float sky_cover(float kind, vec3 at) {
    float level = kind * COVER_LEVELS + 0.5 + clamp(at.y, 0.0, 1.0) * (COVER_LEVELS - 1.0);
    return textureLod(covers, vec3(0.5 + 0.5 * at.xz / COVER_REACH, level / (COVER_LEVELS * KIND_COUNT)), 0.0).r;
}

vec3 plan_colour(float plan, float side) {
    if (plan == PLAN_SITE) return side_colour(side) + vec3(0.02, is_opponent(side) ? 0.1 : 0.2, 0.02);
    return plan == PLAN_ALLOWED ? vec3(0.15, 1.0, 0.35) : vec3(1.0, 0.06, 0.04);
}

#ifdef VERTEX
layout(location = FIRST_INSTANCE_LOCATION) in vec4 origin_progress;
layout(location = FIRST_INSTANCE_LOCATION + 1) in vec4 up_scale;
layout(location = FIRST_INSTANCE_LOCATION + 2) in vec4 forward_scale;
layout(location = FIRST_INSTANCE_LOCATION + 3) in vec4 kind_side_running_plan;
layout(location = FIRST_INSTANCE_LOCATION + 4) in vec4 first_doors;
layout(location = FIRST_INSTANCE_LOCATION + 5) in vec4 last_doors;

mat3 model_axes() { return mat3(cross(up_scale.xyz, forward_scale.xyz), up_scale.xyz, forward_scale.xyz); }
vec3 model_scale() { return vec3(forward_scale.w, up_scale.w, forward_scale.w); }
vec3 placed(vec3 point) { return origin_progress.xyz + model_axes() * (point * model_scale()); }
#endif
