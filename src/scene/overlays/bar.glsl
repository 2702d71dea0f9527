#include "scene/sprites.glsl"

VARYING vec2 v_at; // pixels from the middle
flat VARYING vec4 v_colour_fill;
flat VARYING vec3 v_half_size_opacity;

#ifdef VERTEX
layout(location = 0) in vec4 centre_half_size;
layout(location = 1) in vec4 colour_fill;
layout(location = 2) in vec4 opacity_depth;

void main() {
    v_at = quad_corner() * (centre_half_size.zw + 1.0);
    v_colour_fill = colour_fill;
    v_half_size_opacity = vec3(centre_half_size.zw, opacity_depth.x);
    gl_Position = pixel_clip(centre_half_size.xy + v_at, opacity_depth.y);
}

#else
out vec4 pixel;

void main() {
    vec2 half_size = v_half_size_opacity.xy;
    float outside = rounded_box(v_at, half_size, 0.6 * half_size.y), inner = covered(outside + 1.0);
    float filled = covered(v_at.x - (2.0 * v_colour_fill.w - 1.0) * (half_size.x - 1.0));
    pixel = vec4(0.0);
    paint(pixel, vec3(0.004, 0.006, 0.01), mix(0.55, 0.92, filled) * covered(outside));
    paint(pixel, v_colour_fill.rgb * mix(0.3, 0.8 - 0.3 * v_at.y / half_size.y, filled), inner * mix(0.35, 1.0, filled));
    pixel *= v_half_size_opacity.z;
}
#endif
