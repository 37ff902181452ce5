// Takes away what stands before a body, so that whatever draws it next is seen. It leaves every fourth point, to tell
// that something is there.
#include "Vertex.glsl"
uniform vec4 _Color;

#ifdef VERTEX
void main() {
    Show(WorldPosition());
    gl_Position.z = gl_Position.w * 0.99999;
}
#else
void main() {
    ivec2 place = ivec2(gl_FragCoord.xy) & 1;
    if (_Color.a <= 0.0 || place.x + place.y == 2) discard;
    pixel = _Color;
}
#endif
