// A line with a dark edge, which keeps it readable on any ground.

#include "scene/sprites.glsl"

const int SOLID = 0, ARROWS = 1, DASHES = 2, DOTS = 3, BORDER = 4;
const float HALF_WIDTHS[] = {2.0, 7.0, 3.0, 4.0, 16.0}; // of the quad, in dots
const float PERIODS_PER_S = 0.9;

VARYING vec2 v_phase_across; // across in dots, positive on the left
flat VARYING vec4 v_colour;
flat VARYING int v_pattern;

#ifdef VERTEX
layout(location = 0) in vec4 from_phase;
layout(location = 1) in vec4 to_phase;
layout(location = 2) in vec4 colour;
layout(location = 3) in vec4 pattern_lift;

void main() {
    vec2 corner = quad_corner();
    vec4 end = corner.x < 0.0 ? from_phase : to_phase;
    v_pattern = int(pattern_lift.x);
    v_colour = vec4(colour.rgb * (1.0 - 0.35 * night_at(up_at(end.xyz))), colour.a);
    v_phase_across = vec2(end.w - fract(PERIODS_PER_S * scene.time_s), corner.y * HALF_WIDTHS[v_pattern]);
    vec3 position = end.xyz + across_line(from_phase.xyz, to_phase.xyz) * (v_phase_across.y * metres_per_dot(end.xyz));
    gl_Position = to_clip(position * (1.0 - pattern_lift.y));
}

#else
out vec4 pixel;

void main() {
    float phase = v_phase_across.x, aside = abs(v_phase_across.y);
    float dot_px = max(scene.viewport.y / 800.0, 1.0);
    float period = 1.0 / max(length(vec2(dFdx(phase), dFdy(phase))) * dot_px, 1e-3);
    float along = (fract(phase) - 0.5) * period, outside = aside - 0.6;
    pixel = vec4(0.0);
    if (v_pattern == ARROWS) {
        float arrow = max(abs(along + aside - 2.0) * 0.707 - 1.05, aside - 4.2);
        outside = min(aside - 0.45, mix(aside, arrow, smoothstep(6.0, 12.0, period)));
    } else if (v_pattern == DASHES) {
        outside = rounded_box(vec2(along, aside), vec2(0.32 * period, 1.0), 1.0);
    } else if (v_pattern == DOTS) {
        outside = length(vec2(abs(along) - 0.25 * period, aside)) - 1.7;
    } else if (v_pattern == BORDER && v_phase_across.y > 0.0) {
        float inward = 1.0 - aside / HALF_WIDTHS[BORDER];
        paint(pixel, v_colour.rgb, 0.3 * inward * inward);
    }
    paint(pixel, vec3(0.0), 0.4 * fade(0.2, 1.7, outside));
    paint(pixel, v_colour.rgb, covered(outside * dot_px));
    pixel *= v_colour.a;
}
#endif
