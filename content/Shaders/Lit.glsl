// Heroes and props. Their gloss tells what they are made of, and the property of that name how it answers light: Feathers
// at -1 (and fur at -0.5), Cloth at 0, Leather (and skin) at 0.5, Vinyl at 1, Metal at 2, Glass at 3. Its numbers are how
// bright its spot of light is, how wide that is, how much brighter than its middle its rim, and how deep its relief.
// _TOON_ON is for heroes: their shade begins where it shows their shape to the eye, a light of their own takes them out of
// dark places, and their upper edges are drawn.
#include "Vertex.glsl"
#include "Light.glsl"
#ifdef _TOON_ON
#include "Foam.glsl"
#endif
uniform vec4 _Color, _TeamColor, _FresnelColor, _Lamplight, Calm;
uniform vec4 _Lamps; // the way to those of an evening, and 1; nothing by day
uniform vec4 Feathers, Cloth, Leather, Vinyl, Metal, Glass;
uniform float _FresnelPower, _Calm, _Pale, _Receding, _Flash, PlainFromAfar, Opacity, Foot;
BETWEEN vec3 world, worldNormal, albedo, fromEye;
BETWEEN float inWater;     // metres below its surface
BETWEEN vec4 finish;       // unlit, fog, and where in its relief
flat BETWEEN vec4 made;    // relief of feathers and of cloth; how much of it is metal, and glass
flat BETWEEN vec4 glow;    // what its edges glow in; opacity
flat BETWEEN vec4 polish;  // its spot of light, one over how wide that is, and its rim; how strongly its edges glow
flat BETWEEN vec4 sunward; // as seen in the picture; the flash of a hit
#ifdef ON_FLOOR
BETWEEN vec4 laid;         // see FloorLeft
#endif
flat BETWEEN float plain;  // how much only its large shapes count, from afar
flat BETWEEN float inMatch; // how much it shall be seen before all else
flat BETWEEN float evening; // how much its lamps and sky are seen on heroes
flat BETWEEN float lamplit; // whether they stand beside such a lamp
BETWEEN float towardsLamp; // metres from the middle of the body
flat BETWEEN float paler;  // how much light bleaches it, as on heroes at some distance
BETWEEN float receding; // how much it yields to a hero before it
flat BETWEEN vec3 lightEdge; // how steeply it begins, where, and how strong it is
flat BETWEEN float matt;   // how much it has no clear spot of light, in a match
flat BETWEEN float near;   // how much it is shown as a figure to look at, and not as one of many in a match

