// The ring around a site, filled as far as it is built, and around the ghost.

#define FIRST_INSTANCE_LOCATION 4
#include "scene/things/structure_kind.glsl"

VARYING vec2 v_turn_across;
flat VARYING vec4 v_colour_filled;

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 3) in vec4 anim;

void main() {
    vec3 point = placed(position * (1.02 * shapes[int(kind_side_running_plan.x)].radius));
    float plan = kind_side_running_plan.w;
    v_turn_across = vec2(1.0 - anim.x, anim.y); // clockwise
    v_colour_filled = vec4(plan_colour(plan, kind_side_running_plan.y), plan == PLAN_SITE ? origin_progress.w : 1.0);
    gl_Position = decal_clip(point, 0.6 + 0.004 * length(point));
}

#else
out vec4 pixel;

const float SEGMENTS = 48.0;

void main() {
    vec2 at = v_turn_across * vec2(SEGMENTS, 1.0), size = fwidth(at) + 1e-5;
    float rim = line(at.y - 0.92, 0.04, size.y);
    float segment = line(at.y - 0.55, 0.22, size.y) * (1.0 - line(fract(at.x + 0.5) - 0.5, 0.09, size.x));
    float lit = max(rim, segment * (v_turn_across.x < v_colour_filled.a ? 0.95 : 0.08));
    pixel = vec4(v_colour_filled.rgb * lit, max(lit, 0.45 * segment));
}
#endif
