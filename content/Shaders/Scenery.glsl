// What lies beyond a level: lit for each vertex, and never in shadow. A tree that stands closer to the eye than the
// player's hero dissolves as a whole; islands hide nothing, and stay: they have no gloss.
// Beyond the arena, air takes a third of its strength, so that nobody drowns in it; but not of what is close.
//   WHOLE   of what hangs in the air so much is _Left. A piece of a garland stays if it is farther from the look at the
//           player's hero than it reaches, in decimetres, until _Left is -1
#define WearsNoSkirt
#include "Vertex.glsl"
#include "Light.glsl"
#include "Jewels.glsl"
uniform vec4 _Color, Calm;
uniform vec4 _Arena; // its least x and z, and its greatest
uniform float _Paler; // how much of all beyond it, at least, is air
uniform vec3 _Shaded; // how much of the usual light is on its shaded side
BETWEEN vec3 shown;
#ifdef WHOLE
uniform float _Left;
flat BETWEEN float left; // one for a whole solid: worked out between vertices, all of it is a little less here and there, and edges get teeth
// How far something is from a look on the ground.
float Aside(vec2 way, vec2 look) {
    return distance(way, look * clamp(dot(way, look) / max(dot(look, look), 0.01), 0.0, 1.0));
}
#else
BETWEEN float beforeFoot; // how much deeper in the picture this point is than its tree's foot is away
#endif

#ifdef VERTEX
void main() {
    vec3 world = WorldPosition(), n = WorldNormal(), foot = InWorld(vec4(texturePlace.x, 0.0, texturePlace.y, 1.0));
#ifdef WHOLE
    world = InWind(world, world.xz); // flags on a line each for itself
#else
    world = InWind(world, foot.xz);
#endif
    float lamp = smoothstep(0.8, 0.95, traits.y);
    vec3 albedo = color.rgb * mix(_Color.rgb, vec3(1.0), lamp); // lamps and lit windows keep their colour
#ifdef WHOLE
    albedo = mix(albedo, Calm.rgb, Calm.a * (1.0 - traits.y)); // they hang between the camera and the fight
#endif
    vec3 added = FinishJewel(world, n, albedo);
#ifdef WHOLE
    float heart = max(dot(n, normalize(Eye - world)), 0.0); // a lantern's light is behind its paper
    vec3 paper = albedo * (0.62 + 0.38 * albedo) * (0.75 + 0.35 * heart);
    albedo = mix(albedo, mix(paper, vec3(1.0, 0.97, 0.82), 0.95 * heart * heart * heart * smoothstep(0.5, 1.0, max(albedo.r, albedo.g))), traits.y);
#endif
    float far = clamp(0.04 * (distance(world, Eye) - FogRange.x) + 0.14, 0.0, 1.0);
    vec3 shade = mix(ShadeOn(n, albedo), FogColor.rgb, 0.15 + 0.2 * far); // air between brightens shade most
    shade *= _Shaded;
    vec3 light = mix(shade, SunOn(n), smoothstep(-0.25, 0.5, dot(n, ToSun)));
    vec2 beyond = max(_Arena.xy - world.xz, world.xz - _Arena.zw);
    float air = mix(0.36 * far, 1.0, _Paler) * clamp(0.3 * max(beyond.x, beyond.y), 0.0, 1.0);
    float through = 1.0 - 0.7 * lamp * clamp(2.0 - 0.02 * distance(world, Eye), 0.0, 1.0); // and shine through air, but clouds and hills don't
    shown = mix(albedo * mix(light, vec3(1.0), traits.y) + added, FogColor.rgb, 1.0 - (1.0 - HazeAt(world) * through) * (1.0 - air * through));
    Show(world);
#ifdef WHOLE
    vec2 toHero = LocalCharacterPos.xz - Eye.xz, way = foot.xz - Eye.xz;
    float aside = min(Aside(way, toHero), Aside(way, toHero + ToCloseEnemy.xz));
    float reach = 25.5 * traits.z;
    left = clamp(reach > 0.0 ? max(_Left, smoothstep(reach, reach + 0.2, aside)) + min(_Left, 0.0) : _Left, 0.0, 1.0);
    if (left == 0.0) gl_Position = vec4(0.0, 0.0, 2.0, 1.0);
#else
    beforeFoot = traits.x > 0.26 ? gl_Position.w - distance(foot.xz, Eye.xz) : -1e3;
#endif
}
#else
void main() {
#if defined(WHOLE) && defined(CLOSE)
    Thin(left);
#elif !defined(WHOLE)
    Dissolve(0.92, beforeFoot);
#endif
    pixel = vec4(shown, solid);
}
#endif
