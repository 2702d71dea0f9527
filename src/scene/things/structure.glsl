// A building. With PLAN defined, the part of it that is not built yet; with HALL, what stands under the lamps of its hall.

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
flat VARYING float v_finish;
flat VARYING int v_doorways; // one bit per open door

const float INDOORS = 3.0, PLATED = 4.0, TRIM = 5.0, TANK = 6.0, SOLAR = 7.0;

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec3 colour;
layout(location = 3) in vec4 anim;

const float DRILL = 1.0, RADAR = 2.0, LEAF_FROM = -1.0, SCAFFOLD = 2.0;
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

vec3 paint() {
    float side = kind_side_running_plan.y;
    if (anim.w == TRIM) return 0.62 * side_colour(side);
    // Deeper than the models have it, as the sun here is bright.
    vec3 deep = colour * mix(colour, vec3(1.0), 0.68) * vec3(0.94, 1.0, 1.07);
    if (anim.y < 0.15 || anim.z < 0.0) return deep;
    // A light that is off is dull glass.
    return kind_side_running_plan.z > 0.0 ? side_light(deep * colour, side) : 0.08 * deep + 0.03;
}

float glow() {
    float running = kind_side_running_plan.z, night = night_at(up_scale.xyz);
    if (anim.w == TRIM) return 0.14 * night * running;
    if (anim.y > 1.0) return 3.0 * (anim.y - 1.0) * night * running;
    float pulse = 0.88 + 0.12 * sin(2.2 * scene.time_s + position.y);
    return anim.y * pulse * mix(0.8, 1.8, night) * running;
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
    v_colour_glow = vec4(paint(), glow());
    v_below_front = below_front(shapes[kind].height);
    v_instance = kind_side_running_plan;
    v_scale = model_scale();
    v_finish = anim.w;
    v_doorways = open_doorways();
    light_corner(v_position);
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
#ifdef DEPTH_ONLY
    pixel = vec4(0.0);
#else
    vec3 normal = facing_eye(v_normal, v_position);
    float edge = 1.0 - abs(dot(normal, normalize(v_position))), height = v_model.y / shapes[int(v_instance.x)].height;
    float scan = smoothstep(0.9, 1.0, fract(height - 0.3 * scene.time_s));
    float light = 0.12 + 0.55 * edge + 0.4 * height + 0.8 * v_colour_glow.g * v_colour_glow.g + 0.3 * scan;
    float cover = v_instance.w == PLAN_SITE ? 0.16 + 0.3 * edge : 0.72;
    pixel = vec4(plan_colour(v_instance.w, v_instance.y) * light, 1.0) * cover;
#endif
}

#else
out vec4 pixel;

const int REACTOR = 1;
const float FOUNDATION_TOP = 1.1;

