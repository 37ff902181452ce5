// Wind that turns around a model's y axis: bands of _TeamColor with bright crests, which wind up to _Height and grow thin at
// both ends and where the wall turns from the eye.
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
    float facing = dot(normalize(place.xy), normalize(toEye.xz));
    float band = fract(_Bands * turn + 4.2 * pow(height, 0.8) + _Speed * Time);
    float body = smoothstep(0.0, 0.3, band) * smoothstep(0.85, 0.75, band), crest = smoothstep(0.52, 0.62, band);
    float whole = smoothstep(0.0, 0.25, abs(facing)) * smoothstep(0.0, 0.1, height) * smoothstep(1.0, 0.88, height);
    vec3 shown = mix(_TeamColor.rgb * (0.7 + 0.5 * band), vec3(1.0), 0.85 * crest);
    float density = facing > 0.0 ? mix(0.04, 0.5, body) : mix(0.4, 0.9, body); // who is inside is seen
    pixel = vec4(shown, clamp(strength * whole * density, 0.0, 1.0));
    pixel.a *= clamp(Left(0.5, 0.0), 0.0, 1.0);
}
#endif
