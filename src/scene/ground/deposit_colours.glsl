// Far enough from each other and from the red ground to be told apart by a dozen pixels.

const vec3 REGOLITH_COLOUR = vec3(0.60, 0.385, 0.195);
const vec3 ORE_COLOUR = vec3(0.028, 0.031, 0.042);
const vec3 ORE_VEIN_COLOUR = vec3(0.17, 0.21, 0.27);
const vec3 ICE_COLOUR = vec3(0.50, 0.57, 0.66);
const vec3 DEEP_ICE_COLOUR = vec3(0.13, 0.29, 0.46);
