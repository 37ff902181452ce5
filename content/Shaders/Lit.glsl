// Heroes and props. Their gloss tells what they are made of: -1 feathers and fur, 0 cloth, 0.5 leather and skin, 1 vinyl,
// 2 polished metal, 3 glass. _TOON_ON is for heroes: sunlight has a sharper edge, and a light of their own takes them out
// of shade and draws their upper edges.
#include "Vertex.glsl"
#include "Light.glsl"
uniform vec4 _Color, _TeamColor, _FresnelColor, Calm;
uniform float _FresnelPower, _Calm, _Pale, Opacity, Foot;
BETWEEN vec3 world, worldNormal, albedo, fromEye;
BETWEEN vec2 finish;      // unlit, fog
flat BETWEEN vec4 made;   // how much of it is feathers, cloth, metal, glass; the rest is vinyl
flat BETWEEN vec4 glow;   // its own light at the edges; opacity
flat BETWEEN vec3 polish; // how bright its spot of light is, where that begins, and how sharp it is

#ifdef VERTEX
void main() {
    world = WorldPosition();
    worldNormal = WorldNormal();
    fromEye = world - Eye;
    glow = vec4(_FresnelColor.rgb * _FresnelPower, _Color.a * Opacity * Opacity);
    albedo = color.rgb * mix(vec3(1.0), _TeamColor.rgb, traits.z) * _Color.rgb;
    albedo = mix(albedo, Calm.rgb, Calm.a * _Calm);
    albedo = mix(albedo, vec3(0.15 + 0.85 * dot(albedo, vec3(0.3, 0.59, 0.11))), _Pale);
    albedo *= Nook(1.0 - 0.75 * _Calm * clamp(1.0 - 2.0 * (world.y - Foot), 0.0, 1.0) * clamp(1.0 - worldNormal.y, 0.0, 1.0));
    finish = vec2(traits.y, FogAt(world));
    float gloss = 4.0 * traits.x - 1.0;
    made = clamp(1.0 - abs(gloss - vec4(-1.0, 0.0, 2.0, 3.0)) * vec4(1.0, 2.0, 1.0, 1.0), 0.0, 1.0);
    float isHard = clamp(2.0 * gloss - 1.0, 0.0, 1.0);
    polish = vec3(0.34 * clamp(gloss, 0.0, 1.0) + 0.3 * clamp(gloss - 1.0, 0.0, 1.0), mix(0.8, 0.975, isHard), mix(7.0, 90.0, isHard));
    PassLight(world, worldNormal);
    Show(world);
}
#else
float Ramp(float share) { return clamp(share, 0.0, 1.0); }

void main() {
    vec3 n = normalize(worldNormal), toEye = -normalize(fromEye);
    float frontal = clamp(dot(n, toEye), 0.0, 1.0), mirrored = dot(n, normalize(ToSun + toEye)), edge = 1.0 - frontal;
    float unshadowed = Unshadowed();
    vec3 shade = ShadeOn(n, albedo) + vec3(0.20, 0.15, 0.05) * frontal * frontal;
#ifdef _TOON_ON
    float lit = Facing(n) * unshadowed;
    vec3 rim = vec3(0.38, 0.4, 0.42) * Ramp(4.0 * edge - 2.0) * Ramp(1.5 * n.y + 0.1);
    shade = mix(shade, vec3(1.1, 1.06, 1.0), 0.25);
#else
    float lit = smoothstep(-0.08, 0.45, dot(n, ToSun)) * unshadowed;
    vec3 rim = vec3(0.22, 0.27, 0.34) * Ramp(2.5 * edge - 1.1) * (n.y * 0.5 + 0.55) * (1.0 - 0.6 * lit);
#endif
#ifdef ROOM
    shade += LampOn(world, n);
    vec3 light = mix(shade, max(shade, SunOn(n)), lit) * Nook(OpenInRoom(world, n));
#else
    vec3 light = mix(shade, SunOn(n), lit);
#endif
    // Feathers let light through at their edges, and velvet glows there. Metal mirrors a bright sky above a dark horizon, with
    // a sharp line between; glass a window. In glass, light gathers where it leaves.
    float soft = mirrored * mirrored, height = 2.0 * frontal * n.y - toEye.y; // of what is mirrored
    float sky = Ramp(12.0 * height + 1.8);
    float sheen = 1.0 + dot(made, vec4(
        1.4 * edge * edge + 0.14 * soft - 0.12,
        1.3 * edge * edge + 0.24 * soft - 0.3,
        mix(-0.04 - 0.3 * Ramp(1.6 + 4.0 * height), 0.26 - 0.5 * height, sky) + 0.5 * Ramp(9.0 * height - 7.0),
        0.1 - 0.4 * dot(n, ToSun)));
    light *= sheen * mix(vec3(1.0), albedo, 0.5 * made.z * (1.0 - sky));
    float spot = polish.x * Ramp(polish.z * (mirrored - polish.y)) * (0.25 + 0.75 * unshadowed)
        + 0.3 * made.w * (Ramp(16.0 * height - 4.8) - Ramp(16.0 * height - 11.2));
    vec3 shown = mix(albedo * light + rim * (0.4 + polish.x), albedo, finish.x) + spot * max(1.0 - finish.x, made.w);
    shown += glow.rgb * (0.12 + edge * edge);
    pixel = vec4(mix(shown, FogColor.rgb, finish.y), glow.a);
}
#endif
