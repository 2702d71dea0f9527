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
    float stretch = (0.35 + 0.9 * throttle) * (1.0 + 0.06 * sin(47.0 * scene.time_s + position.x));
    // The thin air lets it spread.
    float wider = 4.5 * depth * (1.0 - depth) - 0.2, widening = 4.5 * (1.0 - 2.0 * depth) / FLAME_LENGTH;
    v_position = placed(vec3(0.0, 0.4, 0.0) + vec3(position.x + normal.x * wider, position.y * stretch, position.z + normal.z * wider));
    v_normal = model_axes() * vec3(normal.x, widening / stretch, normal.z);
    v_model = position;
    v_axis_throttle = up_throttle;
    gl_Position = throttle < LEAST_THROTTLE ? vec4(0.0) : to_clip(v_position);
}

#else
out vec4 pixel;

void main() {
    float depth = -v_model.y / FLAME_LENGTH;
    // Thickest where the eye looks through its middle. Along the axis it looks through more of it.
    vec3 ray = normalize(v_position);
    float facing = dot(normalize(v_normal), ray), aslant = max(length(cross(ray, v_axis_throttle.xyz)), 0.35);
    float thickness = facing * facing / (aslant * aslant);
    float streaks = table_noise(v_model * vec3(1.5, 0.25, 1.5) + vec3(0.0, 32.0 * fract(0.7 * scene.time_s), 0.0));
    float diamonds = 1.0 + 0.5 * cos(60.0 * depth) * fade(0.0, 0.4, depth);
    vec3 colour = mix(mix(vec3(0.45, 0.7, 1.6), vec3(1.5, 0.62, 0.14), smoothstep(0.03, 0.25, depth)),
                      vec3(0.9, 0.12, 0.03), smoothstep(0.3, 0.8, depth));
    float density = thickness * thickness * fade(0.0, 0.85, depth) * (0.55 + 0.45 * streaks) * diamonds;
    pixel = vec4(colour, 0.35) * (density * (0.2 + 0.3 * v_axis_throttle.w));
}
#endif
