// The colony's lamps, as lights::NightLamps uploads them.

const int LAMP_MAX = 48;
const float LAMP_CORE_M = 1.6;

struct Lamp {
    vec4 pos;   // w: reach in metres
    vec4 color; // w: power
};

layout(std140, binding = 1) uniform Lamps {
    vec4 count;
    Lamp list[LAMP_MAX];
} lamps;

vec3 lamp_light(vec3 position, vec3 normal) {
    vec3 sum = vec3(0.0);
    for (int i = 0; i < int(lamps.count.x); ++i) {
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
