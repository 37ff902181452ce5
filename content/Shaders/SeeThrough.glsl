// Takes walls away before a whole figure with its line, so that whatever draws the body next is seen.
#include "Vertex.glsl"
uniform vec4 _Color;

#ifdef VERTEX
void main() {
    Show(WorldPosition() + 0.06 * WorldNormal());
    gl_Position.z = gl_Position.w * 0.99999;
}
#else
void main() {
    if (_Color.a <= 0.0) discard;
    pixel = vec4(0.0);
}
#endif
