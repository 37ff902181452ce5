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
vec3 ShadeOn(vec3 n, vec3 albedo) {
    vec3 shade = mix(ShadeFromBelow, ShadeFromAbove, n.y * 0.5 + 0.5) * mix(vec3(1.0), albedo, 0.22);
    return mix(shade, vec3(dot(shade, vec3(0.3, 0.59, 0.11))), 0.33); // strong blue means a team
}
vec3 SunOn(vec3 n) { return Sunlight * (0.88 + 0.14 * dot(n, ToSun)); }
float Facing(vec3 n) { return smoothstep(-0.02, 0.32, dot(n, ToSun)); }
vec3 Nook(float open) { return mix(vec3(0.52, 0.50, 0.72), vec3(1.0), open); }

#ifdef SHADOWS
BETWEEN vec3 inShadowMap;
#endif
#ifdef VERTEX
uniform mat4 WorldToShadow;
uniform float ShadowTexel;
void PassLight(vec3 world, vec3 n) {
    toSun = ToSun;
    sunlight = Sunlight;
    shadeFromAbove = ShadeFromAbove;
    shadeFromBelow = ShadeFromBelow;
    fogColor = FogColor.rgb;
#ifdef SHADOWS
    inShadowMap = (WorldToShadow * vec4(world + (n * 1.2 + ToSun * 0.8) * ShadowTexel, 1.0)).xyz * 0.5 + 0.5;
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
    albedo *= 1.0 + isVelvet * (1.5 * edge * edge - 0.25) + isMetal * mix(-0.1, 0.5 - 0.5 * height, sky);
    albedo *= mix(vec3(1.0), own, 0.4 * isMetal * (1.0 - sky));
    albedo = mix(albedo, vec3(1.0), polish * (0.55 * edge * edge * edge + 0.08 * sky));
    return polish * spot * mix(vec3(0.35), own, isMetal);
}
#elif defined(SHADOWS)
uniform highp sampler2DShadow ShadowMap;
// 1 in the sun. Shadows fade out towards the edge of the map.
// Along an edge one would see the steps of the map. So the points of each square of two by two look it up several points
// apart, and share what they find, which costs a fraction of more looks.
float Unshadowed() {
    const float Apart = 3.0;
    vec2 outwards = 2.0 * fract(0.5 * gl_FragCoord.xy) - 1.0; // from the middle of the square
    vec3 place = inShadowMap + (Apart - 1.0) * (outwards.x * dFdx(inShadowMap) + outwards.y * dFdy(inShadowMap));
    float own = textureLod(ShadowMap, vec3(place.xy, min(place.z, 0.9995)), 0.0);
    float row = own - outwards.x * dFdx(own), shared = row - outwards.y * dFdy(row);
    vec2 fromMiddle = abs(inShadowMap.xy - 0.5);
    float outside = clamp((max(fromMiddle.x, fromMiddle.y) - 0.475) * 40.0, 0.0, 1.0);
    return max(clamp(1.5 * mix(shared, own, 1.0 / Apart) - 0.25, 0.0, 1.0), outside);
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
