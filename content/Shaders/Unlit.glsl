// The colours of the vertices times _Color, as opaque as _Power says.
// TEXTURED shows _MainTex. RIBBON makes a band a beam: a white core in a glow. GHOST is dense only at the rim.
// STREAKS make a band three pointed ones, with a dark rim; the middle one lags behind.
// TORN makes it the wake of who flies by, which waves, and breaks up into a point.
// SWEPT is what a blade cuts through: white-hot along its outer end, and in its team's colour where it thins out.
// PULSES run along its core, with two strands wound around that, in a glow that ends in its team's colour.
// ARC fades towards the ends of one that lies around +z.
// CUT_OUT leaves only what is dense. SOFT is light, which has no rim. RIPPLED is a light in a canal, or AT_SEA,
// which is a long stroke there. WAVES move what a texture shows of the sea. FLAME sways, as flames do.
// STIRRED is a piece of a painting that hangs before the rest and moves like cloth, but for its upper end and its sides.
// PAPER is a lantern with its halo, which is what one sees through.
#define HalfPlate 0.8 // the rings of heroes, which look much the same everywhere
#define Leaning 0.35
#include "Vertex.glsl"
uniform vec4 _Color, _TeamColor, _MainTex_ST;
uniform float _Power, _Core, _IsPremultiplied;
uniform float _Beyond; // how much is left of a mark beyond the edge of its floor, where it goes on level
uniform float _Length; // of a beam, in metres
uniform float _Whole; // how much is left of one that ends
uniform float _EndsSoftly; // 1 for light that is so large that one would see where it ends
uniform sampler2D _MainTex;
const float SeaHeight = -6.0;
#ifdef WAVES
uniform vec3 ToSun;
#endif
#ifdef STIRRED
uniform float _Stir; // how far it moves, as a share of the painting
BETWEEN vec2 within;
#endif
BETWEEN vec4 tint;
BETWEEN vec2 uv;
#ifdef RIPPLED
BETWEEN vec3 sight; // from the eye; divided by its y, it ends on the water
BETWEEN vec2 outwards;
flat BETWEEN float eyeAbove; // the water
const float LampRadius = 0.9; // of the cylinders that are such lights
#ifdef AT_SEA
#define Surface SeaHeight
#else
#define Surface WaterHeight
#endif
#endif

