// Far enough from each other and from the red ground to be told apart by a dozen pixels.

const vec3 REGOLITH_COLOUR = vec3(0.52, 0.325, 0.145);
const vec3 ORE_COLOUR = vec3(0.040, 0.042, 0.052);
const vec3 ORE_VEIN_COLOUR = vec3(0.17, 0.21, 0.27);
const vec3 ICE_COLOUR = vec3(0.50, 0.57, 0.66);
const vec3 DEEP_ICE_COLOUR = vec3(0.13, 0.29, 0.46);
