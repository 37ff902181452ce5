// The colours of the vertices times _Color, as opaque as _Power says.
// TEXTURED shows _MainTex. RIBBON makes a band a beam: a white core in a glow. GHOST is dense only at the rim.
// CUT_OUT leaves only what is dense. MIRRORED is a light below the water, as its waves show it.
#include "Vertex.glsl"
uniform vec4 _Color, _TeamColor, _MainTex_ST;
uniform float _Power, _Core, _IsPremultiplied;
uniform sampler2D _MainTex;
BETWEEN vec4 tint;
BETWEEN vec2 uv;
#ifdef MIRRORED
BETWEEN vec3 fromEye;
#endif

#ifdef VERTEX
void main() {
    vec3 world = WorldPosition();
    tint = color * mix(vec4(1.0), _TeamColor, traits.z) * _Color;
    tint.a *= _Power * onFloor;
    uv = texturePlace * _MainTex_ST.xy + _MainTex_ST.zw;
#ifdef GHOST
    float rim = 1.0 - abs(dot(WorldNormal(), normalize(Eye - world)));
    tint = vec4(mix(_Color.rgb, vec3(1.0), 0.6 * rim * rim), tint.a * (0.6 + 0.6 * rim * rim));
#endif
#ifdef MIRRORED
    fromEye = world - Eye;
    float facing = dot(WorldNormal(), normalize(fromEye));
    tint.a *= facing * facing;
#endif
    ShowNearer(world, 0.02);
}
#else
void main() {
    pixel = tint;
#ifdef TEXTURED
    vec4 texel = texture(_MainTex, uv);
    pixel *= vec4(texel.rgb / mix(1.0, max(texel.a, 0.004), _IsPremultiplied), texel.a);
#endif
#ifdef CUT_OUT
    if (pixel.a < 0.5) discard;
#endif
#ifdef RIBBON
    float inside = 1.0 - abs(uv.y * 2.0 - 1.0);
    pixel = vec4(mix(pixel.rgb, vec3(1.0), _Core * smoothstep(0.68, 0.9, inside)), pixel.a * smoothstep(0.0, 0.6, inside));
#endif
#ifdef MIRRORED
    vec2 toWater = fromEye.xz * (Eye.y / -fromEye.y), at = Eye.xz + toWater;
    float wave = sin(5.0 * length(toWater) + 1.3 * sin(1.7 * at.x + 0.7 * Time) + 1.3 * sin(1.9 * at.y - Time) + 1.5 * Time);
    pixel.a *= smoothstep(-0.7, 0.3, wave);
#endif
    pixel = clamp(pixel, 0.0, 1.0);
    pixel.a *= clamp(Left(0.5, 0.0), 0.0, 1.0);
}
#endif
