// Shows a body through what stands before it. A wall is taken away, so that whatever draws the body next is seen. VEILED
// lays his colours over things that have outlines, which would show their backs. Feet in the floor don't count, and legs
// that a low wall covers stay covered, or they would seem to stand on it: what hides more of him makes way itself.
#include "Vertex.glsl"
uniform vec4 _Color, _TeamColor;
BETWEEN vec3 tint;
BETWEEN float aboveKnees;

#ifdef VERTEX
void main() {
    aboveKnees = WorldPosition().y - LocalCharacterPos.y + 0.35;
    tint = color.rgb * mix(vec3(1.0), _TeamColor.rgb, traits.z) * _Color.rgb;
#ifdef VEILED
    ShowNearer(WorldPosition(), 0.7);
#else
    Show(WorldPosition());
    gl_Position.z = gl_Position.w * 0.99999;
#endif
}
#else
void main() {
#ifndef VEILED
    if (_Color.a <= 0.0 || aboveKnees < 0.0) discard;
#endif
    pixel = vec4(tint, 0.6);
}
#endif
