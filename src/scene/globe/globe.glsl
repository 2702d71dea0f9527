// The ground. LEVEL is how fine it is: 0 full, 1 light, 2 minimal. Most of what a pixel needs comes from the mesh's
// corners. CLOSE is 1 while the mesh is finer than the planet's maps: the corners then read those too, unless a map pack
// has sharper ones. ON_GROUND is for eyes close above it; with STANDING_RELIEF they see what stands there from its side.
#define SHADOW_TAPS (4 >> LEVEL)

#include "scene/noise.glsl"

#include "scene/globe/ground.glsl"
#ifdef STANDING_RELIEF
#include "scene/globe/relief.glsl"
#endif
#include "scene/light/lighting.glsl"
#include "scene/shadows/shadows.glsl"

VARYING vec3 position;
VARYING vec3 mesh_normal;
VARYING float map_share; // of the slope map, where the mesh is too coarse for the terrain's grid
// What a level does not read is dropped when its shader is linked.
VARYING vec3 v_up;
VARYING vec3 v_sun;
VARYING vec4 v_sky_day;
VARYING vec4 v_haze;
VARYING vec3 v_lamps;
VARYING vec3 v_chart_place_growth;
VARYING mat2x3 v_chart_axes;
VARYING vec3 v_pixel;
VARYING vec4 v_colour_land;
VARYING float v_dustiness;
VARYING vec4 v_side_light;

vec3 mesh_slope(vec3 up) { return up - mesh_normal / max(dot(mesh_normal, up), 0.1); }

// Dust slides off what is steep.
float dustiness_of(vec3 slope) { return -0.22 * smoothstep(0.15, 0.8, length(slope)) * (1.0 - map_share); }

#ifdef VERTEX
layout(location = 0) in vec3 in_position;
layout(location = 1) in vec3 in_normal;
layout(location = 2) in float spacing_m;

void main() {
    position = in_position + ground.cap_offset;
    mesh_normal = in_normal;
    map_share = smoothstep(0.25, 0.7, spacing_m / ground.grid_texel_m);
    gl_Position = to_clip(position);

    Light light = light_at(position, mesh_normal);
    Chart chart = chart_at(position);
    v_up = light.up;
    v_sun = light.sun;
    v_sky_day = vec4(light.sky, light.day);
    v_haze = light.haze;
    v_lamps = light.lamps;
    v_chart_place_growth = vec3(chart.place, chart.growth);
    v_chart_axes = chart.axes;
    Pixel pixel = pixel_at(chart, position, mesh_normal);
    v_pixel = vec3(pixel.width_m, pixel.size_m, pixel.slant);

    vec3 slope = mesh_slope(light.up);
    SideLight side = side_light_on(slope, light.up);
    // As coarse as the mesh: what is finer than that would shine along its edges.
    v_colour_land = vec4(planet_colour(map_place(light.up, spacing_m), position), side.land);
    v_dustiness = dustiness_of(slope);
    v_side_light = vec4(side.toward, side.strength);
}
#else
out vec4 colour;

void main() {
    Chart chart = Chart(v_chart_place_growth.xy, v_chart_place_growth.z, v_chart_axes);
#ifdef ON_GROUND
    Pixel pixel = pixel_at(chart, position, mesh_normal);
#ifdef STANDING_RELIEF
    chart.place -= pixel.away * nearer_by_relief(chart, pixel);
#endif
#else
    Pixel pixel = Pixel(v_pixel.x, v_pixel.y, v_pixel.z, vec2(0.0));
#endif
    Detail detail = LEVEL == 2 ? plain_detail_at(chart, pixel, v_dustiness) : detail_at(chart, pixel, v_dustiness);

    vec3 up = v_up, slope = mesh_slope(up), map_colour = v_colour_land.rgb;
    SideLight side = SideLight(v_colour_land.a, v_side_light.xyz, v_side_light.w);
#if CLOSE == 0 || (LEVEL < 2 && !defined(NO_PACK))
    vec3 place = map_place(up, pixel.size_m);
    map_colour = planet_colour(place, position);
#if CLOSE == 0
    if (map_share > 0.0) slope = mix(slope, grid_slope(place, up), map_share);
    side = side_light_on(slope, up);
#endif
#endif

    vec3 albedo = toned(map_colour, detail.tone, detail.hue) * side_light(side, detail.slope);
    float sunlight = sunlight_on_ground(position, normalize(mesh_normal));
    Surface surface = Surface(position, ground_normal(position, slope, detail.slope, up), albedo, 0.0, 1.0, vec3(0.0));
    vec4 haze = clamp(v_haze, 0.0, 1.0); // at the planet's edge a pixel's middle may lie far outside its triangle
    Light light = Light(up, v_sun, v_sky_day.rgb, v_sky_day.a, haze, v_lamps);
    colour = vec4(light_surface(surface, sunlight, light), 1.0);
    if (cascades.objects.strength < 0.0) colour.rgb = vec3(sunlight);
#ifdef CONSTANT_COLOUR // what the benchmark takes off as the cost of the triangles
    colour = vec4(1.0);
#endif
}
#endif
