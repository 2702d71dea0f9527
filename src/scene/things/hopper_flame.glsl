// The flames under a hopper's engines.

#define FIRST_INSTANCE_LOCATION 4
#include "scene/things/hopper_pose.glsl"

VARYING vec3 v_position;
VARYING vec3 v_normal;
VARYING vec3 v_model;
flat VARYING vec4 v_axis_throttle;

const float FLAME_LENGTH = 26.0, LEAST_THROTTLE = 0.05;

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;

void main() {
    float throttle = up_throttle.w, depth = -position.y / FLAME_LENGTH;
    float flicker = 1.0 + 0.06 * sin(47.0 * scene.time_s + position.x);
    // The thin air lets it spread.
    vec3 point = position * vec3(1.0, (0.35 + 0.9 * throttle) * flicker, 1.0);
    if (abs(normal.y) < 0.9) point.xz += normal.xz * (0.15 + 4.5 * depth * (1.0 - depth));
    v_position = placed(point + vec3(0.0, 0.4, 0.0));
    v_normal = model_axes() * normal;
    v_model = position;
    v_axis_throttle = up_throttle;
    gl_Position = throttle < LEAST_THROTTLE || abs(normal.y) > 0.9 ? vec4(0.0) : to_clip(v_position);
}

#else
out vec4 pixel;

void main() {
    float depth = -v_model.y / FLAME_LENGTH;
    vec3 across = cross(normalize(v_position), v_axis_throttle.xyz);
    // Thickest where the eye looks through its middle.
    float off_middle = dot(normalize(v_normal), across) / max(length(across), 0.3);
    float thickness = 1.0 - off_middle * off_middle;
    float streaks = value_noise(v_model * vec3(1.5, 0.25, 1.5) + vec3(0.0, 22.0 * fract(scene.time_s), 0.0));
    float diamonds = 1.0 + 0.5 * cos(60.0 * depth) * fade(0.0, 0.4, depth);
    vec3 colour = mix(mix(vec3(0.45, 0.7, 1.6), vec3(1.5, 0.62, 0.14), smoothstep(0.03, 0.25, depth)),
                      vec3(0.9, 0.12, 0.03), smoothstep(0.3, 0.8, depth));
    float density = thickness * thickness * fade(0.0, 0.85, depth) * (0.55 + 0.45 * streaks) * diamonds;
    pixel = vec4(colour, 0.35) * (density * (0.2 + 0.3 * v_axis_throttle.w));
}
#endif