bool in_open_doorway(int kind) {
    for (int left = v_doorways; left != 0; left &= left - 1) {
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

void lay_solar_cells(inout Surface surface, vec2 at, vec2 pixel) {
    const float CELL_M = 0.24;
    vec2 inside = (0.5 - abs(fract(at / CELL_M) - 0.5)) * CELL_M;
    float sharp = fade(0.04, 0.12, max(pixel.x, pixel.y));
    float tone = 1.0 + 0.6 * sharp * (table_chances(vec3(at / CELL_M, 0.0)).x - 0.5);
    vec2 wires = line(inside, vec2(0.009), pixel);
    float wire = mix(0.06, max(wires.x, wires.y), sharp);
    surface.albedo = mix(surface.albedo * vec3(0.3, 0.16, 0.25) * tone, vec3(0.22, 0.25, 0.3), wire);
    surface.gloss = 1.0;
}

// Plants without a hull wear their side's colour around their foundation; the reactor's is square.
float painted_rim(int kind, float pixel_m) {
    float from_axis = kind == REACTOR ? sqrt(2.0) * max(abs(v_model.x), abs(v_model.z)) : length(v_model.xz);
    bool on_foundation = shapes[kind].rim_radius > 0.0 && v_model.y < FOUNDATION_TOP;
    return on_foundation ? line(from_axis - shapes[kind].rim_radius, 0.22, pixel_m) : 0.0;
}

#ifdef HALL
// Warm in the middle, under the lamps, and dim in the corners.
vec3 hall_light(Surface surface, int kind) {
    vec3 hall = shapes[kind].hall, gap_m = max(hall - abs(v_model), 0.0) * v_scale;
    vec3 open = mix(1.0 - 0.5 * exp(-1.4 * gap_m), vec3(1.0), abs(v_model_normal));
    float lit = 0.42 + 0.2 * dot(surface.normal, scene.vertical) + 0.4 * abs(dot(surface.normal, normalize(v_position)));
    float pool = fade(0.2, 1.5, length(v_model.xz / hall.xz));
    return (vec3(0.9, 0.92, 0.98) + vec3(0.9, 0.7, 0.4) * pool) * lit * open.x * open.y * open.z;
}
#endif

void main() {
    int kind = int(v_instance.x);
    vec3 metres = v_model * v_scale, colour = v_colour_glow.rgb;
    vec2 sheet = plate_coordinates(metres), pixel_on_sheet = fwidth(sheet) + 1e-4;
    if (v_below_front < 0.0 || in_open_doorway(kind)) discard;
    float glow = v_colour_glow.a, running = v_instance.z;
    Surface surface = Surface(v_position, facing_eye(v_normal, v_position), colour, 0.55, 1.0, colour * glow);

#ifdef HALL
    if (glow == 0.0) plate(surface, sheet, vec2(1.6, 1.2), pixel_on_sheet, 0.05);
    pixel = vec4(roll_off(surface.glow + surface.albedo * hall_light(surface, kind) * mix(0.2, 1.0, running)), 1.0);
#else
    float pixel_m = metres_per_sample(v_position);
    vec3 size = vec3(shapes[kind].radius, shapes[kind].height, shapes[kind].radius);
    float cover = sky_cover(v_instance.x, (v_model + 0.4 * v_model_normal) / size);
    if (v_instance.w == PLAN_SITE) cover *= 0.4;
    float brightest = max(colour.r, max(colour.g, colour.b));
    float grey = smoothstep(0.45, 0.7, min(colour.r, min(colour.g, colour.b)) / brightest);
    float matter = 1.0 - min(3.0 * glow, 1.0), level = smoothstep(0.7, 0.95, v_model_normal.y);
    surface.openness = 1.0 - 0.85 * cover;
    float rim = painted_rim(kind, pixel_m) * level * matter;
    surface.albedo = mix(surface.albedo, 0.62 * side_colour(v_instance.y), rim);
    surface.glow += side_colour(v_instance.y) * (0.09 * rim * running * v_sky_night.a);
    if (v_finish == PLATED) plate(surface, sheet, vec2(2.4, 1.5), pixel_on_sheet, 0.05);
    if (v_finish == SOLAR) lay_solar_cells(surface, sheet, pixel_on_sheet);
    if (v_finish == TANK) surface.albedo *= 1.0 - 0.5 * line(mod(metres.y, 1.1) - 0.55, 0.015, pixel_on_sheet.y);
    polish(surface, v_finish == TRIM ? 0.3 : matter * mix(0.6, 1.0, grey));

    // Dust lies on decks and in corners, runs down the walls, and is blown up against their foot. What is new or painted
    // has little of it.
    float drift = table_noise(metres * mix(vec3(1.3, 0.25, 1.3), vec3(0.6), level));
    float wear = mix(table_noise(metres * 5.0), 0.5, min(10.0 * pixel_m, 1.0));
    float blown = fade(0.0, 0.7 + 1.8 * drift, metres.y), lying = mix(0.7 * blown, 0.08 + 0.25 * cover, level);
    float old = (v_instance.w == PLAN_SITE ? 0.2 : 1.0) * (v_finish == TRIM ? 0.0 : 1.0 - rim);
    dust(surface, matter * old * lying * (0.5 + 0.5 * wear));
    drift = mix(0.5, drift, old);
    surface.albedo *= (1.0 - 0.5 * cover) * (0.8 + 0.24 * drift + 0.12 * wear) * mix(0.75, 1.0, running);
    // From afar, light and dark parts would blur into the tone of the ground: a building is brighter and bluer than it.
    float distant = smoothstep(0.15, 0.7, metres_per_pixel(v_position) * scene.viewport.y / 800.0) * matter * (1.0 - v_sky_night.a);
    surface.albedo *= mix(vec3(1.0), vec3(1.75, 1.9, 2.1), distant);
    // The floodlights are aimed at the ground: at night the walls stand back, and their lights stand out.
    surface.albedo *= 1.0 - v_sky_night.a * (0.5 + 0.45 * cover);
    // The edge of what is built glows, but not the floor that shows through an open top.
    float upright = fade(0.7, 0.95, abs(v_model_normal.y));
    surface.glow += vec3(2.6, 1.2, 0.3) * line(v_below_front, max(0.07, 0.4 * pixel_m), pixel_m) * upright;
    pixel = finish(surface);
#endif
}
#endif