#ifdef VERTEX
void main() {
    world = WorldPosition();
    worldNormal = WorldNormal();
    fromEye = world - Eye;
    // From afar a relief would flicker, and a team's colour counts for more than folds in it.
    float away = length(fromEye), small = away / length(vec3(WorldToClip[0].y, WorldToClip[1].y, WorldToClip[2].y));
    near = clamp(4.6 - small, 0.0, 1.0);
    inMatch = matt = 0.0;
    receding = _Receding * mix(1.0, 0.75, smoothstep(0.9, 1.7, world.y - Foot)); // one looks at faces
    glow = vec4(_FresnelColor.rgb, _Color.a * Opacity * Opacity);
    albedo = InTeam(_TeamColor);
    plain = 0.0;
#ifdef _TOON_ON
    // Further away than the player's hero, small parts take the colour of what they are on, and gloss and
    // light edges fade, so that in a crowd a head, a garment and legs are seen of each.
    inMatch = clamp(2.0 * small - 6.0, 0.0, 1.0);
    plain = PlainFromAfar * max(clamp(0.6 * small - 3.1, 0.0, 1.0), _Receding);
    vec3 whole = mod(floor(texturePlace.x / vec3(1.0, 256.0, 65536.0)), 256.0) / 255.0;
    if (color.a < 0.01) albedo = mix(albedo, color.a > 0.0 ? _TeamColor.rgb : whole, plain);
#endif
    albedo *= _Color.rgb;
    albedo = mix(albedo, Calm.rgb, Calm.a * _Calm);
    albedo = mix(albedo, vec3(0.15 + 0.85 * dot(albedo, vec3(0.3, 0.59, 0.11))), _Pale);
    albedo *= Nook(1.0 - 0.75 * _Calm * clamp(1.0 - 2.0 * (world.y - Foot), 0.0, 1.0) * clamp(1.0 - worldNormal.y, 0.0, 1.0));

#if defined(_TOON_ON) && defined(BONES)
    // In a match feet are darker than faces, so that one looks at these.
    vec3 atFeet = mix(vec3(0.74, 0.68, 0.84), vec3(1.0), 0.9 * near);
    albedo *= mix(atFeet, vec3(1.06, 1.05, 1.04), smoothstep(-0.2, 1.5, world.y - Foot));
#endif
    float unlit = mix(traits.y * traits.y, traits.y, clamp(0.13 * small - 0.5, 0.0, 1.0));
#ifdef _TOON_ON
    // In a match a team's colour is the same on all its heroes, and from afar each part is one patch.
    unlit = max(unlit, max(0.15 * traits.z * (1.0 - near), 0.2 * plain));
#endif
    float gloss = 4.0 * traits.x - 1.0;
    // Around its bone, from the back. Folds fan out from a waist, and thin sleeves have none.
    float radius = length(position.xz), folds = max(radius, 0.34) * smoothstep(0.08, 0.2, radius);
    vec2 place = vec2(6.5 * position.y, 7.0 * mix(radius, folds, step(-0.25, gloss)) * atan(abs(position.x) + 1e-4, -position.z));
    float fur = clamp(2.0 - 4.0 * abs(gloss + 0.5), 0.0, 1.0);
    if (fur > 0.5) place = vec2(0.55, 1.5) * place + 0.25 * sin(1.7 * place.yx); // long, narrow, uneven tufts
    finish = vec4(unlit, FogAt(world), place);
    float leather = clamp(1.0 - 2.0 * abs(gloss - 0.5), 0.0, 1.0);
    made = clamp(vec4(-2.0 * gloss, 1.0 - 2.0 * abs(gloss), 1.0 - abs(gloss - 2.0), gloss - 2.0), 0.0, 1.0);
    vec4 answer = mat4(Feathers, Cloth, Metal, Glass) * made + leather * Leather + (1.0 - leather - dot(made, vec4(1.0))) * Vinyl;
#ifdef _TOON_ON
    // In a match one sees what is hard by one clear spot of light and a thin light edge, cloth by its folds without either,
    // and fur and feathers by a wide soft edge.
    matt = inMatch * clamp(2.0 - 2.0 * gloss, 0.0, 1.0);
    float hairy = clamp(-2.0 * gloss, 0.0, 1.0);
    answer = mix(answer, vec4(0.22 * leather, 0.1, mix(-0.5, 1.8, hairy), answer.w), matt);
    lightEdge = mix(vec3(4.0, 2.6, 0.4), mix(vec3(5.0, 2.4, 0.75 - 0.6 * matt), vec3(2.4, 0.7, 0.6), hairy), inMatch);
#endif
    // In a match it would look like smears and creases on whoever is small.
    made.xy *= answer.w * max(1.0 - inMatch, (0.8 - 0.35 * fur) * clamp(5.4 - small, 0.0, 1.0));
    polish = vec4(answer.x * (1.0 - 0.85 * plain), 1.0 / answer.y, answer.z * (1.0 - 0.6 * plain) * (1.0 - 0.5 * inMatch), _FresnelPower);
    made.z *= 1.0 - 0.7 * plain;
    evening = _Lamps.w * inMatch;
    lamplit = clamp(7.0 * _Lamps.y, 0.0, 1.0);
    paler = (1.0 - near) * (1.0 - 0.85 * evening);
    polish.xz *= 1.0 - 0.6 * evening; // or heroes would look as if lit by a flash
    vec3 lamp = (1.0 - 0.5 * _Lamps.w) * (ToSun + vec3(0.0, 0.3, 0.0)) + 4.0 * _Lamps.xyz, look = InWorld(vec4(0.0, 0.0, 0.0, 1.0)) - Eye; // the same for all of a shape
    sunward = vec4(normalize(lamp - look * dot(lamp, look) / dot(look, look)), _Flash);
#ifdef BONES
    towardsLamp = dot(world - InWorldBy(0, vec4(0.0, 1.0, 0.0, 1.0)), sunward.xyz);
#else
    towardsLamp = 0.0;
#endif
    inWater = BelowWater(world) + 0.025 * sin(5.0 * world.x + 3.0 * Time) * sin(5.0 * world.z + 2.2 * Time);
    PassLight(world + 1.2 * inMatch * ToSun, worldNormal); // in a match heroes throw no shadow onto themselves
#if defined(_TOON_ON) && defined(SHADOWS)
    // Larger than in any match, what heroes throw onto themselves would be patches with corners.
    if (small < 2.4) inShadowMap.z = 0.0;
#endif
    // In a match at dusk what is dark would be lost, so it gets more.
    albedo *= 1.0 + (1.0 - near) * min(5.0 * _Lamplight.rgb, 0.8) * (1.0 - max(albedo.r, max(albedo.g, albedo.b)));
    shadeFromAbove += _Lamplight.rgb;
    sunlight += 0.5 * _Lamplight.rgb;
#ifdef _TOON_ON
    // Their own colours tell heroes apart, so the sun's hue counts for less, and they are a little brighter than the level.
    sunlight = mix(sunlight, vec3(dot(sunlight, vec3(0.3, 0.59, 0.11))), 0.6) * 1.05;
#endif
#ifdef ON_FLOOR
    laid = ground;
    ShowNearer(world, 0.1 + sinks); // large shapes are flat across a bend of the floor
#elif defined(_TOON_ON)
    // Legs are seen through the surface, which is drawn as solid as ground: they are where they were, but before it, the
    // nearest still first.
    float below = BelowWater(world), behindSurface = below * distance(world, Eye) / max(Eye.y - world.y, 0.1);
    if (below > 0.0) world.xz += 0.14 * below * sin(9.0 * world.y + 3.0 * Time + world.zx);
    ShowNearer(world, max(0.15 + 0.9 * behindSurface, 0.0));
#else
    Show(world);
#endif
}
#else
float Ramp(float share) { return clamp(share, 0.0, 1.0); }

