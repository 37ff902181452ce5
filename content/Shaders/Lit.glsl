// Heroes and props: cloth, vinyl or metal, by their gloss. _TOON_ON makes the edge of the sunlight sharper.
#include "Vertex.glsl"
#include "Light.glsl"
uniform vec4 _Color, _TeamColor, _FresnelColor;
uniform float _FresnelPower, Opacity;
BETWEEN vec3 world, worldNormal, albedo;
BETWEEN vec3 finish; // gloss, unlit, fog

#ifdef VERTEX
void main() {
    world = WorldPosition();
    worldNormal = WorldNormal();
    albedo = color.rgb * mix(vec3(1.0), _TeamColor.rgb, traits.z) * _Color.rgb;
    finish = vec3(2.0 * traits.x, traits.y, FogAt(world));
    PassShadowPlace(world, worldNormal);
    Show(world);
}
#else
void main() {
    vec3 n = normalize(worldNormal), toEye = normalize(Eye - world);
    float frontal = clamp(dot(n, toEye), 0.0, 1.0), mirrored = dot(n, normalize(ToSun + toEye));
    float unshadowed = Unshadowed();
#ifdef _TOON_ON
    float lit = Facing(n) * unshadowed;
#else
    float lit = smoothstep(-0.08, 0.45, dot(n, ToSun)) * unshadowed;
#endif
    vec3 shade = ShadeOn(n, albedo) + vec3(0.20, 0.15, 0.05) * frontal * frontal;
#ifdef ROOM
    shade += LampOn(world, n);
    vec3 light = mix(shade, max(shade, SunOn(n)), lit) * Nook(OpenInRoom(world, n));
#else
    vec3 light = mix(shade, SunOn(n), lit);
#endif
    float gloss = (0.34 * smoothstep(0.972, 0.988, mirrored) + 0.08 * smoothstep(0.75, 1.0, mirrored)) * (0.25 + 0.75 * unshadowed);
    vec3 rim = vec3(0.22, 0.27, 0.34) * smoothstep(0.45, 0.85, 1.0 - frontal) * (n.y * 0.5 + 0.55) * (1.0 - 0.6 * lit);
    float fluff = max(1.0 - 2.0 * finish.x, 0.0), metal = max(finish.x - 1.0, 0.0);
    // Cloth has a soft light and bright edges instead of a spot; metal mirrors a bright sky, and below it dark ground.
    float mirroredHeight = 2.0 * frontal * n.y - toEye.y;
    float sheen = 1.0 + fluff * (0.4 * (1.0 - frontal) + 0.2 * smoothstep(0.3, 1.0, mirrored) - 0.2)
        + metal * (0.6 * smoothstep(-0.08, 0.1, mirroredHeight) - 0.25);
    vec3 shown = mix(albedo * light * sheen + (gloss + rim) * min(finish.x, 1.0), albedo, finish.y);
    shown += _FresnelColor.rgb * _FresnelPower * (0.12 + (1.0 - frontal) * (1.0 - frontal));
    pixel = vec4(mix(shown, FogColor.rgb, finish.z), _Color.a * Opacity * Opacity);
}
#endif
