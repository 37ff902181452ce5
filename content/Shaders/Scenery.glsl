// What lies beyond a level: lit for each vertex, and never in shadow. What is close to the eye dissolves, but for the
// islands, which hide nothing: they have no gloss.
#include "Vertex.glsl"
#include "Light.glsl"
uniform vec4 _Color;
BETWEEN vec3 shown;
BETWEEN float beforeEdge; // metres that a crown reaches before this point, if it is one

#ifdef VERTEX
void main() {
    vec3 world = WorldPosition(), n = WorldNormal(), albedo = color.rgb * _Color.rgb;
    vec3 light = mix(ShadeOn(n, albedo), SunOn(n), smoothstep(-0.25, 0.5, dot(n, ToSun)));
    shown = mix(albedo * mix(light, vec3(1.0), traits.y), FogColor.rgb, FogAt(world));
    beforeEdge = traits.x > 0.0 ? 1.5 * (1.0 - max(dot(n, normalize(Eye - world)), 0.0)) : -1e3;
    Show(world);
}
#else
void main() {
    Dissolve(0.92, beforeEdge);
    pixel = vec4(shown, 1.0);
}
#endif
