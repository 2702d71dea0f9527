// Far enough from each other and from the red ground to be told apart by a dozen pixels.

const vec3 REGOLITH_COLOUR = vec3(0.50, 0.33, 0.115);
const vec3 ORE_COLOUR = vec3(0.034, 0.042, 0.060);
const vec3 ORE_VEIN_COLOUR = vec3(0.20, 0.25, 0.31);
const vec3 ICE_COLOUR = vec3(0.52, 0.63, 0.74);
const vec3 DEEP_ICE_COLOUR = vec3(0.13, 0.33, 0.54);
