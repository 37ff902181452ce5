// The shadow of what stands on level ground _Height metres high: the thing itself, pressed flat along the sun's rays.
// Beyond a level, where no shadow map reaches, that is cheap and sharp. A stencil keeps what overlaps from darkening twice.
#include "Vertex.glsl"
uniform vec3 ToSun;
uniform vec4 _Color;
uniform float _Height;
flat BETWEEN vec4 tint;

#ifdef VERTEX
void main() {
    vec3 world = WorldPosition();
    tint = _Color;
    ShowNearer(world - ToSun * ((world.y - _Height) / ToSun.y), 0.25);
}
#else
void main() {
    pixel = tint;
}
#endif