#ifdef VERTEX
void main() {
    vec3 world = WorldPosition();
    tint = color * mix(vec4(1.0), _TeamColor, traits.z) * _Color;
#ifdef GHOST
    tint.a = _Color.a; // small parts of a figure are marked by theirs
#endif
    tint.a *= _Power * max(onFloor, _Beyond);
    uv = texturePlace * _MainTex_ST.xy + _MainTex_ST.zw;
#ifdef STIRRED
    within = texturePlace;
#endif
#ifdef GHOST
    float rim = 1.0 - abs(dot(WorldNormal(), normalize(Eye - world)));
    vec3 own = InTeam(_TeamColor) * (0.9 + 0.25 * WorldNormal().y);
    tint = vec4(mix(mix(own, _Color.rgb, 0.2), vec3(1.0), 0.7 * rim * rim), tint.a * (0.65 + 0.5 * rim * rim));
#endif
#ifdef SOFT
    float facing = dot(WorldNormal(), normalize(world - Eye)), inside = facing * facing;
    tint.a *= inside * mix(1.0, inside, _EndsSoftly);
#endif
#ifdef PAPER
    float heart = max(dot(WorldNormal(), normalize(Eye - world)), 0.0), hot = heart * heart * heart;
    float isWhite = smoothstep(0.65, 0.9, min(_Color.r, min(_Color.g, _Color.b))); // which would be grey without a warm rim
    vec3 rimmed = mix(vec3(1.0), vec3(1.0, 0.72, 0.38), isWhite), flame = mix(_Color.rgb, vec3(1.0, 0.99, 0.88), 0.35 + 0.65 * hot);
    if (color.a < 1.0) tint *= vec4(0.5 + 0.5 * rimmed, hot);
    else tint.rgb = mix(1.1 * tint.rgb * _Color.rgb * rimmed, flame, smoothstep(0.2, 0.9, heart) * color.b); // ribs are dark
#endif
#ifdef ARC
    tint.a *= smoothstep(0.47, 0.85, normalize(position.xz).y);
#endif
#ifdef FLAME
    // A wave runs up through it. A fire is larger than a candle, and farther away: so is its wave.
    float lick = sin(0.35 * world.y + 0.3 * world.z - 5.0 * Time) + 0.5 * sin(0.8 * world.y - 0.2 * world.z - 8.3 * Time);
    world += 0.006 * lick * vec3(world.z - Eye.z, 0.0, Eye.x - world.x);
#endif
#ifdef RIPPLED
    sight = (world - Eye) * vec3(Surface - Eye.y, 1.0, Surface - Eye.y);
    outwards = WorldNormal().xz;
    eyeAbove = Eye.y - Surface;
#endif
#ifdef STREAKS
    world.y -= 0.75; // from the hips to the heels, where they hide nobody
#endif
#ifdef ON_FLOOR
    // The edges of steps stand out of a slope. On level ground it would lie on the foot of what stands beside it.
    ShowNearer(world, mix(0.03, 0.1, smoothstep(0.03, 0.1, rise)) + sinks);
#else
    ShowNearer(world, 0.02);
#endif
}
#else
void main() {
    pixel = tint;
#ifdef RIPPLED
    // A long, soft stroke towards the eye, which sways and thins here and there, the more the farther it is from the lamp.
    vec2 at = Eye.xz + sight.xz / sight.y, way = normalize(sight.xz), side = normalize(outwards);
    float across = way.x * side.y - way.y * side.x;
    float away = length(sight.xz) * (1.0 / eyeAbove - 1.0 / abs(sight.y)) + LampRadius * abs(dot(way, side));
    float left = smoothstep(0.0, 0.8, tint.a) * smoothstep(1.0, 0.8, tint.a), loose = 1.0 - left;
    float wave = sin(4.2 * away + 0.9 * sin(1.1 * at.x + 0.8 * at.y) - 0.5 * Time), slow = sin(1.7 * away + 0.6 * at.x - 0.3 * Time);
    float aside = (across - 0.07 * wave * (0.3 + loose)) / (0.52 + 0.14 * slow), within = clamp(1.0 - aside * aside, 0.0, 1.0);
    float thin = 1.0 - (0.25 + 0.5 * loose) * smoothstep(-0.2, 0.9, wave);
    pixel.rgb = mix(pixel.rgb, vec3(1.0, 0.96, 0.84), 0.5 * within * within * within * left);
    pixel.a = left * (0.85 * within * within * thin + 0.16 * clamp(1.0 - across * across, 0.0, 1.0));
#endif
#ifdef TEXTURED
#ifdef WAVES
    const vec2 metres = vec2(260.0, 770.0); // over the whole texture
    vec2 at = uv * metres, way = at - 130.0 - Eye.xz;
    float away = length(way), steep = clamp((Eye.y - SeaHeight) / away, 0.0, 1.0), near = clamp(4.0 - 0.031 * away, 0.0, 1.0);
    way /= away;
    // Waves from two sides, each bent by the longer ones. The shortest end before they would twinkle.
    vec2 drift = sin(0.12 * at.yx + vec2(0.21, -0.17) * Time);
    vec2 broad = sin(vec2(0.3, 0.2) * at.x + vec2(0.24, -0.34) * at.y + 1.6 * drift + vec2(0.5, -0.4) * Time);
    vec2 brief = sin(vec2(0.95, 0.6) * at.x + vec2(0.7, -1.1) * at.y + 1.5 * broad.yx + vec2(1.1, -0.9) * Time);
    vec2 ripple = sin(vec2(2.3, 1.4) * at.x + vec2(1.6, -2.6) * at.y + 1.8 * brief.yx + vec2(1.9, -1.6) * Time);
    vec2 waves = 0.4 * broad + 0.36 * clamp(2.4 - 0.02 * away, 0.0, 1.0) * brief + 0.26 * clamp(2.1 - 0.035 * away, 0.0, 1.0) * ripple;
    // Where one leans away from the eye it mirrors the evening sky, and else one looks into the deep: the more, the steeper.
    float leans = dot(waves, vec2(0.78 * way.x + 0.62 * way.y, 0.5 * way.x - 0.87 * way.y));
    float mirrors = clamp(0.72 - 1.1 * steep + 0.5 * leans, 0.0, 1.0);
    vec4 texel = texture(_MainTex, uv + 0.4 * broad / metres);
    float lamplit = clamp(1.25 * texel.r - 0.2, 0.0, 1.0); // on teal, faint light would be grey
    texel.rgb += near * (lamplit * lamplit - lamplit) * vec3(0.7, 0.28, 0.07);
    vec3 deep = texel.rgb * vec3(0.82, 1.1, 1.12) * (0.76 + 0.36 * mirrors);
    vec3 sky = mix(vec3(0.22, 0.42, 0.6), vec3(0.62, 0.5, 0.58), smoothstep(0.6, 1.0, mirrors));
    deep += 0.5 * mirrors * mirrors * max(sky - deep, 0.0);
    // Glints lie only on the way to the afterglow.
    float toGlow = clamp(3.0 * dot(way, normalize(ToSun.xz)) - 2.0, 0.0, 1.0);
    deep += toGlow * smoothstep(0.72, 1.15, mirrors + 0.3 * ripple.x * brief.y) * vec3(0.5, 0.28, 0.1);
    // From above one sees short crests that run on into each other, pale where two meet.
    float crest = smoothstep(0.2, 1.1, brief.x + 0.35 * ripple.y) * smoothstep(-0.5, 0.9, broad.y + 0.6 * ripple.x);
    float other = smoothstep(0.3, 1.2, brief.y - 0.35 * ripple.x) * smoothstep(-0.3, 0.9, 0.7 * ripple.y - broad.x);
    deep += steep * (crest + 0.7 * other + 0.5 * crest * other) * vec3(0.07, 0.17, 0.19);
    // Lamps shine into the shallows. The sea washes along the quay, and draws back from it in torn lines.
    float off = length(max(abs(at - 130.0) - vec2(28.3, 24.3), 0.0));
    float shallow = 1.0 / (1.0 + 0.012 * off * off);
    deep += shallow * (0.6 + 0.4 * mirrors) * vec3(0.0, 0.16, 0.15);
    if (off < 3.0) {
        float torn = 0.5 * ripple.x + 0.5 * brief.y;
        float lip = smoothstep(0.55, 0.2, off + 0.2 * torn + 0.08 * sin(2.9 * (at.x - at.y) + 2.0 * ripple.y));
        float drawn = smoothstep(0.35, 0.0, abs(off - 1.4 + 0.4 * broad.x + 0.3 * torn)) * smoothstep(-0.3, 0.5, ripple.y - 0.4 * brief.x);
        deep = mix(deep, vec3(0.66, 0.82, 0.86), max(0.8 * lip, 0.4 * drawn));
    }
    texel.rgb = mix(texel.rgb, deep, near);
#elif defined(STIRRED)
    vec2 loose = smoothstep(0.0, 0.15, within) * smoothstep(1.0, 0.75, within);
    vec2 wave = sin(vec2(5.0, 9.0) * within.x + vec2(2.5, -4.0) * within.y + vec2(1.7, 2.9) * Time);
    float aside = _Stir * loose.x * loose.y * (1.3 - within.y) * (wave.x + 0.4 * wave.y);
    vec4 texel = texture(_MainTex, vec2(uv.x + aside, uv.y));
#else
    vec4 texel = texture(_MainTex, uv);
#endif
    pixel *= vec4(texel.rgb / mix(1.0, max(texel.a, 0.004), _IsPremultiplied), texel.a);
#endif
#ifdef CUT_OUT
    if (pixel.a < 0.5) discard;
#endif
#ifdef RIBBON
    float across = uv.y * 2.0 - 1.0, aside = abs(across);
#ifdef PULSES
    float along = uv.x * _Length, flow = 4.0 * along - 34.0 * Time;
    float body = 0.2 + 0.04 * sin(flow) + 0.02 * sin(2.3 * flow + 1.0), wound = 0.36 * sin(0.7 * flow);
    pixel.a *= smoothstep(0.0, 0.3, sin(2.3 * along) + sin(5.1 * along + 1.0) + 4.4 * _Whole - 2.0);
    float strand = max(smoothstep(0.09, 0.03, abs(across - wound)), smoothstep(0.09, 0.03, abs(across + wound)));
    float inside = smoothstep(body, 0.6 * body, aside), around = clamp(1.0 - aside, 0.0, 1.0), sheath = smoothstep(0.12, 0.0, aside - 1.35 * body);
    vec3 shown = mix(mix(_TeamColor.rgb, pixel.rgb, max(around * around, sheath)), mix(pixel.rgb, vec3(1.0), 0.35), strand);
    pixel = vec4(mix(shown, vec3(1.0), inside), pixel.a * max(0.9 * around * sqrt(around), max(0.9 * strand, sheath)));
#elif defined(TORN)
    float left = 1.0 - uv.x, place = across - 0.4 * uv.x * sin(9.0 * uv.x - 24.0 * Time);
    float thick = 0.58 * left * smoothstep(0.0, 0.16, uv.x), torn = sin(26.0 * uv.x + 5.0 * place - 8.0 * Time) + sin(47.0 * uv.x - 8.0 * place);
    float depth = thick - abs(place) - 0.2 * smoothstep(0.3, 0.9, uv.x) * max(torn, 0.0), sharp = clamp(2.0 * fwidth(uv.y), 0.01, 0.2);
    vec3 shown = mix(0.7 * pixel.rgb, pixel.rgb, smoothstep(0.04, 0.04 + sharp, depth));
    pixel = vec4(mix(shown, vec3(1.0), _Core * smoothstep(0.55 * thick, 0.55 * thick + sharp, depth)), pixel.a * smoothstep(0.0, sharp, depth));
#elif defined(SWEPT)
    float old = uv.x, thick = 1.0 - old * sqrt(old), depth = uv.y - 1.0 + thick, sharp = clamp(fwidth(uv.y), 0.01, 0.3);
    vec3 shown = mix(pixel.rgb, _TeamColor.rgb, smoothstep(0.35, 0.9, old + 0.3 * (1.0 - depth / max(thick, 0.01))));
    shown = mix(0.6 * shown, shown, smoothstep(0.04, 0.04 + sharp, min(depth, 1.0 - uv.y)));
    float hot = smoothstep(0.0, sharp, uv.y - 0.72 - 0.25 * old) * smoothstep(0.04, 0.04 + sharp, 1.0 - uv.y);
    pixel = vec4(mix(shown, vec3(1.0), hot), pixel.a * smoothstep(0.0, sharp, depth));
#else
    float inside = 1.0 - aside;
    pixel = vec4(mix(pixel.rgb, vec3(1.0), _Core * smoothstep(0.68, 0.9, inside)), pixel.a * smoothstep(0.0, 0.6, inside));
#endif
#endif
#ifdef STREAKS
    float across = uv.y * 3.0, lag = 1.0 - abs(floor(across) - 1.0);
    float thick = 0.32 * smoothstep(0.0, 0.1, uv.x - 0.06 * lag) * (1.0 - smoothstep(0.08, 0.45, uv.x + 0.08 * lag));
    float bend = 0.13 * sin(20.0 * uv.x + 2.0 * floor(across));
    float within = thick - abs(fract(across) - 0.5 - bend), rim = min(0.07, 0.35 * thick), sharp = max(fwidth(uv.y) * 3.0, 1e-4);
    pixel.rgb *= mix(vec3(0.5, 0.2, 0.5), vec3(1.0), smoothstep(rim, rim + sharp, within));
    pixel.a *= smoothstep(0.0, sharp, within) * smoothstep(0.02, 0.08, thick);
#endif
    pixel = clamp(pixel, 0.0, 1.0);
    pixel.a *= clamp(Left(0.5, 0.0), 0.0, 1.0);
}
#endif
