// The player's hero where something is before him: behind cover in tones of one colour, so that he is seen to be there.
// Who only reaches into a wall that he has before himself, or is below the edge of a floor, keeps his own.
// AWAY takes away what is there, as far as it lets itself be seen through.
#include "Vertex.glsl"
uniform vec4 _TeamColor, _Dark, _Light;
uniform float Covered; // from 0 to 1: whether he is behind cover
uniform float _Width;  // metres by which it is larger than he is
uniform float Foot;
BETWEEN float inWater;
BETWEEN vec3 shown;

#ifdef VERTEX
void main() {
    vec3 n = WorldNormal(), world = WorldPosition() + _Width * n, own = InTeam(_TeamColor);
    inWater = BelowWater(world);
    float light = 0.5 + 0.3 * n.y + 0.4 * abs(dot(n, normalize(Eye - world)));
    vec3 tone = mix(_Dark.rgb, _Light.rgb, clamp(light * dot(own, vec3(0.39, 0.77, 0.14)) - 0.05, 0.0, 1.0));
    shown = mix(own * min(1.3 * light, 1.0), tone, max(Covered, step(0.001, _Width)));
    ShowNearer(world, 0.4 * clamp(1.5 - 3.0 * (world.y - Foot), 0.0, 1.0)); // his soles sink into the floor
}
#else
void main() {
    if (inWater > 0.0) discard;
    pixel = vec4(shown, 1.0);
#ifdef AWAY
    gl_FragDepth = 1.0;
#endif
}
#endif