// Feathers lie in rows, whose tips throw a shadow onto those below; cloth has folds, some deeper than others.
float Relief(vec2 place) {
    float row = floor(place.x), tip = 2.0 * abs(fract(place.y + 0.5 * row) - 0.5);
    float shadow = 1.0 - (place.x - row) / (0.3 + 0.7 * tip * tip);
    float along = place.y + 0.25 * place.x, depth = 0.5 + 2.0 * abs(fract(0.37 * along) - 0.5);
    return made.x * (shadow < 0.0 ? 0.4 : 1.2 * shadow - 0.8) + made.y * depth * (1.0 - 4.0 * abs(fract(along) - 0.5));
}

void main() {
    vec3 n = normalize(worldNormal), toEye = -normalize(fromEye);
    float frontal = clamp(dot(n, toEye), 0.0, 1.0), mirrored = dot(n, normalize(ToSun + toEye)), edge = 1.0 - frontal;
    float unshadowed = Unshadowed(), across = dot(n, sunward.xyz), sheen = polish.z * (edge * edge - 0.04);
#ifdef _TOON_ON
    float relief = Relief(finish.zw);
    sheen += (0.14 + 0.3 * inMatch) * relief;
    // In a match light turns into shade softly, and that is deeper, so that each part is one round thing.
    float lit = smoothstep(-0.1 - 0.15 * inMatch, 0.2 + 0.2 * inMatch, 0.4 * dot(n, ToSun) + 0.7 * across + 0.2 * relief) * (0.3 + 0.7 * unshadowed);
    // A line of warm light inside the outline, on the side of the sun and on top. Its width is points, so close up it is thin.
    float rimmed = Ramp(lightEdge.x * edge - lightEdge.y + (0.2 + 0.5 * lamplit) * evening) * Ramp(2.0 * across + 0.8 * n.y - 0.3) * (0.4 + 0.6 * unshadowed);
#ifdef ON_FLOOR
    rimmed = 0.0; // what lies flat is all edge from afar, and would be white
#endif
    // From near, a second light from behind is on the side in the shade.
    vec3 rim = near * vec3(0.4, 0.5, 0.62) * Ramp(5.0 * edge - 2.2) * Ramp(-2.0 * across);
    // Cool and a deeper tone of their own. All of the level's hue would make them muddy.
    vec3 shade = ShadeOn(n, albedo);
    shade = mix(shade, vec3(0.88), 0.6);
    // What is warm glows there, or orange and red would be brown.
    float warmth = Ramp(4.0 * (albedo.r - albedo.b));
    shade *= 1.08 * mix(mix(vec3(0.78, 0.8, 0.95), vec3(1.1, 0.9, 0.8), warmth), albedo, 0.45);
    shade += vec3(0.06, 0.05, 0.04) * frontal;
    // White would be as bright in the shade as in the sun, and have no shape.
    float white = Ramp(2.5 * min(min(albedo.r, albedo.g), albedo.b) - 1.25);
    shade *= 1.0 - max(0.1 * white, 0.04 * inMatch);
    rim *= 1.0 - 0.5 * white;
#else
    sheen = max(sheen, 0.0); // rooms and decks are seen at a slant, and keep their colour
    float lit = smoothstep(-0.08, 0.45, dot(n, ToSun)) * unshadowed;
    vec3 rim = vec3(0.22, 0.27, 0.34) * Ramp(2.5 * edge - 1.1) * (n.y * 0.5 + 0.55) * (1.0 - 0.6 * lit);
    vec3 shade = ShadeOn(n, albedo) + vec3(0.20, 0.15, 0.05) * frontal * frontal;
#endif
#ifdef ROOM
#ifdef _TOON_ON
    shade += 0.5 * LampOn(world, n); // all of it would outshine what they are made of
#else
    shade += LampOn(world, n);
#endif
    vec3 light = mix(shade, max(shade, SunOn(n)), lit) * Nook(OpenInRoom(world, n));
#else
    vec3 light = mix(shade, SunOn(n), lit);
#endif
#ifdef _TOON_ON
    // The sky's, and most of it in a match, where they shall be seen first.
    light *= mix(vec3(0.9, 0.9, 0.97) - 0.04 * inMatch, vec3(1.1, 1.08, 1.04) + 0.26 * inMatch - 0.22 * matt, smoothstep(-0.8, 0.8, n.y));
    light *= 1.0 - 0.14 * white * inMatch; // or it would be one bright patch
    // In the evening one side is in the light: golden beside a lamp, else of the sky. The other is violet. What is blue stays that.
    float byLamp = Ramp(1.1 * across + 0.9 * towardsLamp + 0.6);
    vec3 key = mix(vec3(1.12, 1.12, 1.24), vec3(1.44, 1.28, 1.0), lamplit);
    vec3 warm = mix(key, vec3(1.16, 1.16, 1.14), Ramp(2.0 * (albedo.b - albedo.r)));
    vec3 dusk = mix(vec3(0.62, 0.64, 0.94), vec3(0.84, 0.63, 0.74), Ramp(2.0 * (albedo.r - albedo.b))); // or gold would be brown
    light *= mix(vec3(1.0), mix(dusk, warm, byLamp), evening);
#endif
    // Metal mirrors dark ground, a bright horizon and the sky, each with a sharp edge, and flat metal does so in a match, too.
    // Gold is orange where it is dark, or it would be brown. Glass mirrors a window, and light gathers where it leaves.
    float height = 2.0 * frontal * n.y - toEye.y + 0.3 * inMatch * towardsLamp; // of what is mirrored
    float sky = Ramp(12.0 * height + 0.5), streak = Ramp(1.0 - 5.0 * abs(height - 0.25));
    light *= mix(vec3(1.0), mix(0.3 + 0.65 * albedo * albedo, vec3(0.95), sky), made.z);
    light *= 1.0 + sheen + made.w * (0.1 - 0.4 * dot(n, ToSun));
    light += 0.6 * made.z * streak;
    float shining = Ramp(2.0 - polish.y * (1.0 - mirrored));
    float spot = polish.x * shining * (0.25 + 0.75 * unshadowed)
        + 0.15 * made.z * streak + 0.3 * made.w * (Ramp(16.0 * height - 4.8) - Ramp(16.0 * height - 11.2));
    vec3 shown = mix(albedo * light + rim * (0.4 + polish.x), albedo, finish.x) + spot * max(1.0 - finish.x, made.w);
#ifdef _TOON_ON
    shown = mix(vec3(dot(shown, vec3(0.3, 0.59, 0.11))), shown, 1.0 + 0.2 * inMatch * (1.0 - finish.x));
    // From afar nothing shines: each part is paler where light falls instead, so that neighbours in one colour are told apart.
    shown += (1.0 - shown) * vec3(0.24, 0.19, 0.16) * (1.0 - white) * paler * smoothstep(0.1, 0.8, 0.8 * across + 0.5 * n.y) * (1.0 - finish.x);
    // Away from the sun it is dark instead, so that heroes before one another don't fuse.
    float turned = (1.0 - 0.8 * plain) * inMatch * Ramp(3.5 * edge - 1.7) * Ramp(0.5 - 2.0 * across);
    shown *= mix(vec3(1.0), mix(vec3(0.64, 0.6, 0.84), vec3(0.86, 0.62, 0.6), warmth), turned);
    // Blue that is brighter than the picture can show keeps its hue, or it would be cyan.
    shown /= mix(1.0, max(shown.b, 1.0), max(evening, 0.5 * inMatch * Ramp(2.0 * (albedo.b - albedo.r))));
    // What is brighter than the picture can show comes near white slowly, so that white is round, too.
    vec3 over = max(shown - 0.8, 0.0);
    shown = mix(shown, min(shown, 0.8) + 0.22 * over / (over + 0.22), 1.0 - finish.x);
    shown = mix(shown, mix(vec3(1.0, 0.97, 0.86), vec3(1.0, 0.93, 0.78), evening), (lightEdge.z + (0.35 * lamplit - 0.4) * evening) * (1.0 - 0.65 * plain) * rimmed);
    shown = mix(shown, vec3(0.52, 0.68, 1.0), 0.5 * evening * Ramp(3.5 * edge - 1.1) * Ramp(-2.5 * across) * Ramp(0.9 + n.y));
#endif
    // A hit makes him white for a moment, and then fades from his edges.
    shown = mix(shown, vec3(1.0, 0.97, 0.9), max(0.6 * Ramp(2.0 * sunward.w) * Ramp(3.0 * edge - 1.1) * (0.4 + 0.6 * Ramp(0.4 + 1.6 * across)), 0.8 * Ramp(2.5 * sunward.w - 1.5)));
    // What lasts isn't added, which would bleach it, and is only at the edges, so that one sees what it is made of.
    shown = mix(shown, glow.rgb, Ramp(polish.w * (0.08 + Ramp(3.0 * edge - 1.7))));
#ifdef _TOON_ON
    shown = mix(shown, 0.9 * albedo, 0.6 * receding) * mix(vec3(1.0), mix(vec3(0.64, 0.62, 0.86), vec3(0.74, 0.58, 0.62), warmth), receding); // as if in flat shade
    shown = mix(shown, vec3(0.02, 0.12, 0.16) + vec3(0.25, 0.55, 0.6) * shown, step(0.0, inWater) * Ramp(0.6 + 1.1 * inWater));
    if (inWater > 0.0) {
        vec2 above = (world + fromEye * inWater / fromEye.y).xz; // where one looks through the surface
        shown = WithCrest(shown, Crest(above, StirredAt(above)));
    }
#endif
    shown = mix(shown, vec3(0.8, 0.95, 0.96), 0.85 * Ramp(2.2 - 70.0 * abs(inWater)));
    pixel = vec4(mix(shown, FogColor.rgb, finish.y), glow.a);
#ifdef ON_FLOOR
    pixel.a *= FloorLeft(laid);
#endif
}
#endif
