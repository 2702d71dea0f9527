// A robot, posed from its gait phase. Lengths are units of its mesh: y up, z ahead.

#include "scene/things/things.glsl"

VARYING vec3 v_position;
VARYING vec3 v_normal;
VARYING vec3 v_albedo;
VARYING vec3 v_glow;
VARYING float v_height;

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec3 colour;
layout(location = 3) in vec4 anim;
layout(location = 4) in vec4 position_scale;
layout(location = 5) in vec4 up_phase;
layout(location = 6) in vec4 forward_stride;
layout(location = 7) in vec4 side_cargo_work_health;

const int THIGH = 0, SHIN = 1, FOOT = 2, HIP = 3, KNEE = 4, CARGO = 10, LEFT_ARM = 20;
const vec3 HIP_AT = vec3(0.245, 0.56, 0.33), SOLE_AT = vec3(0.345, 0.030, 0.35);
const vec3 SHOULDER_AT = vec3(0.115, 0.795, 0.285), ELBOW_AT = vec3(0.127, 0.842, 0.035);
const float BONE = 0.325, ANKLE_HEIGHT = 0.045;
// A foot on the ground moves back as fast as the robot goes forward.
const float HALF_STEP = 0.3, STANCE_SHARE = 0.4, STEP_HEIGHT = 0.15;

struct Point {
    vec3 at, normal;
};

vec3 body_shift() {
    float phase = up_phase.w;
    return vec3(0.008 * sin(phase), 0.016 * cos(2.0 * phase - 5.6) - 0.03, 0.0) * forward_stride.w;
}

// A trot: the legs 0 and 1 of one diagonal step together, half a cycle before the other two.
vec3 sole_of(int leg, vec3 corner) {
    float cycle = fract(up_phase.w / TAU + (leg < 2 ? 0.0 : 0.5));
    float swing = max(cycle - STANCE_SHARE, 0.0) / (1.0 - STANCE_SHARE);
    float ahead = cycle < STANCE_SHARE ? 1.0 - 2.0 * cycle / STANCE_SHARE : -cos(PI * swing);
    return SOLE_AT * corner + vec3(0.0, STEP_HEIGHT * sin(PI * swing), HALF_STEP * ahead) * forward_stride.w;
}

vec3 knee_between(vec3 hip, vec3 ankle, vec3 bend) {
    vec3 way = ankle - hip;
    float out_of_line = sqrt(max(BONE * BONE - 0.25 * dot(way, way), 1e-4));
    return hip + 0.5 * way + normalize(cross(cross(way, bend), way)) * out_of_line;
}

Point on_bone(vec3 from, vec3 to, vec2 radii) {
    vec3 along = normalize(to - from), across = normalize(cross(vec3(1.0, 0.0, 0.0), along));
    mat2x3 section = mat2x3(across, cross(across, along));
    vec3 centre = mix(from, to, anim.z);
    if (position.z < 0.0) { // a plate: x and y are its half widths
        vec2 tapered = position.xy * vec2(1.0 - 0.4 * anim.z, 1.0);
        return Point(centre + section * tapered, section * normalize(position.yx * position.yx * sign(position.xy)));
    }
    vec2 round_it = vec2(cos(anim.w), sin(anim.w));
    vec2 offset = position.xy + round_it * (mix(radii.x, radii.y, anim.z) * position.z);
    return Point(centre + section * offset, section * round_it);
}

Point leg_point(int leg, int part) {
    vec3 corner = vec3(leg == 0 || leg == 3 ? -1.0 : 1.0, 1.0, (leg & 1) == 0 ? 1.0 : -1.0);
    vec3 sole = sole_of(leg, corner), ankle = sole + vec3(0.0, ANKLE_HEIGHT, 0.0), hip = HIP_AT * corner + body_shift();
    vec3 knee = knee_between(hip, ankle, vec3(0.45 * corner.x, 0.0, -1.0));
    if (part == THIGH) return on_bone(hip, knee, vec2(0.075, 0.055));
    if (part == SHIN) return on_bone(knee, ankle, vec2(0.042, 0.028));
    if (part == FOOT) return Point(sole + position * vec3(0.8, 1.0, 0.8), normal);
    return Point(part == HIP ? hip + 0.08 * position : part == KNEE ? knee + 0.056 * position : ankle + 0.04 * position,
                 normal);
}

