// A hopper's hull, legs and ramp. The joints move as those of its collision parts do. With WRECK defined, a crashed one.

#define FIRST_INSTANCE_LOCATION 4
#include "scene/things/hopper_pose.glsl"

VARYING vec3 v_position;
VARYING vec3 v_normal;
VARYING vec3 v_model;
VARYING vec4 v_colour_glow;
flat VARYING vec4 v_axis_cut;
flat VARYING vec4 v_class_side_wreck_throttle;

const float LEG = 2.0, FIN = 3.0, RAMP = 6.0;

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec3 colour;
layout(location = 3) in vec4 anim;

const float ROD = 1.0, PAD = 2.0, STRUT = 3.0;
const vec2 HIP = vec2(4.35, 3.05), BUILT_LEG = vec2(5.15, -3.05); // outward, up
const vec2 FOLDED_LEG = vec2(0.1, 0.995), DEPLOYED_LEG = vec2(0.85, -1.0);
const float ROD_START = 0.45;
const vec2 RAMP_HINGE = vec2(4.35, 4.25); // ahead, up
const float RAMP_LENGTH = 16.0, RAMP_FOLDED_SHARE = 0.325;

void move_leg(inout vec3 point, inout vec3 facing) {
    int leg = int(anim.y);
    float around = leg * TAU / 6.0, deployed = legs_ramp_sill_altitude.x, built_length = length(BUILT_LEG);
    float drop = leg < 4 ? first_leg_lengths[leg & 3] : last_leg_lengths[leg & 3];
    // The ground is known only below 900 m, where the legs are already on their way out. They reach for it by and by.
    float reach = deployed * fade(200.0, 900.0, legs_ramp_sill_altitude.w);
    float wanted = mix(built_length, drop > 0.0 ? drop * length(DEPLOYED_LEG) : built_length, reach);
    vec2 built = BUILT_LEG / built_length, way = normalize(mix(FOLDED_LEG, normalize(DEPLOYED_LEG), deployed));
    point.xz = turned(point.xz, -around);
    facing.xz = turned(facing.xz, -around);

    vec2 from_hip = point.xy - HIP;
    float along = dot(from_hip, built), angle = atan(way.y, way.x) - atan(built.y, built.x);
    if (anim.z == PAD) {
        // Folded, it lies flat against the hull.
        float tilt = (1.0 - deployed) * PI / 2.0;
        point.xy = HIP + way * wanted + turned(from_hip - BUILT_LEG, tilt);
        facing.xy = turned(facing.xy, tilt);
    } else if (anim.w < 0.5) {
        float rod = anim.z == ROD ? max(along / built_length - ROD_START, 0.0) / (1.0 - ROD_START) : 0.0;
        float gain = wanted - built_length;
        gain *= gain > 0.0 ? rod : max(along, 0.0) / built_length;
        point.xy = HIP + turned(from_hip + built * gain, angle);
        facing.xy = turned(facing.xy, angle);
    }
    point.xz = turned(point.xz, around);
    facing.xz = turned(facing.xz, around);
}

void move_ramp(inout vec3 point, inout vec3 facing) {
    float open = smoothstep(0.0, 1.0, legs_ramp_sill_altitude.y);
    float angle = mix(PI / 2.0, -asin(clamp(legs_ramp_sill_altitude.z / RAMP_LENGTH, 0.0, 0.94)), open);
    point.zy = RAMP_HINGE + turned((point.zy - RAMP_HINGE) * vec2(mix(RAMP_FOLDED_SHARE, 1.0, open), 1.0), angle);
    facing.zy = turned(facing.zy, angle);
}

void main() {
    vec3 point = position, facing = normal;
    bool wreck = forward_wreck.w > 0.0;
    if (anim.x == LEG) move_leg(point, facing);
    if (anim.x == RAMP) move_ramp(point, facing);
    if (wreck) {
        float buckle = smoothstep(20.0, 50.0, point.y);
        point.xz *= 1.0 - 0.22 * value_noise(0.4 * position);
        point.xz += vec2(4.5, 1.0) * buckle * buckle;
        if (anim.x == LEG || anim.x == FIN || anim.y > 0.5) point = vec3(0.0);
    }
    v_position = placed(point);
    v_normal = model_axes() * facing;
    v_model = position;
    v_axis_cut = vec4(up_throttle.xyz, ground_normal_cut.w);
    float glow = anim.x < 0.0 && !wreck ? anim.y : 0.0;
    v_colour_glow = vec4(side_light(anim.x < 0.0 && anim.y > 0.0 ? colour * colour : colour, origin_side.w), glow);
    v_class_side_wreck_throttle = vec4(anim.x, origin_side.w, forward_wreck.w, up_throttle.w);
    light_corner(v_position);
    gl_Position = to_target(v_position);
}

#elif defined(CASTER)
void main() {}

#else
out vec4 pixel;

const float HULL_RADIUS = 4.5;

