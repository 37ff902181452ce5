// Sun, shade, shadow and fog, as all lit shaders have them. Colours are used as they are written.
// A software driver looks a uniform up anew for each point, and takes what comes flat from a vertex as it is.
flat BETWEEN vec3 toSun, sunlight, shadeFromAbove, shadeFromBelow, fogColor;
#ifdef VERTEX
uniform vec3 ToSun, Sunlight, ShadeFromAbove, ShadeFromBelow;
uniform vec4 FogColor;
uniform vec2 FogRange;
uniform float Haze;

float FogAt(vec3 world) {
    return FogColor.a * clamp((distance(world, Eye) - FogRange.x) / (FogRange.y - FogRange.x), 0.0, 1.0);
}
// For what heroes and loose things shall stand out from.
float HazeAt(vec3 world) { return max(FogAt(world), Haze * clamp(distance(world, Eye) / 40.0 - 0.4, 0.0, 1.0)); }
#else
#define ToSun toSun
#define Sunlight sunlight
#define ShadeFromAbove shadeFromAbove
#define ShadeFromBelow shadeFromBelow
#define FogColor fogColor
#endif
// Cream and other light, warm colours would look dirty in violet, so they stay warm in the shade.
float Warmth(vec3 albedo) { return clamp(8.0 * (albedo.r - albedo.b), 0.0, 1.0) * clamp(4.0 * albedo.g - 2.4, 0.0, 1.0); }
// Strong blue means a team: on floors, shadows keep nearly the hue that they have in the sun.
vec3 ShadeOn(vec3 n, vec3 albedo) {
    vec3 shade = mix(ShadeFromBelow, ShadeFromAbove, n.y * 0.5 + 0.5), likeSun = Sunlight * dot(shade, vec3(0.3, 0.59, 0.11));
    vec3 cool = mix(shade, likeSun, 0.33 + 0.37 * clamp(n.y, 0.0, 1.0)) * mix(vec3(1.0), albedo, 0.25);
    float isBlue = clamp(4.0 * (albedo.b - albedo.r) - 0.6, 0.0, 1.0) * clamp(n.y, 0.0, 1.0);
    cool *= mix(vec3(1.0), vec3(1.25, 1.0, 0.84), isBlue); // or it would be stronger than the floor's own blue
    return mix(cool, likeSun * vec3(1.2, 1.12, 1.12), Warmth(albedo));
}
vec3 SunOn(vec3 n) { return Sunlight * (0.88 + 0.14 * dot(n, ToSun)); }
vec3 Nook(float open) { return mix(vec3(0.66, 0.57, 0.72), vec3(1.0), open); }

#ifdef SHADOWS
uniform highp sampler2DShadow ShadowMap;
float InSun(vec3 inMap) { return textureLod(ShadowMap, vec3(inMap.xy, min(inMap.z, 1.0)), 0.0); }
BETWEEN vec3 inShadowMap; // x and y in texels, which have their middles at whole numbers
flat BETWEEN float shadowStep; // from one of its texels to the next
#endif
#ifdef VERTEX
uniform mat4 WorldToShadow;
uniform float ShadowTexel;
#ifndef ThinLayer
#define ThinLayer 0.06
#endif
void PassLight(vec3 world, vec3 n) {
    toSun = ToSun;
    sunlight = Sunlight;
    shadeFromAbove = ShadeFromAbove;
    shadeFromBelow = ShadeFromBelow;
    fogColor = FogColor.rgb;
#ifdef SHADOWS
    // Things that lie in thin layers throw no shadows onto each other, or the map's steps would be seen in them.
    vec3 nearer = world + 1.8 * ShadowTexel * n + max(1.8 * ShadowTexel, ThinLayer) * ToSun;
    inShadowMap = (WorldToShadow * vec4(nearer, 1.0)).xyz * 0.5 + 0.5;
    float texels = float(textureSize(ShadowMap, 0).x);
    inShadowMap.xy = inShadowMap.xy * texels + 0.5;
    shadowStep = 1.0 / texels;
#endif
}

