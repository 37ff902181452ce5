// A clock around the y axis: _Color2 turns into _Color as _Offset goes from 0.8 to 0.
// What has turned is soft at both ends, which meet and close as it comes around.
// What is _Held is alive: gleams run around the rim, and light rises from it. _Contested, it beats.
// The rim isn't lit at all, the light above it by half.
#include "Vertex.glsl"
uniform vec4 _Color, _Color2;
uniform float _Offset, _Held, _Contested;
BETWEEN vec4 tint;
BETWEEN vec3 around;
flat BETWEEN float isRim, held, beat;

#ifdef VERTEX
void main() {
    vec3 world = WorldPosition();
    tint = vec4(color.rgb, color.a * onFloor);
    around = position.xzy;
    isRim = step(0.9, traits.y);
    held = _Held;
    beat = _Contested * (0.5 + 0.5 * sin(9.0 * Time));
    ShowNearer(world, 0.1);
}
#else
const float Soft = 0.05; // of a turn
void main() {
    float turn = atan(-around.x, -around.y) / 6.2831853 + 0.5;
    float reach = (1.0 - _Offset / 0.8) * (1.0 + 2.0 * Soft);
    float turned = smoothstep(0.0, Soft, reach - turn) * smoothstep(0.0, Soft, turn + max(reach - 1.0, 0.0));
    pixel = tint * mix(_Color2, _Color, turned);

    float run = fract(2.0 * turn - 0.22 * Time), gleam = 1.4 * run * run * run * smoothstep(1.0, 0.86, run);
    float across = clamp((length(around.xy) - 0.89) / 0.16, 0.0, 1.0), lips = smoothstep(0.16, 0.06, min(across, 1.0 - across));
    float light = isRim * (held * max(0.5 * lips, 0.8 * gleam) + 0.4 * beat);
    // Rays of two widths that pass each other
    float rays = 0.5 + 0.3 * sin(6.2831853 * (14.0 * turn + 0.1 * Time)) + 0.2 * sin(6.2831853 * (31.0 * turn - 0.17 * Time));
    float above = mix(0.7 * clamp(1.0 - 8.0 * around.z, 0.0, 1.0), min(rays * rays * 1.3 + 0.2 + 0.6 * gleam + 0.3 * beat, 1.0), held);
    pixel.rgb = mix(pixel.rgb, vec3(1.0, 1.0, 0.94), mix(0.35 * held, light, isRim));
    pixel.a *= mix(above, 1.0, isRim);
}
#endif
