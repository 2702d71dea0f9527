#include "scene/sprites.glsl"

const float BUILDABLE = 0.75;
const vec3 GOOD = vec3(0.08, 0.85, 0.35), BAD = vec3(0.55, 0.01, 0.01);

VARYING vec2 v_at;
flat VARYING vec4 v_colour;

#ifdef VERTEX
layout(location = 0) in vec4 position_size;
layout(location = 1) in vec4 suitability;

void main() {
    v_at = quad_corner();
    v_colour = vec4(suitability.x > BUILDABLE ? GOOD : BAD, 1.0 - 0.75 * night_at(scene.vertical));
    gl_Position = to_clip(lying_corner(position_size.xyz, v_at * (0.5 * position_size.w)) * 0.97);
}

#else
out vec4 pixel;

void main() {
    float outside = rounded_box(v_at, vec2(0.92), 0.18) / (length(fwidth(v_at)) * 0.707);
    pixel = vec4(v_colour.rgb, 1.0) * (v_colour.a * covered(outside) * (0.2 + 0.2 * covered(-outside - 1.2)));
}
#endif
