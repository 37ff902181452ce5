// Only depth, as the sun sees it.
//   PARTS   blocks, of which some have sunk
#include "Vertex.glsl"
#ifdef PARTS
uniform sampler2D _Blocks; // see Ground
#endif
#ifdef VERTEX
void main() {
    vec3 world = WorldPosition();
#ifdef PARTS
    world.y -= 8.0 * texelFetch(_Blocks, ivec2(traits.z * 255.0 + 0.5, 0), 0).r;
#endif
    Show(world);
}
#else
void main() {}
#endif