void pitch_about(inout Point point, vec3 pivot, float angle) {
    point.at.yz = pivot.yz + turned(point.at.yz - pivot.yz, angle);
    point.normal.yz = turned(point.normal.yz, angle);
}

// At rest the arms lie folded on the back; at work they reach over the head by turns.
Point arm_point(bool left) {
    float work = side_cargo_work_health.z, beat = sin(5.0 * scene.time_s + (left ? 0.0 : PI));
    float sway = 0.05 * forward_stride.w * (1.0 + sin(up_phase.w + (left ? 0.0 : PI)));
    Point point = Point(position, normal);
    if (anim.z > 0.3) pitch_about(point, ELBOW_AT, work * (-1.75 + 0.3 * beat));
    pitch_about(point, SHOULDER_AT, sway + work * (2.15 - 0.15 * beat));
    return Point(point.at + body_shift(), point.normal);
}

Point posed(int part) {
    if (anim.x >= 0.0) return leg_point(int(anim.x), part);
    if (part >= LEFT_ARM) return arm_point(part == LEFT_ARM);
    bool absent = part > CARGO && part != CARGO + int(side_cargo_work_health.y);
    return Point(absent ? vec3(0.0) : position + body_shift(), normal);
}

// 0 for a robot of its true size, 1 for one that has grown as the camera rose. Those are stouter too.
float distant() { return smoothstep(1.0, 2.4, position_scale.w); }

// The teal of the mesh becomes the side's colour on the body, and its lighter shades pale armour.
void paint(int part) {
    float side = side_cargo_work_health.x, health = side_cargo_work_health.w;
    bool cargo = part > CARGO && part < LEFT_ARM;
    bool teal = !cargo && colour.g > 1.6 * colour.r, eye = teal && colour.b > 0.65 || colour.b > 0.95 && !cargo;
    vec3 team = side_colour(side);
    vec3 armour = part >= LEFT_ARM ? vec3(0.42, 0.45, 0.5) : vec3(0.78, 0.81, 0.85);
    // From afar white and red would blur into pink.
    float small = smoothstep(0.025, 0.08, metres_per_pixel(position_scale.xyz) * scene.viewport.y / 800.0);
    armour = mix(armour, 0.75 * team, 0.95 * small);
    v_albedo = !teal || eye ? colour * mix(colour, vec3(1.0), 0.5) : colour.g > 0.42 ? armour : team * min(8.0 * colour.g * colour.g, 0.85);
    if (teal && anim.x >= 0.0 && part == SHIN) v_albedo = vec3(0.11, 0.12, 0.13);
    if (!teal && !cargo) v_albedo = mix(v_albedo, 0.25 * team, 0.7 * small);
    v_albedo *= mix(0.45, 1.0, smoothstep(0.0, 0.7, health));
    float night = night_at(up_phase.xyz);
    v_albedo *= 1.0 - 0.45 * night;
    float shine = teal && colour.g < 0.42 ? mix(0.14, 0.42 + 0.45 * small, night) : night * (0.1 + 0.35 * small * float(teal));
    v_glow = eye ? 1.4 * mix(team, vec3(1.0), 0.3) : v_albedo * shine;
}

void main() {
    int part = int(anim.y);
    Point point = posed(part);
    vec3 up = up_phase.xyz, right = normalize(cross(up, forward_stride.xyz));
    mat3 axes = mat3(right, up, cross(right, up));
    point.at.x *= 1.0 + 0.25 * distant();
    v_position = position_scale.xyz + axes * point.at * position_scale.w;
    v_normal = axes * point.normal;
    v_height = point.at.y;
    paint(part);
    light_corner(v_position);
    gl_Position = to_target(v_position);
}

#elif defined(CASTER)
void main() {}

#else
out vec4 pixel;

void main() {
    float openness = mix(0.6, 1.0, smoothstep(0.0, 0.7, v_height));
    Surface surface = Surface(v_position, normalize(v_normal), v_albedo, 0.6, openness, v_glow);
    dust(surface, 0.3 * fade(0.0, 0.3, v_height));
    polish(surface, 0.4);
    pixel = finish(surface);
}
#endif
