// Wind that turns around a model's y axis: light ribbons of _TeamColor with a white front, which wind up to _Height and end
// in points, on a wall so thin that one sees who is inside.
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
    float width = 0.22 * smoothstep(1.0, 0.6, height), across = (band - 0.5) / max(width, 0.001); // from -1, behind, to 1
    float ribbon = smoothstep(-1.0, 0.2, across) * smoothstep(1.0, 0.9, across) * smoothstep(0.0, 0.04, width);
    vec3 air = mix(_TeamColor.rgb, vec3(1.0), isBehind ? 0.2 : 0.35);
    float wall = mix(0.5, 0.16, smoothstep(0.05, 0.4, height)) * smoothstep(0.85, 0.5, height);
    pixel = vec4(mix(air, vec3(1.0), smoothstep(0.5, 0.6, across) * ribbon), mix(strength * wall, isBehind ? 0.6 : 0.95, ribbon));
    pixel.a *= clamp(Left(0.5, 0.0), 0.0, 1.0) * mix(0.3, 1.0, smoothstep(6.0, 12.0, length(toEye))); // thin near the eye
}
#endif
