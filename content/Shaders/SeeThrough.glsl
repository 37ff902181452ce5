// Where something is before the player's hero: a line around him, so that nothing ever cuts him.
// AWAY takes away what is there, as far as it lets itself be seen through.
#include "Vertex.glsl"
uniform vec4 _Line;
uniform float _Width; // metres by which the line is larger than he is
uniform float Foot;
BETWEEN float inWater;

#ifdef VERTEX
void main() {
    vec3 world = WorldPosition() + _Width * WorldNormal();
    inWater = BelowWater(world);
    ShowNearer(world, 0.4 * clamp(1.5 - 3.0 * (world.y - Foot), 0.0, 1.0)); // his soles sink into the floor
}
#else
void main() {
    if (inWater > 0.0) discard;
    pixel = vec4(_Line.rgb, 1.0);
#ifdef AWAY
    gl_FragDepth = 1.0;
#endif
}
#endif
