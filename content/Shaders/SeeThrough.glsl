// Takes walls away before a whole figure with its line, so that whatever draws the body next is seen. Who wades
// behind a bank stays hidden up to his hips.
#include "Vertex.glsl"
uniform vec4 _Color;
uniform float ShownFrom; // in the world: legs stay behind what is low
BETWEEN float inWater, shown;

#ifdef VERTEX
void main() {
    vec3 world = WorldPosition() + 0.06 * WorldNormal();
    inWater = BelowWater(world);
    shown = world.y - ShownFrom;
    Show(world);
    gl_Position.z = gl_Position.w * 0.99999;
}
#else
void main() {
    if (_Color.a <= 0.0 || inWater > -0.6 || shown < 0.0) discard;
    pixel = vec4(0.0);
}
#endif
