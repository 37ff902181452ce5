// A clock around the y axis: _Color2 turns into _Color as _Offset goes from 0.8 to 0.
#include "Vertex.glsl"
uniform vec4 _Color, _Color2;
uniform float _Offset;
BETWEEN vec4 tint;
BETWEEN vec2 around;

#ifdef VERTEX
void main() {
    vec3 world = WorldPosition();
    tint = vec4(color.rgb, color.a * onFloor);
    around = position.xz;
    ShowNearer(world, 0.1);
}
#else
void main() {
    float turn = atan(-around.x, -around.y) / 6.2831853 + 0.5;
    pixel = tint * mix(_Color2, _Color, clamp(((1.0 - _Offset / 0.8) * 1.004 - turn) * 250.0, 0.0, 1.0));
}
#endif
