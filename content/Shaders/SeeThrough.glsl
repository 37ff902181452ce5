// Shows a body through what stands before it. A wall is taken away before the whole figure with its line, so that whatever
// draws the body next is seen; DEPTH then tells where its front is.
#include "Vertex.glsl"
uniform vec4 _Color;

#ifdef VERTEX
void main() {
#ifdef DEPTH
    Show(WorldPosition());
#else
    Show(WorldPosition() + 0.06 * WorldNormal());
    gl_Position.z = gl_Position.w * 0.99999;
#endif
}
#else
void main() {
    if (_Color.a <= 0.0) discard;
    pixel = vec4(0.0);
}
#endif
