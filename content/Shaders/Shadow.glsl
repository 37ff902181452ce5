// Only depth, as the sun sees it.
#include "Vertex.glsl"
#ifdef VERTEX
void main() { Show(WorldPosition()); }
#else
void main() {}
#endif
