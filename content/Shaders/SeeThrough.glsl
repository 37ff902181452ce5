// Shows a body through what stands before it. A wall is taken away before the whole figure with its line, so that whatever
// draws the body next is seen; DEPTH then tells where its front is. VEILED lays his colours over things that have outlines,
// which would show their backs.
#include "Vertex.glsl"
uniform vec4 _Color, _TeamColor;
BETWEEN vec3 tint;

#ifdef VERTEX
void main() {
    tint = color.rgb * mix(vec3(1.0), _TeamColor.rgb, traits.z) * _Color.rgb;
#ifdef VEILED
    ShowNearer(WorldPosition(), 0.7);
#elif defined(DEPTH)
    Show(WorldPosition());
#else
    Show(WorldPosition() + 0.06 * WorldNormal());
    gl_Position.z = gl_Position.w * 0.99999;
#endif
}
#else
void main() {
#ifndef VEILED
    if (_Color.a <= 0.0) discard;
#endif
    pixel = vec4(tint, 0.6);
}
#endif
