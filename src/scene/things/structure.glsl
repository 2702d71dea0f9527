// A building. With PLAN defined, the part of it that is not built yet.

#define FIRST_INSTANCE_LOCATION 4
#include "scene/things/structure_kind.glsl"

VARYING vec3 v_position;
VARYING vec3 v_normal;
VARYING vec3 v_model; // before doors and rotors move
VARYING vec3 v_model_normal;
VARYING vec4 v_colour_glow;
VARYING float v_below_front; // metres; negative where nothing is built yet
flat VARYING vec4 v_instance;
flat VARYING vec3 v_scale;
flat VARYING ivec2 v_indoors_doorways; // one bit per open door

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec3 colour;
layout(location = 3) in vec4 anim;

const float DRILL = 1.0, RADAR = 2.0, INDOORS = 3.0, LEAF_FROM = -1.0, SCAFFOLD = 2.0;
const float HALL_WITHIN_M = 130.0;

float opening(int door) { return door < 4 ? first_doors[door] : last_doors[door & 3]; }

int open_doorways() {
    if (anim.z != 0.0 || anim.w == INDOORS || length(origin_progress.xyz) > HALL_WITHIN_M) return 0;
    return int(dot(step(0.01, first_doors), vec4(1, 2, 4, 8)) + dot(step(0.01, last_doors), vec4(16, 32, 64, 128)));
}

float below_front(float height) {
    float progress = origin_progress.w;
    if (kind_side_running_plan.w == PLAN_NONE) return anim.x >= SCAFFOLD ? -1e3 : 1e3;
    bool begun = kind_side_running_plan.w == PLAN_SITE && (progress >= anim.x - 0.015 || anim.x >= SCAFFOLD);
    // Most of a building is in its lower half, so the front rises slowly there.
    return begun ? (height * progress * (0.6 + 0.4 * progress) + 0.1 - position.y) * up_scale.w : -1e3;
}

float glow() {
    float running = kind_side_running_plan.z, night = night_at(up_scale.xyz);
    if (anim.y > 1.0) return 3.0 * (anim.y - 1.0) * night * running;
    float pulse = 0.88 + 0.12 * sin(2.2 * scene.time_s + position.y);
    return anim.y * pulse * mix(0.8, 2.0, night) * running;
}

void main() {
    int kind = int(kind_side_running_plan.x);
    vec3 point = position, facing = normal;
    // A leaf rolls up into its lintel.
    if (anim.w <= LEAF_FROM) point.y = min(point.y + shapes[kind].door_lift * opening(int(anim.z) - 1), LEAF_FROM - anim.w);
    if (anim.w == DRILL || anim.w == RADAR) {
        vec2 axis = vec2(0.0, anim.w == DRILL ? -0.65 : -0.52);
        float angle = (anim.w == DRILL ? 3.0 : 0.38) * scene.time_s * kind_side_running_plan.z;
        point.xz = axis + turned(point.xz - axis, angle);
        facing.xz = turned(facing.xz, angle);
    }
    v_position = placed(point);
    v_normal = model_axes() * (facing / model_scale());
    v_model = position;
    v_model_normal = normal;
    // A light that is off is dull glass.
    vec3 paint = anim.y > 0.15 ? side_light(colour, kind_side_running_plan.y) : colour;
    if (anim.y > 0.15 && anim.z >= 0.0 && kind_side_running_plan.z == 0.0) paint = 0.15 * paint + 0.05;
    v_colour_glow = vec4(paint, glow());
    v_below_front = below_front(shapes[kind].height);
    v_instance = kind_side_running_plan;
    v_scale = model_scale();
    v_indoors_doorways = ivec2(anim.w == INDOORS, open_doorways());
    gl_Position = to_target(v_position);
}

#elif defined(CASTER)
void main() {
    if (v_below_front < 0.0) discard;
}

#elif defined(PLAN)
out vec4 pixel;

void main() {
    if (v_below_front >= 0.0 || v_model.y < 0.0) discard;
    vec3 normal = facing_eye(v_normal, v_position);
    float edge = 1.0 - abs(dot(normal, normalize(v_position)));
    float scan = 0.5 + 0.5 * sin(2.0 * v_model.y - 3.0 * scene.time_s);
    float cover = (v_instance.w == PLAN_SITE ? 0.035 : 0.11) * (0.7 + 1.6 * edge + 0.4 * scan);
    pixel = vec4(plan_colour(v_instance.w, v_instance.y) * cover, 0.8 * cover);
}

#else
out vec4 pixel;

bool in_open_doorway(int kind) {
    for (int left = v_indoors_doorways.y; left != 0; left &= left - 1) {
        int door = findLSB(left);
        if (clamp(v_model, shapes[kind].doorway_low[door], shapes[kind].doorway_high[door]) == v_model) return true;
    }
    return false;
}

// Flat on the face of the model's box that the surface is most nearly parallel to.
vec2 plate_coordinates(vec3 metres) {
    vec3 lean = abs(v_model_normal);
    return lean.y > 0.7 ? metres.xz + 0.37 : vec2(lean.x > lean.z ? metres.z : metres.x, metres.y);
}

void main() {
    int kind = int(v_instance.x);
    if (v_below_front < 0.0 || in_open_doorway(kind)) discard;
    vec3 metres = v_model * v_scale, colour = v_colour_glow.rgb;
    float pixel_m = metres_per_pixel(v_position), glow = v_colour_glow.a, running = v_instance.z;
    Surface surface = Surface(v_position, facing_eye(v_normal, v_position), colour, 0.55, 1.0, colour * glow);

    if (v_indoors_doorways.x != 0) {
        float lamps = mix(0.12, 0.6, running) * (0.75 + 0.25 * v_model_normal.y + 0.12 * abs(v_model_normal.z));
        pixel = vec4(roll_off(surface.glow + colour * vec3(1.0, 0.95, 0.86) * lamps), 1.0);
        return;
    }

    vec3 size = vec3(shapes[kind].radius, shapes[kind].height, shapes[kind].radius);
    float cover = sky_cover(v_instance.x, (v_model + 0.4 * v_model_normal) / size);
    float brightest = max(colour.r, max(colour.g, colour.b));
    float grey = smoothstep(0.45, 0.7, min(colour.r, min(colour.g, colour.b)) / brightest);
    float matter = 1.0 - min(3.0 * glow, 1.0), level = smoothstep(0.7, 0.95, v_model_normal.y);
    if (matter > 0.5) plate(surface, plate_coordinates(metres), vec2(1.7, 1.1), pixel_m);
    polish(surface, matter * mix(0.4, 1.0, grey));

    float drift = value_noise(metres * vec3(0.9, 0.3, 0.9));
    dust(surface, matter * (0.4 * smoothstep(1.0, 0.0, metres.y) + level * (0.06 + 0.45 * cover)) * (0.3 + 0.7 * drift));
    surface.openness = 1.0 - 0.75 * cover;
    surface.albedo *= (1.0 - 0.35 * cover) * mix(0.8, 1.0, running);
    surface.glow += vec3(2.6, 1.2, 0.3) * line(v_below_front, max(0.07, 0.4 * pixel_m), pixel_m) * (1.0 - level);
    pixel = finish(surface);
}
#endif
