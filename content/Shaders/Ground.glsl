// What a level is built of: darker at the foot of walls.
// Most pixels of a match are these, so all that can be is worked out for the vertex.
//   NOOKS   floors, with what is painted on them, dark at the foot of walls, and with tiles that have seams up close
//   GRAIN   in place of those seams, what says so by its gloss has the grain of sand, felt, boards or turf
//   SATIN   in place of seams, tiles are cushions, each with a soft band of light that moves with the eye
//   WATER   ground that moves, and through which one sees what it mirrors
//   MIRRORED  what stands above water, upside down below it
//   PARTS   blocks, which may sink to make way for the eye. Each vertex has its block's number in place of its team
#define WearsNoSkirt
#include "Vertex.glsl"
// What has sunk throws no shadow onto what it lay upon, such as the stone on the end of a wall, nor onto itself.
#define ThinLayer 0.4 * clamp(n.y, 0.0, 1.0)
#include "Light.glsl"
#include "Jewels.glsl"
#ifdef WATER
#include "Foam.glsl"
#endif
uniform vec4 _Color, _Paint_ST, Calm, ShadeOnSand;
uniform sampler2D _Paint; // of floors, with the tones of tiles or how open water is; of blocks, the lamplight; _ST leads there from x and z of the world
BETWEEN vec3 inShade, sunAdds;
BETWEEN vec2 inPaint;
BETWEEN float flatness, toSunSide; // for points, or what is round would have teeth where its shade begins
#if defined(NOOKS) && !defined(WATER)
#define PAINTED
const float BrightestPaint = 2.0;
#ifdef GRAIN
uniform sampler2D _Grain; // five metres of each
BETWEEN vec2 onGrain;
flat BETWEEN vec4 grain; // how much of each there is
#else
#define TILES
uniform vec4 _Relief; // 1 with tiles, 0 without; 1 if they stand on corners; half the width of seams, of a tile; depth
BETWEEN vec2 onTile; // in tiles
#ifdef SATIN
BETWEEN vec3 gleam; // how bright a level place is, and what is added where it leans to each side of a cushion
#else
flat BETWEEN vec2 relief; // the last two
#endif
#endif
#endif
#ifdef PARTS
uniform sampler2D _Blocks; // by how much of eight metres each has sunk, and with all of it, it is gone; how far below four metres it begins; and how high it leads, of as many
#ifndef NOOKS
#define STANDS
uniform vec4 FarCover;
BETWEEN float open;
#endif
#endif
#ifdef MIRRORED
BETWEEN float deep; // how far below the surface it seems to be
#endif