// Soot without any shine that leaves a little of the scorched steel, and embers where it is thickest.
void burn(inout Surface surface, float seconds) {
    // Aslant, or the noise's grid would show along the hull.
    vec3 at = v_model * mat3(0.36, 0.48, -0.80, -0.80, 0.60, 0.0, 0.48, 0.64, 0.60);
    float broad = table_noise(0.3 * at), flakes = table_noise(1.7 * at + 1.5 * broad), grain = table_noise(7.3 * at + 2.0 * flakes);
    float soot = smoothstep(0.1, 0.65, 0.7 * broad + 0.3 * flakes + 0.25 * fade(0.0, 30.0, v_model.y));
    surface.albedo = mix(surface.albedo * vec3(0.34, 0.27, 0.22), vec3(0.034, 0.027, 0.023), 0.3 + 0.55 * soot);
    surface.albedo *= 0.75 + 0.3 * flakes + 0.2 * grain;
    surface.gloss *= 0.3 * (1.0 - soot);
    surface.glow *= 0.4 * (1.0 - soot);
    float heat = 0.15 + exp(-seconds / 40.0), breath = 0.75 + 0.25 * sin(1.7 * scene.time_s + 9.0 * flakes);
    float ember = smoothstep(0.63, 0.93, 0.55 * flakes + 0.45 * grain) * smoothstep(0.5, 0.75, broad);
    surface.glow += vec3(1.6, 0.5 * ember, 0.1 * ember * ember) * (ember * heat * breath);
}

// Steel rolled into rings draws the sun out into a streak along the hull; a lamp is whitest where it faces the eye.
void shine(inout Surface surface) {
    vec3 to_eye = -normalize(surface.position), halfway = normalize(to_eye + scene.sun_dir);
    vec3 around = cross(v_axis_cut.xyz, surface.normal);
    float aside = dot(halfway, around) / (length(cross(halfway, v_axis_cut.xyz)) * length(around) + 0.01);
    float streak = exp(-22.0 * aside * aside) * smoothstep(0.0, 0.3, dot(surface.normal, halfway)) * step(0.3, length(around));
    surface.albedo = surface.albedo * (0.58 + 1.1 * streak) + 0.05 * streak;
    float facing = max(dot(surface.normal, to_eye), 0.0);
    if (v_colour_glow.a > 0.0) surface.glow = surface.glow * (0.1 + 1.2 * facing * facing) + 0.5 * pow(facing, 12.0);
}

void main() {
    if (v_model.y > v_axis_cut.w) discard;
    float part = v_class_side_wreck_throttle.x, out_m = length(v_model.xz), y = v_model.y, night = v_sky_night.a;
    float pixel_m = metres_per_sample(v_position), pixel_up_m = fwidth(y) + 1e-4;
    vec2 around = vec2(-v_model.z, v_model.x) * (HULL_RADIUS / max(out_m * out_m, 0.01));
    float pixel_around_m = abs(dot(dFdx(v_model.xz), around)) + abs(dot(dFdy(v_model.xz), around)) + 1e-4;
    vec3 colour = v_colour_glow.rgb, team = side_colour(v_class_side_wreck_throttle.y);
    Surface surface = Surface(v_position, facing_eye(v_normal, v_position), colour * mix(colour, vec3(1.0), 0.4) * vec3(0.95, 1.04, 1.14), 0.6, 1.0,
                              colour * v_colour_glow.a * mix(1.0, 2.0, night));

    bool in_bay = part < LEG && out_m < HULL_RADIUS - 0.12 && y > 4.2 && y < 9.44;
#ifndef WRECK
    if (in_bay) surface.glow += mix(0.35, 0.2, night) * colour * vec3(1.0, 0.95, 0.86);
#endif
    if (part < 0.0 && !in_bay && v_colour_glow.a == 0.0 && y > 0.6) {
        // The hoops cut through the dark stripe in dashes.
        if (colour.r > 0.2 && y > 9.5 && y < 37.0 && v_model.x < -0.32 * out_m) surface.albedo = vec3(0.05);
        float bands = max(line(y - 39.2, 1.1, pixel_up_m), line(y - 10.9, 0.7, pixel_up_m));
        surface.albedo = mix(surface.albedo, 0.75 * team, bands);
#ifndef WRECK
        surface.glow += 0.15 * night * bands * team;
#endif
        vec2 sheet = vec2(atan(v_model.z, v_model.x) * HULL_RADIUS, y - 1.4);
        plate(surface, sheet, vec2(TAU * HULL_RADIUS / 8.0, 3.6), vec2(pixel_around_m, pixel_up_m), 0.0);
    }
    if (part == FIN && colour.r < 0.15) {
        surface.albedo = 0.8 * team;
        plate(surface, v_model.xy, vec2(1.3, 1.8), vec2(pixel_m), 0.0);
    }
    surface.openness = in_bay ? 0.3 : mix(0.6, 1.0, smoothstep(0.0, 6.0, y));
#ifdef WRECK
    polish(surface, 0.3);
    burn(surface, v_class_side_wreck_throttle.z);
#else
    polish(surface, mix(0.7, 0.4, smoothstep(35.0, 38.0, y)));
    if (part < 0.0 && !in_bay) shine(surface);
    if (part != RAMP) dust(surface, 0.4 * fade(0.0, 6.0, y) * table_noise(v_model * vec3(1.5, 0.3, 1.5)));
    surface.glow += colour * vec3(1.0, 0.45, 0.15) * v_class_side_wreck_throttle.w * fade(0.0, 3.0, y) * float(part < 0.0);
#endif
    pixel = finish(surface);
}
#endif
