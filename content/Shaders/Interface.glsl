// The whole interface: each quad shows a figure or a glyph by its distance from the pixel. The inputs are
// those of Painter::Vertex.
//   PLAIN    the inside of a large figure, which is only a gradient
//   PICTURE  a texture fills the figure
//   MASKED   only what lies within Mask shows
//   HOLES    nothing shows within Holes
//   ONE_LAYER  glyphs of texts that fade: each pixel is drawn once, by the glyph that covers it most

#ifdef VERTEX
#define PASSED out
#else
#define PASSED in
#endif
PASSED vec4 vPlace; // from the figure's middle; in the texture
PASSED vec4 vFace;
flat PASSED vec4 vShape, vRadii, vKind, vWedge, vBorder, vLip;
flat PASSED vec2 vSweepAndAlpha;

#ifdef VERTEX
layout(location = 0) in vec4 aPlace;
layout(location = 1) in vec4 aShape;
layout(location = 2) in vec4 aRadii;
layout(location = 3) in vec4 aKind;
layout(location = 4) in vec4 aWedge;
layout(location = 5) in vec4 aMore;
layout(location = 6) in vec4 aFace;
layout(location = 7) in vec4 aBorder;
layout(location = 8) in vec4 aLip;
layout(location = 9) in float aAlpha;
uniform vec2 ScreenSize;
#endif

uniform vec3 GreyDark, GreyLight;
vec3 Greyed(vec3 color, float amount) {
    return mix(color, mix(GreyDark, GreyLight, dot(color, vec3(0.3, 0.55, 0.15))), amount);
}

#ifdef VERTEX
vec4 Premultiplied(vec4 color, float grey) {
    return vec4(Greyed(color.rgb, grey), 1.0) * color.a;
}

void main() {
    gl_Position = vec4(aPlace.xy / ScreenSize * 2.0 - 1.0, 0.0, 1.0);
    vPlace = vec4(aPlace.zw, aMore.xy);
    vShape = aShape;
    vRadii = aRadii;
    vKind = aKind;
    vWedge = aWedge;
    vSweepAndAlpha = vec2(aMore.z, aAlpha);
    vBorder = Premultiplied(aBorder, aMore.w);
#ifdef PICTURE
    vFace = Premultiplied(aFace, 0.0);
    vLip = vec4(aMore.w); // a picture has no lip, and is greyed pixel by pixel
#else
    vFace = Premultiplied(aFace, aMore.w);
    vLip = Premultiplied(aLip, aMore.w);
#endif
}
#endif

#ifdef FRAGMENT
uniform sampler2D Picture; // else the glyphs
uniform float IsStraight;
uniform vec4 Tint; // without opacity, the picture is only brightened
uniform vec4 Mask[2], Holes[16]; // pairs: middle and half size, radii
uniform float MaskSlant;
uniform int HoleCount;
out vec4 Result;

float ToBox(vec2 p, vec2 halfSize, vec4 radii) {
    vec2 side = p.x < 0.0 ? radii.xw : radii.yz;
    float radius = p.y > 0.0 ? side.x : side.y;
    vec2 q = abs(p) - halfSize + radius;
    return min(max(q.x, q.y), 0.0) + length(max(q, 0.0)) - radius;
}

float ToHexagon(vec2 p, vec2 halfSize) {
    vec2 q = abs(p);
    return max(q.x - halfSize.x, 0.5 * q.x + 0.866 * (q.y - halfSize.y));
}

float Covered(float distance) {
    return clamp(0.5 - distance, 0.0, 1.0);
}

#ifndef PLAIN
vec4 Figure() {
    vec2 p = vPlace.xy;
    float border = vShape.z, lip = vShape.w, ring = vKind.y, softness = vKind.z, cell = vKind.w;
    float distance = vKind.x == 1.0 ? ToHexagon(p, vShape.xy) : ToBox(p, vShape.xy, vRadii);
    if (ring > 0.0) distance = max(distance, -distance - ring);

    vec4 face = vFace, texel = texture(Picture, vPlace.zw);
#ifdef PICTURE
    vec3 straight = IsStraight > 0.0 ? texel.rgb : texel.rgb / max(texel.a, 0.001);
    face *= vec4(Greyed(straight, vLip.x), 1.0) * texel.a;
#else
    if (vKind.x == 2.0) distance = (128.0 / 255.0 - texel.r) * vShape.x - vShape.y;
    float belowFace = ToBox(vec2(p.x, min(p.y - lip, 0.0)), vShape.xy + vec2(0.5, 0.0), vRadii) + border;
    if (lip > 0.0) face = mix(vLip, face, Covered(belowFace));
#endif

    float inside = border > 0.0 ? Covered(distance + border) : 1.0;
    float toDivider = cell * abs(fract((p.x + vShape.x - 0.5 * border) / cell + 0.5) - 0.5);
    if (cell > 0.0) inside *= Covered(0.5 * max(border, 1.0) - toDivider);

    float fading = clamp(1.0 - distance / softness, 0.0, 1.0);
    float covered = softness > 0.0 ? fading * fading : Covered(distance);
    float sweep = vSweepAndAlpha.x;
    if (sweep != 0.0) covered *= Covered(-sweep * min(sweep * dot(p, vWedge.xy), sweep * dot(p, vWedge.zw)));
#ifdef ONE_LAYER
    if (inside * covered == 0.0) discard;
    gl_FragDepth = vWedge.x - vWedge.y * covered;
#endif
    return mix(vBorder, face, inside) * covered;
}
#endif

void main() {
#ifdef PLAIN
    Result = vFace;
#else
    Result = Figure();
#endif
    float shown = vSweepAndAlpha.y;
#ifdef MASKED
    vec2 inMask = gl_FragCoord.xy - Mask[0].xy;
    inMask.x -= MaskSlant * inMask.y;
    shown *= Covered(ToBox(inMask, Mask[0].zw, Mask[1]));
#endif
#ifdef HOLES
    for (int i = 0; i < 2 * HoleCount; i += 2)
        shown *= 1.0 - Covered(0.5 * ToBox(gl_FragCoord.xy - Holes[i].xy, Holes[i].zw, Holes[i + 1]));
#endif
    Result *= shown * Tint;
}
#endif