#ifdef VERTEX
#ifdef STANDS
float Farness(vec3 world, float from, float to) { return smoothstep(from, to, distance(world, Eye)); }
#endif
#ifndef WATER
uniform float PictureHeight;
// Paint fades into what it lies on before it is thinner than a point and a half, or it would twinkle, and then sinks into it.
// Its vertices have no alpha, but that colour as one number, and its width.
vec3 Paint(inout vec3 world, vec3 n) {
    vec3 toEye = Eye - world;
    float lens = length(vec3(WorldToClip[0].y, WorldToClip[1].y, WorldToClip[2].y));
    float facing = abs(dot(n, toEye));
    vec3 inwards = -0.1 * n;
#ifdef NOOKS
    if (n.y < 0.5) facing = min(facing, abs(toEye.y)); // sides of what is low hardly show
    inwards = vec3(0.0, -0.2, 0.0);
#endif
    float points = 0.5 * PictureHeight * lens * texturePlace.y * facing / dot(toEye, toEye);
    uint number = uint(texturePlace.x);
    vec3 below = vec3(number & 255u, number >> 8 & 255u, number >> 16) / 255.0, differs = color.rgb - below;
    bool isPaint = color.a == 0.0;
    world += isPaint && points < 1.0 && dot(differs, differs) > 1e-4 ? inwards : vec3(0.0); // not what is plain floor there
    float strength = smoothstep(1.0, 3.0, points);
#ifdef STANDS
    // Where enemies come into sight letters and patterns are a tone in what they lie on, or they would compete with heroes.
    strength *= 1.0 - min(3.0 * FarCover.a, 0.75) * Farness(world, 17.0, 32.0);
#endif
    return below + (isPaint ? strength : 1.0) * differs;
}
#else
#define Paint(world, n) color.rgb
#endif
// Heroes shall be the brightest there, of the strongest colours. What is pale is deeper than it was painted, and cooler: grey
// would make grass olive, and sand brown.
vec3 Quiet(vec3 albedo) {
    float tone = dot(albedo, vec3(0.3, 0.59, 0.11)), isPale = smoothstep(0.3, 0.8, tone);
#ifdef STANDS
    return mix(vec3(tone), albedo, 0.9) * mix(vec3(1.0), vec3(0.86, 0.85, 0.9), isPale);
#else
    return max(mix(vec3(tone), albedo, 1.12), vec3(0.0)) * mix(vec3(1.0), vec3(0.8, 0.82, 0.86), isPale);
#endif
}
void main() {
    vec3 world = WorldPosition(), n = WorldNormal();
#ifdef PARTS
    vec3 block = texelFetch(_Blocks, ivec2(traits.z * 255.0 + 0.5, 0), 0).rgb;
#endif
#ifndef WATER
    world = InWind(world, world.xz);
#endif
#ifdef MIRRORED
    world.y = 2.0 * WaterHeight - world.y; // lit as it stands there
    n.y = -n.y;
#endif
    // In patches of some metres, or large floors would be plain.
    float calm = Calm.a * (1.0 + 0.6 * Wave(vec2(0.127 * world.x + 0.318 * Wave(vec2(0.08 * world.z)).x)).x);
    vec3 own = Paint(world, n);
    vec3 albedo = mix(own * _Color.rgb, Calm.rgb, calm * (1.0 - traits.y));
    albedo = mix(Quiet(albedo), albedo, traits.y);
    flatness = smoothstep(0.5, 0.8, n.y);
#ifdef STANDS
    albedo = mix(albedo, FarCover.rgb, (1.0 - traits.y) * FarCover.a * Farness(world, 11.0, 24.0));
    float aboveFoot = world.y - 4.0 + 4.0 * block.g;
    albedo *= mix(0.82 + 0.22 * clamp(aboveFoot, 0.0, 1.0), 1.0, clamp(n.y, 0.0, 1.0));
    // What leads up is darker than level floors, most of all below its upper edge, but a low one not all over. The lip there is bright.
    // Warm ways that shine stay as they are, or they would be brown.
    float leads = 4.0 * block.b, isSlope = flatness * step(0.01, leads) * step(aboveFoot, leads + 0.01);
    albedo *= mix(vec3(1.0), vec3(0.9, 0.87, 0.94), isSlope * (1.0 - traits.y * Warmth(albedo)));
    albedo *= 1.0 - 0.8 * step(0.99, n.y) * clamp(8.0 * BelowWater(world), 0.0, 1.0); // pale treads would be seen through it
    vec2 before = world.xz + 0.4 * n.xz; // what lights a wall stands there
    vec3 lamplight = 255.0 / 128.0 * textureLod(_Paint, before * _Paint_ST.xy + _Paint_ST.zw, 0.0).rgb;
    albedo *= mix(lamplight, vec3(1.0), clamp(10.0 * traits.y - 9.0, 0.0, 1.0)); // lamps themselves are as they are
    open = mix(0.1 + 2.2 * min(aboveFoot, -BelowWater(world)), mix(1.0, 0.4 + 2.0 * (leads - aboveFoot) * max(1.2 / max(leads, 0.01), 1.0), isSlope * (1.0 - traits.y)), flatness);
#endif
    float fog = HazeAt(world);
    // A slope that leans away from the sun gets less of it, and shadows on it would be pale.
    float leans = flatness * clamp(ToSun.y - dot(n, ToSun), 0.0, 1.0);
    vec3 onFloor = mix(ShadeOn(n, albedo), ShadeOnSand.rgb, ShadeOnSand.a * flatness * Warmth(albedo));
    onFloor *= mix(vec3(1.0), vec3(0.94, 0.84, 1.12), flatness); // one sees at once from where the sun comes
    vec3 shade = mix(onFloor * (1.0 - 0.5 * leans), vec3(1.0), traits.y), sun = mix(SunOn(n), vec3(1.0), traits.y);
    vec3 added = FinishJewel(world, n, albedo);
#ifdef STANDS
    added *= traits.x < 0.8 ? 0.4 : 1.0; // figures as large as a hero stand there, and only jewels shine as he does
#endif
    inShade = mix(albedo * shade, FogColor.rgb, fog);
    sunAdds = (albedo * (sun - shade) + added) * (1.0 - fog);
    toSunSide = 3.0 * dot(n, ToSun) + 0.04;

    inPaint = world.xz * _Paint_ST.xy + _Paint_ST.zw;
    PassLight(world, n);
#ifdef PARTS
    world.y -= 8.0 * block.r; // still lit as it was
#endif
#ifdef MIRRORED
    inShade = (inShade + 0.7 * clamp(toSunSide, 0.0, 1.0) * sunAdds) * Nook(clamp(open, 0.0, 1.0)) * (1.0 + 0.6 * min(n.y, 0.0));
    deep = world.y - WaterHeight;
    world.y = WaterHeight - deep;
    ShowNearer(world, 0.04); // than the wall itself, which goes on below the surface
#else
    Show(world);
#endif
#ifdef PARTS
    if (block.r == 1.0) gl_Position = vec4(0.0, 0.0, 2.0, 1.0);
#endif
#ifdef PAINTED
    inShade *= BrightestPaint;
    sunAdds *= BrightestPaint;
#ifdef GRAIN
    onGrain = 0.2 * world.xz;
    grain = clamp(1.0 - 20.0 * abs(4.0 * traits.x - 1.0 - vec4(0.1, 0.2, 0.3, 0.4)), 0.0, 1.0);
#else
    vec2 turned = vec2(texturePlace.x + texturePlace.y, texturePlace.x - texturePlace.y);
    onTile = color.a > 0.0 ? _Relief.x * mix(texturePlace, turned, _Relief.y) : vec2(0.0);
#ifdef SATIN
    vec3 between = normalize(ToSun + normalize(Eye - world));
    gleam = vec3(3.0 * between.y - 2.2, 1.6 * vec2(between.x + between.z, between.x - between.z));
#else
    relief = _Relief.zw;
#endif
#endif
#endif
}
#else
#ifdef WATER
uniform float WaterHeight;
// Calm, so that it mirrors its banks: the more, the flatter one looks at it. Broad patches drift on it, and long ripples break
// what it mirrors. What stands in it is dark below the surface, with a line of foam around it. Rings run from there.
vec4 OnWater(vec3 shown, vec4 paint) {
    vec2 at = (inPaint - _Paint_ST.zw) / _Paint_ST.xy; // metres
    float stirred = StirredAt(at), crest = Crest(at, stirred);
    float away = 1.0 / gl_FragCoord.w, steep = clamp((Eye.y - WaterHeight) / away, 0.0, 1.0);
    vec2 bent = 0.127 * Wave(at.yx * vec2(0.207, 0.175) + Time * vec2(0.04, -0.032));
    vec2 slow = Wave(vec2(0.15, 0.11) * at + 2.0 * bent + Time * vec2(0.025, -0.015));
    float bank = 0.7 * paint.a - 0.14 + 0.5 * smoothstep(0.65, 0.95, paint.a); // 0 where water ends
    float foam = min(stirred, bank) + 0.01 * (slow.x + slow.y);
    float patches = smoothstep(-0.35, 0.35, slow.x + 0.6 * slow.y);
    shown *= 0.96 + 0.26 * patches;
    vec2 quick = Wave(vec2(0.61, 0.27) * at + 2.2 * bent.yx + 0.3 * slow + Time * vec2(0.04, 0.03));
    float own = mix(0.42, 0.96, steep) - 0.06 * patches;
    own = mix(own, 0.9, 0.4 * smoothstep(0.08, 0.42, quick.x * quick.y));
    vec3 glow = max(2.0 * paint.rgb - 1.0, 0.0);
    glow.g = max(glow.g, 0.47 * (glow.r - glow.b)); // golden, as red would be an enemy's mark
    // In its own colour, as added to the water's it would look like sand, and broken by ripples.
    vec2 ripple = Wave(vec2(0.37, 1.15) * at + 0.5 * quick + 2.0 * bent + Time * vec2(0.05, -0.11));
    float strongest = max(glow.r, glow.b), lamp = min(1.5 * strongest, 1.0);
    lamp *= 0.8 + 0.2 * smoothstep(-0.8, 0.8, ripple.y + 0.5 * ripple.x);
    shown = mix(shown, glow / max(strongest, 0.01), 0.6 * lamp);
    own = mix(own, 1.0, lamp);
    shown *= (0.7 + 0.3 * smoothstep(0.0, 0.13, foam)) * (1.0 - 0.3 * smoothstep(0.2, 0.35, foam) * smoothstep(0.75, 0.4, foam));
    // Pale at the bank, and softly less so away from it; how far that reaches swings in and out.
    float lip = 0.66 * smoothstep(0.0, 0.06, foam) * (1.0 - smoothstep(0.12, 0.42, foam));
    float wash = 0.4 * smoothstep(0.0, 0.1, foam) * (1.0 - smoothstep(0.42, 0.6, foam + 0.12 * quick.x + 0.08 * quick.y));
    float line = max(lip, wash);
    return vec4(WithCrest(mix(shown, vec3(0.72, 0.88, 0.94), line), crest), max(own, max(line, crest)));
}
#endif

