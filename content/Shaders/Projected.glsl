// The slide of a projector, on what it falls on.
#include "Vertex.glsl"
uniform mat4 WorldToSlide;
uniform sampler2D _ShadowTex;
uniform vec4 _Color, _ShadowTex_ST;
BETWEEN vec3 onSlide;

#ifdef VERTEX
void main() {
    vec3 world = WorldPosition();
    onSlide = (WorldToSlide * vec4(world, 1.0)).xyz * 0.5 + 0.5;
    Show(world);
}
#else
void main() {
    vec3 place = vec3(onSlide.xy * _ShadowTex_ST.xy + _ShadowTex_ST.zw, onSlide.z);
    pixel = texture(_ShadowTex, place.xy) * _Color;
    if (place != clamp(place, 0.0, 1.0)) pixel.a = 0.0;
}
#endif
