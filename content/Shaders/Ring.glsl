// A clock around the y axis: _Color2 turns into _Color as _Offset goes from 0.8 to 0.
// What has turned is soft at both ends, which meet and close as it comes around.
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
const float Soft = 0.05; // of a turn
void main() {
    float turn = atan(-around.x, -around.y) / 6.2831853 + 0.5;
    float reach = (1.0 - _Offset / 0.8) * (1.0 + 2.0 * Soft);
    float turned = smoothstep(0.0, Soft, reach - turn) * smoothstep(0.0, Soft, turn + max(reach - 1.0, 0.0));
    pixel = tint * mix(_Color2, _Color, turned);
}
#endif
