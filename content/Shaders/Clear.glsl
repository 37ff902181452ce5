// Where something is that one sees through, for its depth.
//   LINE    its edge: back faces, pushed out, and so far behind that they show only around the whole
//   PARTS   blocks, each as clear as _Ways say; without it all has one _Left
#include "Vertex.glsl"
uniform vec4 _Color;
flat BETWEEN float clear;
#ifdef PARTS
uniform sampler2D _Ways;
#else
uniform float _Left;
#endif

#ifdef VERTEX
void main() {
#ifdef PARTS
    clear = texelFetch(_Ways, ivec2(traits.z * 255.0 + 0.5, 1), 0).r * step(0.01, color.a); // what is painted on it has no edge
#else
    clear = 1.0 - _Left;
#endif
    if (clear == 0.0) {
        gl_Position = vec4(0.0, 0.0, 2.0, 1.0);
        return;
    }
    vec3 world = WorldPosition();
#ifdef LINE
    float width = 0.004 * distance(Eye, world); // the same in the picture everywhere
    ShowNearer(world + width * WorldNormal(), -25.0 * width);
#else
    Show(world);
#endif
}
#else
void main() { pixel = vec4(_Color.rgb, _Color.a * clear); }
#endif
