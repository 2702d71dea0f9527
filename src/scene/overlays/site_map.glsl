#include "scene/sprites.glsl"

const float BUILDABLE = 0.75;
const vec3 GOOD = vec3(0.12, 0.95, 0.45), BAD = vec3(0.30, 0.004, 0.004);
// How much the face and the rim of a tile cover. Free ground stays in plain sight.
const vec2 GOOD_COVER = vec2(0.06, 0.24), BAD_COVER = vec2(0.42, 0.6);

VARYING vec2 v_at;
flat VARYING vec3 v_colour;
flat VARYING vec2 v_cover;

#ifdef VERTEX
layout(location = 0) in vec4 position_size;
layout(location = 1) in vec4 suitability;

void main() {
    v_at = quad_corner();
    bool good = suitability.x > BUILDABLE;
    v_colour = (good ? GOOD : BAD) * (1.0 - 0.7 * night_at(scene.vertical));
    v_cover = good ? GOOD_COVER : BAD_COVER;
    gl_Position = to_clip(lying_corner(position_size.xyz, v_at * (0.5 * position_size.w)) * 0.97);
}

#else
out vec4 pixel;

void main() {
    float outside = rounded_box(v_at, vec2(0.86), 0.2) / (length(fwidth(v_at)) * 0.707);
    pixel = vec4(v_colour, 1.0) * (covered(outside) * mix(v_cover.y, v_cover.x, covered(outside + 1.1)));
}
#endif
