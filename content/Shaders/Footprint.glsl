// A light shade where that stood. Each vertex has half the size of that and the radius of its corners
// in place of a normal, and where it is from the middle.
#include "Vertex.glsl"
uniform vec4 _Color;
flat BETWEEN vec3 shape;
flat BETWEEN float strength;
BETWEEN vec2 place;

#ifdef VERTEX
void main() {
    shape = normal;
    strength = color.a;
    place = texturePlace;
    vec3 world = InWorld(vec4(position, 1.0));
    world.y = FloorNear(world, 0.5).x + 0.045; // above rugs and inlays
    ShowNearer(world, 0.05);
}
#else
void main() {
    vec2 beyond = abs(place) - shape.xy + shape.z;
    float outside = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - shape.z;
    pixel = _Color;
    pixel.a *= strength * (1.0 - smoothstep(-0.12, 0.12, outside));
}
#endif
