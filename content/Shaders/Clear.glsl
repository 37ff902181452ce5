// What one sees through: a plain solid of glass, brightest at its foot. It is first drawn for its depth alone, so that
// nothing within it shows.
//   PARTS   blocks, each as clear as _Ways say; without it all has one _Left
#include "Vertex.glsl"
uniform vec4 _Color;
BETWEEN float strength;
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
    // Where one can't walk is what counts. Higher up it would lie over the fight.
    float aboveFeet = clamp((world.y - LocalCharacterPos.y + 0.9) / 1.8, 0.0, 1.0);
    strength = clear * mix(0.6, 1.0, clamp(WorldNormal().y, 0.0, 1.0)) * mix(1.0, 0.15, aboveFeet);
    Show(world);
    if (clear == 0.0) gl_Position = vec4(0.0, 0.0, 2.0, 1.0);
}
#else
void main() { pixel = vec4(_Color.rgb, _Color.a * strength); }
#endif
