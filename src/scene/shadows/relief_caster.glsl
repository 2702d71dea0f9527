// Draws the ground into the shadow map.

#include "scene/shadows/cascades.glsl"

#ifdef VERTEX
layout(location = 0) in vec3 position;

void main() { gl_Position = cascades.MAP.from_world * vec4(position + cascades.cap_offset, 1.0); }
#else
void main() {}
#endif
