// What a planet map pack adds to the colour of the ground: a sharper window around the camera, and from close by
// patches of fine relief.

#include "scene/noise.glsl"
#include "scene/scene.glsl"

layout(std140, binding = 4) uniform PackBlock {
    vec4 window;
    vec4 eye_cell;
    float window_weight, micro_weight, window_level, micro_level;
} pack;

layout(binding = 5) uniform sampler2D detail_window;
layout(binding = 6) uniform sampler2DArray micro_atlas;

// A cubic B-spline from four bilinear samples: enlarged, the texels show no grid.
vec3 window_enlarged(vec2 uv) {
    const float SIDE = 2048.0;
    vec2 texel = uv * SIDE - 0.5, t = fract(texel), s = 1.0 - t;
    vec2 before = s * s * s / 6.0, after = t * t * t / 6.0, low_weight = before + 2.0 / 3.0 - t * t * (1.0 - 0.5 * t);
    vec2 low = (floor(texel) + 0.5 - before / low_weight) / SIDE;
    vec2 high = (floor(texel) + 1.5 + after / (1.0 - low_weight)) / SIDE;
    vec3 north = mix(textureLod(detail_window, vec2(high.x, low.y), 0.0).rgb, textureLod(detail_window, low, 0.0).rgb, low_weight.x);
    vec3 south = mix(textureLod(detail_window, high, 0.0).rgb, textureLod(detail_window, vec2(low.x, high.y), 0.0).rgb, low_weight.x);
    return mix(south, north, low_weight.y);
}

// From -0.5 to 0.5. Longitude and latitude are counted from the eye's: in 32 bits they would move in steps of a metre.
float micro_relief(vec3 position, float level, float biome) {
    const float CELL_ROWS = 4169.0;
    float eye_ring = max(length(scene.eye.xz), 1.0);
    vec2 outward = scene.eye.xz / eye_ring;
    float out_m = dot(position.xz, outward), east_m = dot(position.xz, vec2(outward.y, -outward.x));
    float ring = length(vec2(eye_ring + out_m, east_m));
    float growth = (out_m * (2.0 * eye_ring + out_m) + east_m * east_m) / (ring + eye_ring);
    vec2 angles = atan(vec2(east_m, growth * scene.eye.y - position.y * eye_ring),
                       vec2(eye_ring + out_m, ring * eye_ring + (scene.eye.y + position.y) * scene.eye.y));

    vec2 cells = pack.eye_cell.zw + angles * (CELL_ROWS / PI), cell = pack.eye_cell.xy + floor(cells);
    float choice = floor(5.999 * hash1(vec3(mod(cell.x + 0.5, 2.0 * CELL_ROWS), cell.y, 7.0)));
    return textureLod(micro_atlas, vec3(1.0 - abs(2.0 * fract(cells) - 1.0), 6.0 * biome + choice), level).r - 0.5;
}

vec3 with_pack(vec3 colour, vec3 place, vec3 position) {
#ifdef NO_PACK
    return colour;
#endif
    if (pack.window_weight == 0.0) return colour;
    vec2 uv = vec2(fract(place.x - pack.window.x), place.y - pack.window.y) * pack.window.zw, edge = min(uv, 1.0 - uv);
    float level = place.z + pack.window_level, enlarged = 1.0 - smoothstep(-2.0, -1.0, level);
    vec4 sharp = textureLod(detail_window, uv, level);
    if (enlarged > 0.0) sharp.rgb = mix(sharp.rgb, window_enlarged(uv), enlarged);
    if (pack.micro_weight > 0.0)
        sharp.rgb *= 1.0 + 0.9 * pack.micro_weight * micro_relief(position, place.z + pack.micro_level, round(2.0 * sharp.a));
    return mix(colour, sharp.rgb, smoothstep(0.0, 0.1, min(edge.x, edge.y)) * pack.window_weight);
}