// What a level is made of, by its gloss: -1 velvet, 0 to 0.5 matt, 1 lacquer, 2 metal. Changes its colour to what it
// mirrors, and tells what the sun adds. For each vertex that costs next to nothing.
vec3 Finish(vec3 world, vec3 n, inout vec3 albedo) {
    float gloss = 4.0 * traits.x - 1.0, isVelvet = clamp(-gloss, 0.0, 1.0), isMetal = clamp(gloss - 1.0, 0.0, 1.0);
    float polish = clamp(2.5 * gloss - 1.5, 0.0, 1.0);
    vec3 toEye = normalize(Eye - world), own = albedo;
    float frontal = clamp(dot(n, toEye), 0.0, 1.0), edge = 1.0 - frontal, height = 2.0 * frontal * n.y - toEye.y;
    float sky = clamp(5.0 * height + 0.8, 0.0, 1.0), spot = clamp(7.0 * dot(n, normalize(ToSun + toEye)) - 6.0, 0.0, 1.0);
    albedo *= 1.0 + isVelvet * (1.5 * edge * edge - 0.25);
    // Metal is dark and deep where it mirrors the ground, brightest just above the horizon, and itself below the sky.
    vec3 ground = own * mix(0.3 + 0.3 * own, vec3(0.8), clamp(-height, 0.0, 1.0));
    vec3 above = 0.92 * own + (0.07 + 0.29 * own) * clamp(1.0 - 2.2 * abs(height - 0.2), 0.0, 1.0);
    albedo = mix(albedo, mix(ground, above, sky), isMetal);
    albedo = mix(albedo, vec3(1.0), polish * (1.0 - 0.6 * isMetal) * (0.55 * edge * edge * edge + 0.08 * sky));
    return polish * spot * mix(vec3(0.35), vec3(0.8, 0.72, 0.5) * spot * spot, isMetal);
}
#elif defined(SHADOWS)
// A smooth edge takes the weighted mean of four by four texels, which are four looks between texels: one to each side.
// Tells what share of that is in the sun, and its weight.
vec2 Look(vec2 place, vec2 side) {
    vec2 nearest = floor(place), share = 0.5 + side * (place - nearest - 0.5), weight = 0.25 + 0.5 * share;
    return vec2(InSun(vec3(shadowStep * (nearest + side * (0.5 + 0.25 * share / weight)), inShadowMap.z)), weight.x * weight.y);
}
// 1 in the sun, and beyond the map.
float Unshadowed() {
    vec2 place = inShadowMap.xy;
#if defined(SHARED) && !defined(_TOON_ON) // whose points would be seen on heroes
    // The points of each square of two by two take one look each, to one side of its middle, and share what they find.
    vec2 side = 4.0 * fract(0.5 * gl_FragCoord.xy) - 2.0, fromMiddle = 0.5 * (side.x * dFdx(place) + side.y * dFdy(place));
    float look = InSun(vec3(shadowStep * (place - fromMiddle + 0.6 * side), inShadowMap.z));
    float lit = look - 0.5 * side.x * dFdx(look);
    lit -= 0.5 * side.y * dFdy(lit);
    // The looks also tell to which side it becomes brighter, and so how bright it is at each of the points.
    vec2 brighter = 0.5 * vec2(dFdx(look), dFdy(look));
    return clamp(lit + dot(brighter, clamp(fromMiddle, -1.0, 1.0)), 0.0, 1.0);
#else
    float lit = 0.0;
    for (int i = 0; i < 4; i++) {
        vec2 look = Look(place, vec2(2 * (i & 1) - 1, (i & 2) - 1));
        lit += look.x * look.y;
    }
    return lit;
#endif
}
#else
float Unshadowed() { return 1.0; }
#endif

#ifdef ROOM
uniform vec3 RoomMin, RoomMax, Lamp, LampColor;
vec3 LampOn(vec3 world, vec3 n) {
    vec3 way = Lamp - world;
    return LampColor * (0.6 * max(dot(n, normalize(way)), 0.0) + 0.4) / (1.0 + 0.13 * dot(way, way));
}
// A room is open towards -z. A surface doesn't darken itself.
float OpenInRoom(vec3 world, vec3 n) {
    vec3 gap = vec3(min(world.xy - RoomMin.xy, RoomMax.xy - world.xy), RoomMax.z - world.z);
    vec3 near = (1.0 - clamp(gap / 0.9, 0.0, 1.0)) * (1.0 - abs(n));
    return 1.0 - 0.5 * min(dot(near, near), 1.0);
}
#endif
