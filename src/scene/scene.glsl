// What every shader of the scene is given. Positions are metres from the eye, on the planet's axes.
// Uniform blocks 0 to 2 and the textures 0 and 7 are shared by all; the others are a renderer's own.

layout(std140, binding = 0) uniform SceneBlock {
    mat4 view_proj;
    vec3 sun_dir;      // toward the sun
    float time_s;      // for animations
    vec3 vertical;     // up, at the camera's focus
    float altitude_m;  // of the camera
    vec3 view_right;
    float tan_half_x;
    vec3 view_up;
    float tan_half_y;
    vec3 view_forward;
    float atmosphere;  // 1 up to 20 km, 0 from 80 km
    vec3 eye;          // from the planet's centre; too coarse for anything but directions
    float own_side;    // the player's
    vec2 viewport;     // pixels of the window
    float coarseness;  // how many of those one pixel of the world's picture is wide
} scene;

const float PI = 3.14159265;
const float TAU = 6.28318531;

// From 1 down to 0. GLSL leaves a smoothstep with its edges the other way round undefined.
float fade(float from, float to, float value) { return 1.0 - smoothstep(from, to, value); }

vec4 to_clip(vec3 position) { return scene.view_proj * vec4(position, 1.0); }

// The same place in the picture, but nearer: keeps what lies flat on the ground from sinking into its bumps.
vec4 decal_clip(vec3 position, float nearer_m) {
    return to_clip(position * max(1.0 - nearer_m / length(position), 0.7));
}

float metres_per_pixel(vec3 position) {
    return 2.0 * scene.tan_half_y * abs(dot(position, scene.view_forward)) / scene.viewport.y;
}

// Below full render scale a pattern must give way sooner than the window's pixels say, or it shimmers.
float metres_per_sample(vec3 position) { return metres_per_pixel(position) * scene.coarseness; }

// 0 by day, 1 at night, for a place whose up is given.
float night_at(vec3 up) { return 1.0 - smoothstep(-0.05, 0.15, dot(scene.sun_dir, up)); }

#ifdef VERTEX
// For gpu::draw_quads: both coordinates are -1 or 1.
vec2 quad_corner() {
    const vec2 CORNERS[6] = {{-1, -1}, {1, -1}, {-1, 1}, {-1, 1}, {1, -1}, {1, 1}};
    return CORNERS[gl_VertexID % 6];
}
#endif
