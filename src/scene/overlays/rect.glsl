flat VARYING vec4 v_colour;

#ifdef VERTEX
layout(location = 0) in vec4 corners;
layout(location = 1) in vec4 colour;

void main() {
    const vec2 HIGH[6] = {{0, 0}, {1, 0}, {0, 1}, {0, 1}, {1, 0}, {1, 1}}; // old drivers fail on a table of booleans
    v_colour = colour;
    gl_Position = vec4(mix(corners.xy, corners.zw, HIGH[gl_VertexID]), 0.0, 1.0);
}

#else
out vec4 pixel;

void main() { pixel = v_colour; }
#endif
