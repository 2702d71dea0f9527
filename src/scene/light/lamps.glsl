// The colony's lamps, as lights::NightLamps uploads them.

#include "scene/scene.glsl"

const int LAMP_MAX = 48;
const ivec2 LAMP_CELLS = ivec2(32, 16);
const float LAMP_CORE_M = 1.6;

struct Lamp {
    vec4 pos;   // w: reach in metres
    vec4 color; // w: power
};

layout(std140, binding = 1) uniform Lamps {
    vec4 count;
    Lamp list[LAMP_MAX];
    uvec4 cells[LAMP_CELLS.x * LAMP_CELLS.y / 2]; // for each cell of the screen 64 bits: the lamps that reach into it
} lamps;

vec3 lamp_light(vec3 position, vec3 normal) {
    if (lamps.count.x == 0.0) return vec3(0.0);
    vec4 clip = to_clip(position);
    ivec2 cell = clamp(ivec2((0.5 + 0.5 * clip.xy / clip.w) * vec2(LAMP_CELLS)), ivec2(0), LAMP_CELLS - 1);
    uvec4 two_cells = lamps.cells[(cell.y * LAMP_CELLS.x + cell.x) >> 1];
    uvec2 near = (cell.x & 1) == 0 ? two_cells.xy : two_cells.zw;

    vec3 sum = vec3(0.0);
    while (near != uvec2(0u)) {
        int i = near.x != 0u ? findLSB(near.x) : 32 + findLSB(near.y);
        near &= near - (near.x != 0u ? uvec2(1u, 0u) : uvec2(0u, 1u));
        vec4 place = lamps.list[i].pos, colour = lamps.list[i].color;
        vec3 way = place.xyz - position;
        float squared = dot(way, way), share = squared / (place.w * place.w);
        float window = max(1.0 - share, 0.0);
        // One lamp stands for all the floodlights of a building: it has no hot spot, and it reaches the walls below it.
        float falloff = LAMP_CORE_M * LAMP_CORE_M / (squared + 0.12 * place.w * place.w);
        float facing = max(0.35 + 0.65 * dot(normal, way) * inversesqrt(squared + 1e-4), 0.12);
        sum += colour.rgb * (colour.w * falloff * window * window * facing);
    }
    return sum / (1.0 + 0.35 * sum.g); // a crowded colony is not as bright as day
}