#ifdef SATIN
// It never gets white, or pale heroes would be lost on it.
vec3 OnSatin(vec3 shown, float lit) {
    vec2 side = 2.0 * fract(onTile) - 1.0, across = side * side, lean = side * (1.0 - across.yx);
    vec2 pad = 1.0 - across * across; // seams are dark from both sides, or each would be a hard edge of light
    float shine = clamp(gleam.x + dot(lean, gleam.yz), 0.0, 1.0) * pad.x * pad.y;
    return shown + (0.4 + 0.5 * lit) * shine * shine * shown * (1.04 - shown);
}
#elif defined(TILES)
// Seams are sharp however close one stands, and the paler the thinner they are than a point.
float Tile(float tone) {
    vec2 point = fwidth(onTile), perPoint = 1.0 / max(point, 1e-4), beyond = abs(fract(onTile) - 0.5) + relief.x - 0.5;
    vec2 seam = clamp(beyond * perPoint + 0.5, 0.0, 1.0) * min(2.0 * relief.x * perPoint, 1.0);
    float isTile = clamp(1e4 * point.x - 1.0, 0.0, 1.0) * flatness;
    return 1.0 - isTile * (0.4 - 0.5 * tone + relief.y * max(seam.x, seam.y));
}
#endif

void main() {
#ifdef MIRRORED
    // The higher it stands the less is left of it.
    if (deep < 0.0) discard;
    pixel = vec4(inShade, 1.0 - smoothstep(0.5, 1.5, deep));
    return;
#endif
#ifdef WATER
    const float lit = 0.85; // shadows are hardly seen on what mirrors
#elif defined(STANDS)
    float lit = 1.0 - (1.0 - Unshadowed()) * (0.6 + 0.4 * clamp(flatness, 0.0, 1.0)); // walls get light from the floor
#else
    float lit = Unshadowed();
#endif
    vec3 shown = inShade + sunAdds * (clamp(toSunSide, 0.0, 1.0) * lit);
#ifdef PAINTED
    vec4 paint = textureLod(_Paint, inPaint, 0.0);
    shown *= mix(vec3(1.0 / BrightestPaint), paint.rgb, flatness);
#ifdef GRAIN
    float coarser = floor(0.12 / gl_FragCoord.w); // whole steps with the distance cost half as much as the driver's own
    vec4 here = mix(vec4(1.0, 0.0, 0.0, 0.0), grain, min(5.0 * paint.a, 1.0)); // sand may be painted on turf
    shown *= 1.0 + dot(textureLod(_Grain, onGrain, coarser) - 0.5, here);
#elif defined(SATIN)
    shown = OnSatin(shown, lit);
#else
    shown *= Tile(paint.a);
#endif
#elif defined(WATER)
    pixel = OnWater(shown, textureLod(_Paint, inPaint, 0.0));
    return;
#elif defined(STANDS)
    shown *= Nook(clamp(open, 0.0, 1.0));
#endif
    pixel = vec4(shown, solid);
}
#endif
