// What one sees through: a plain solid of glass, to be seen at its foot, where one can't walk. It is first drawn for its
// depth alone, so that nothing within it shows.
//   PARTS   blocks, each as clear as _Ways say; without it all has one _Left
#include "Vertex.glsl"
uniform vec4 _Color;
BETWEEN float strength, aboveFeet;
#ifdef PARTS
uniform sampler2D _Ways;
#else
uniform float _Left;
#endif

#ifdef VERTEX
void main() {
#ifdef PARTS
    float clear = texelFetch(_Ways, ivec2(traits.z * 255.0 + 0.5, 1), 0).r * step(0.01, color.a); // but nothing painted on it
#else
    float clear = 1.0 - _Left;
#endif
    vec3 world = WorldPosition();
    strength = clear * mix(0.6, 1.0, clamp(WorldNormal().y, 0.0, 1.0));
    aboveFeet = world.y - LocalCharacterPos.y + 0.9;
    Show(world);
    if (clear == 0.0) gl_Position = vec4(0.0, 0.0, 2.0, 1.0);
}
#else
void main() {
    float foot = 1.0 - clamp(aboveFeet / 0.5, 0.0, 1.0);
    pixel = vec4(_Color.rgb, _Color.a * strength * foot);
}
#endif
