#include "scene/noise.glsl"

#include "scene/globe/ground.glsl"
#include "scene/light/lighting.glsl"
#include "scene/shadows/shadows.glsl"

VARYING vec3 position;
VARYING vec3 mesh_normal;
VARYING float map_share; // of the slope map, where the mesh is too coarse for the terrain's grid

#ifdef VERTEX
layout(location = 0) in vec3 in_position;
layout(location = 1) in vec3 in_normal;
layout(location = 2) in float spacing_m;

void main() {
    position = in_position + ground.cap_offset;
    mesh_normal = in_normal;
    map_share = smoothstep(0.25, 0.7, spacing_m / ground.grid_texel_m);
    gl_Position = to_clip(position);
}
#else
out vec4 colour;

void main() {
    vec3 up = up_at(position);
    Chart chart = chart_at(position, mesh_normal);
    vec3 slope = up - mesh_normal / max(dot(mesh_normal, up), 0.1);

    // Dust slides off what is steep.
    Detail detail = detail_at(chart, -0.22 * smoothstep(0.15, 0.8, length(slope)) * (1.0 - map_share));
    vec3 place = map_place(up, chart.pixel_m);
    slope = mix(slope, grid_slope(place, up), map_share);

    vec3 albedo = toned(planet_colour(place, position), detail.tone, detail.hue) * side_light(slope, detail.slope, up);
    float sunlight = sunlight_on_ground(position, normalize(mesh_normal));
    Surface surface = Surface(position, ground_normal(position, slope, detail.slope, up), albedo, 0.0, 1.0, vec3(0.0));
    colour = vec4(light_surface(surface, sunlight), 1.0);
    if (cascades.objects.strength < 0.0) colour.rgb = vec3(sunlight);
}
#endif
