// One flat colour, for a material that draws only where something is hidden. Feet in the floor don't count.
#include "Vertex.glsl"
uniform vec4 _Color;

#ifdef VERTEX
void main() { ShowNearer(WorldPosition(), 0.7); }
#else
void main() { pixel = vec4(_Color.rgb, _Color.a * 0.55); }
#endif
