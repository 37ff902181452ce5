// Wind that turns around a model's y axis: ribbons of _TeamColor with a dark line around them, which wind up to _Height and
// end in points, on a thin wall. Only at its foot is that dense, so that one sees who is inside.
#include "Vertex.glsl"
uniform vec4 _TeamColor;
uniform float _Height, _Bands, _Speed;
BETWEEN float strength;
BETWEEN vec3 place, toEye;

#ifdef VERTEX
void main() {
    strength = pow(color.a, 0.4); // one sees through it anyhow, so it makes less way for figures than a cloud
    place = vec3(position.xz, position.y / _Height);
    vec3 world = WorldPosition();
    float sway = 0.09 * _Height * place.z * place.z;
    world.xz += sway * vec2(sin(3.0 * place.z - 5.0 * Time), cos(3.0 * place.z - 5.0 * Time));
    toEye = Eye - world;
    Show(world);
}
#else
void main() {
    float height = place.z, turn = atan(place.y, place.x) / 6.2831853;
    bool isBehind = dot(place.xy, toEye.xz) < 0.0;
    float band = fract(_Bands * turn + 3.2 * pow(height, 0.8) + _Speed * Time);
    float width = 0.2 * smoothstep(1.0, 0.6, height), inside = width - abs(band - 0.5);
    float line = 0.05 * smoothstep(0.0, 0.12, width), ribbon = smoothstep(-line, 0.015 - line, inside), paint = smoothstep(0.0, 0.015, inside);
    float crest = smoothstep(0.0, 0.02, band - 0.5 - 0.35 * width) * paint;
    vec3 shown = mix(_TeamColor.rgb * (isBehind ? 0.7 : 1.0), vec3(1.0), 0.85 * crest);
    shown = mix(0.3 * _TeamColor.rgb + vec3(0.06, 0.03, 0.12), shown, paint);
    float wall = mix(0.9, isBehind ? 0.45 : 0.1, smoothstep(0.15, 0.33, height)) * smoothstep(0.85, 0.5, height);
    vec3 air = _TeamColor.rgb * mix(0.62, 0.95, height);
    pixel = vec4(mix(air, shown, ribbon), mix(strength * wall, mix(strength, 1.0, 0.7), ribbon));
    pixel.a *= clamp(Left(0.5, 0.0), 0.0, 1.0) * mix(0.3, 1.0, smoothstep(6.0, 12.0, length(toEye))); // thin near the eye
}
#endif
