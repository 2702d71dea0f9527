// The mark at the end of a line: a ring on the ground with a ripple that closes in on it, or with a flag.

#include "scene/sprites.glsl"

const float RING_DOTS = 9.0, QUAD_DOTS = 20.0;

VARYING vec2 v_at; // in dots
flat VARYING vec4 v_colour;
flat VARYING float v_flag;

#ifdef VERTEX
layout(location = 0) in vec4 position_flag;
layout(location = 1) in vec4 colour;

void main() {
    vec3 centre = position_flag.xyz;
    v_at = quad_corner() * QUAD_DOTS;
    v_flag = position_flag.w;
    v_colour = vec4(colour.rgb * (1.0 - 0.35 * night_at(up_at(centre))), colour.a);
    vec2 corner = v_at * max(metres_per_dot(centre), 0.06);
    gl_Position = to_clip((v_flag > 0.5 ? facing_corner(centre, corner) : lying_corner(centre, corner)) * 0.96);
}

#else
out vec4 pixel;

void main() {
    float out_at = length(v_at), pixel_dots = length(fwidth(v_at)) * 0.707;
    float outside = min(abs(out_at - RING_DOTS) - 0.8, out_at - 2.0);
    pixel = vec4(0.0);
    if (v_flag > 0.5) {
        float pole = rounded_box(v_at - vec2(0.0, 9.0), vec2(0.8, 9.0), 0.8);
        float cloth = max(-v_at.x, (abs(v_at.y - 13.0) - 5.0 + 0.4 * v_at.x) * 0.93);
        outside = min(min(pole, cloth), abs(length(v_at * vec2(1.0, 1.7)) - 7.0) * 0.75 - 0.7);
    } else {
        float closing = fract(0.7 * scene.time_s + 0.5);
        float ripple = abs(out_at - mix(QUAD_DOTS - 2.0, RING_DOTS, closing)) - 0.6;
        paint(pixel, v_colour.rgb, 0.7 * closing * covered(ripple / pixel_dots) + 0.15 * step(out_at, RING_DOTS));
    }
    paint(pixel, vec3(0.0), 0.4 * fade(0.2, 1.7, outside));
    paint(pixel, v_colour.rgb, covered(outside / pixel_dots));
    pixel *= v_colour.a;
}
#endif
