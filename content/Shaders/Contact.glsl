// Darkens the floor where somebody stands, and hardly so in the sun, where his own shadow does that.
#include "Vertex.glsl"
#include "Light.glsl"
uniform vec4 _Color;
uniform float _Power, _InSun; // how much of it there is, and how much of that in the sun
BETWEEN vec2 place;
BETWEEN vec4 tint;

#ifdef VERTEX
void main() {
    vec3 world = WorldPosition(), foot = InWorld(vec4(0.0, 0.0, 0.0, 1.0));
    place = position.xz;
    tint = vec4(_Color.rgb, _Color.a * _Power * onFloor);
#ifdef SHADOWS
    float sun = 0.0;
    for (int i = 0; i < 4; i++) { // beyond his head, or he would shade himself
        vec3 way = ToSun * 2.4 + 0.3 * vec3(2 * (i & 1) - 1, 0, (i & 2) - 1);
        sun += 0.25 * InSun((WorldToShadow * vec4(foot + way, 1.0)).xyz * 0.5 + 0.5);
    }
    tint.a *= mix(1.0, _InSun, sun);
#endif
    ShowNearer(world, 0.02);
}
#else
void main() {
    pixel = vec4(tint.rgb, tint.a * (1.0 - smoothstep(0.25, 0.8, length(place))));
}
#endif
