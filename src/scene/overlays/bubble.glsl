// A line of the atlas on a dark plate, with a tail that points at the robot.

#include "scene/sprites.glsl"

const vec2 PADDING = vec2(5.0, 4.0);
const float TAIL = 4.0;
const int GLYPH_HEIGHT = 7;

VARYING vec2 v_at; // pixels of the font from the middle, y downward
flat VARYING vec4 v_colour;
flat VARYING vec4 v_half_size_line_zoom;

#ifdef VERTEX
layout(location = 0) in vec4 centre_half_size;
layout(location = 1) in vec4 colour;
layout(location = 2) in vec4 line_zoom_depth;

void main() {
    float zoom = line_zoom_depth.y;
    v_half_size_line_zoom = vec4(centre_half_size.zw / zoom, line_zoom_depth.xy);
    v_at = quad_corner() * (v_half_size_line_zoom.xy + vec2(1.0, TAIL + 1.0));
    v_colour = colour;
    gl_Position = pixel_clip(centre_half_size.xy + v_at * zoom, line_zoom_depth.z);
}

#else
layout(binding = 1) uniform sampler2D atlas;
out vec4 pixel;

void main() {
    vec2 half_size = v_half_size_line_zoom.xy, half_text = half_size - PADDING;
    float zoom = v_half_size_line_zoom.w;
    float tail = max((abs(v_at.x) + v_at.y - half_size.y - TAIL) * 0.707, -v_at.y);
    float outside = min(rounded_box(v_at, half_size, 3.5), tail) * zoom;
    pixel = vec4(0.0);
    paint(pixel, vec3(0.006, 0.009, 0.015) + 0.1 * v_colour.rgb * covered(-outside - 1.0), 0.9 * covered(outside));
    if (all(lessThan(abs(v_at), half_text))) {
        ivec2 texel = ivec2(v_at + half_text) + ivec2(0, GLYPH_HEIGHT * int(v_half_size_line_zoom.z));
        paint(pixel, v_colour.rgb, texelFetch(atlas, texel, 0).r);
    }
    pixel *= v_colour.a;
}
#endif
