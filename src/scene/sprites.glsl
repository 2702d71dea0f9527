// Places the corners of the quads that effects and overlays are made of. A corner is that of quad_corner().

#include "scene/light/air.glsl"

// A pixel of a window of 800 rows, so that lines keep their weight on a fine screen.
float metres_per_dot(vec3 position) { return metres_per_pixel(position) * max(scene.viewport.y / 800.0, 1.0); }

vec3 facing_corner(vec3 centre, vec2 corner) { return centre + scene.view_right * corner.x + scene.view_up * corner.y; }

// x runs east and y north.
vec3 lying_corner(vec3 centre, vec2 corner) {
    vec3 up = up_at(centre), east = normalize(cross(abs(up.y) > 0.92 ? vec3(1, 0, 0) : vec3(0, 1, 0), up));
    return centre + east * corner.x + cross(up, east) * corner.y;
}

// At right angles to a line and to the sight of it.
vec3 across_line(vec3 from, vec3 to) { return normalize(cross(to - from, from) + 1e-9); }

// From pixels, counted from the top left of the window.
vec4 pixel_clip(vec2 at) { return vec4((at / scene.viewport * 2.0 - 1.0) * vec2(1.0, -1.0), 0.0, 1.0); }

// The same, hidden by whatever is nearer than the given depth.
vec4 pixel_clip(vec2 at, float depth_m) {
    vec4 clip = to_clip(scene.view_forward * depth_m);
    return vec4(pixel_clip(at).xy, clamp(clip.z / clip.w, 0.0, 1.0), 1.0);
}

// Negative inside.
float rounded_box(vec2 at, vec2 half_size, float radius) {
    vec2 beyond = abs(at) - half_size + radius;
    return length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - radius;
}

// The share of a pixel that a shape covers, from the pixel's distance to its edge.
float covered(float pixels_outside) { return clamp(0.5 - pixels_outside, 0.0, 1.0); }

// Paints on a premultiplied colour.
void paint(inout vec4 pixel, vec3 colour, float cover) { pixel = mix(pixel, vec4(colour, 1.0), cover); }
