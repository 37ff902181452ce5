// Back faces, pushed out by _Amount. Moved away from the eye by _Behind widths, they show only around the whole.
#include "Vertex.glsl"
uniform vec4 _OutlineColor;
uniform float _Silhouette, _Amount, _Behind;

#ifdef VERTEX
void main() {
    vec3 world = WorldPosition();
    float width = _Silhouette * _Amount * clamp(distance(Eye, world) / 8.0, 1.0, 2.2);
    ShowNearer(world + WorldNormal() * width, -_Behind * width);
}
#else
void main() {
    Dissolve(0.5, 0.0);
    pixel = _OutlineColor;
}
#endif
