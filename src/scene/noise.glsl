// Chance that is the same on every graphics card. Only the whole parts of a cell's coordinates count.

uvec3 scramble(vec3 cell) {
    uvec3 v = uvec3(ivec3(floor(cell))) * 1664525u + 1013904223u;
    v += v.yzx * v.zxy;
    v ^= v >> 16u;
    return v + v.yzx * v.zxy;
}

// From 0 to 1.
vec3 hash3(vec3 cell) { return vec3(ivec3(scramble(cell) >> 8u)) / 16777216.0; }
float hash1(vec3 cell) { return hash3(cell).x; }

vec4 corner_hashes(vec3 cell) {
    return vec4(hash1(cell), hash1(cell + vec3(1, 0, 0)), hash1(cell + vec3(0, 1, 0)), hash1(cell + vec3(1, 1, 0)));
}

// From 0 to 1, with one hill or dip per unit.
float value_noise(vec3 point) {
    vec3 cell = floor(point), t = smoothstep(0.0, 1.0, point - cell);
    vec4 face = mix(corner_hashes(cell), corner_hashes(cell + vec3(0, 0, 1)), t.z);
    vec2 edge = mix(face.xy, face.zw, t.y);
    return mix(edge.x, edge.y, t.x);
}

layout(binding = 7) uniform sampler3D noise_table;

// The same from a table that repeats after 32 units: much cheaper, for what covers many pixels or many layers of them.
float table_noise(vec3 point) {
    vec3 cell = floor(point), t = point - cell;
    return textureLod(noise_table, (cell + t * t * (3.0 - 2.0 * t) + 0.5) / 32.0, 0.0).r;
}

// Three chances for a cell, from the same table.
vec3 table_chances(vec3 cell) {
    return fract(textureLod(noise_table, (floor(cell) + 0.5) / 32.0, 0.0).r * vec3(0.99, 17.3, 61.7));
}
