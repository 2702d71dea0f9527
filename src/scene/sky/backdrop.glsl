// Air and sun over the whole picture, wherever nothing solid has been drawn.

#include "scene/sky/sky.glsl"

VARYING vec3 toward;

#ifdef VERTEX
void main() {
    vec2 corner = quad_corner();
    toward = scene.view_forward + scene.view_right * corner.x * scene.tan_half_x +
             scene.view_up * corner.y * scene.tan_half_y;
    gl_Position = vec4(corner, 1.0, 1.0);
}
#else
out vec4 colour;

vec3 sun(vec3 ray, float pixel) {
    float off = length(ray - sky.sun.xyz), radius = max(sky.sun.w, 3.0 * pixel);
    float disc = clamp((radius - off) / pixel + 0.5, 0.0, 1.0);
    float glare = radius / (off + radius);
    return vec3(1.0, 0.96, 0.9) * (30.0 * disc + 8.0 * glare * glare * glare + 3.0 * glare * glare);
}

void main() {
    vec3 ray = normalize(toward);
    vec4 air = air_at(ray);
    vec3 light = roll_off(air.rgb + sun(ray, 2.0 * scene.tan_half_y / scene.viewport.y) * seen_through(air, ray));
    colour = vec4(light + dither() * 0.008 * sqrt(light), 1.0);
}
#endif
