// One hopper's instance. Its model is in metres: y along the hull, z through the gate.

#include "scene/things/things.glsl"

#ifdef VERTEX
layout(location = FIRST_INSTANCE_LOCATION) in vec4 origin_side;
layout(location = FIRST_INSTANCE_LOCATION + 1) in vec4 up_throttle;
layout(location = FIRST_INSTANCE_LOCATION + 2) in vec4 forward_wreck; // 0, or 1 and the seconds since the crash
layout(location = FIRST_INSTANCE_LOCATION + 3) in vec4 legs_ramp_sill_altitude;
layout(location = FIRST_INSTANCE_LOCATION + 4) in vec4 first_leg_lengths;
layout(location = FIRST_INSTANCE_LOCATION + 5) in vec4 last_leg_lengths;
layout(location = FIRST_INSTANCE_LOCATION + 6) in vec4 ground_normal_cut; // nothing is drawn above the cut

mat3 model_axes() { return mat3(cross(up_throttle.xyz, forward_wreck.xyz), up_throttle.xyz, forward_wreck.xyz); }
vec3 placed(vec3 point) { return origin_side.xyz + model_axes() * point; }
#endif
