// Colours the edges of the picture, however its rectangle is placed. _Fade 1 is invisible.
#include "Vertex.glsl"
uniform vec4 _Color;
uniform float _Fade;
BETWEEN vec2 fromMiddle;
flat BETWEEN vec4 tint;

#ifdef VERTEX
void main() {
    fromMiddle = texturePlace * 2.0 - 1.0;
    tint = vec4(_Color.rgb, _Color.a * (1.0 - _Fade));
    gl_Position = vec4(fromMiddle, 0.0, 1.0);
}
#else
void main() {
    vec2 square = fromMiddle * fromMiddle;
    pixel = vec4(tint.rgb, tint.a * smoothstep(0.9, 2.5, dot(square, square) + 0.25 * (square.x + square.y)));
}
#endif
