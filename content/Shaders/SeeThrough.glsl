// The player's hero where something is before him: as he is, with a line around him, so that nothing ever cuts him.
// AWAY takes away what is there, as far as it lets itself be seen through.
#include "Vertex.glsl"
uniform vec4 _TeamColor, _Line;
uniform float _Width; // metres by which the line is larger than he is
uniform float Foot;
BETWEEN float inWater;
BETWEEN vec3 shown;

#ifdef VERTEX
void main() {
    vec3 n = WorldNormal(), world = WorldPosition() + _Width * n, own = InTeam(_TeamColor);
    inWater = BelowWater(world);
    float light = 0.5 + 0.3 * n.y + 0.4 * abs(dot(n, normalize(Eye - world)));
    shown = _Width > 0.0 ? _Line.rgb : own * min(1.12 * light, 1.0);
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
