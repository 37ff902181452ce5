// Lays a texture over the whole target.
#ifdef VERTEX
layout(location = 0) in vec2 corner;
out vec2 uv;
void main() {
    uv = corner * 0.5 + 0.5;
    gl_Position = vec4(corner, 0.0, 1.0);
}
#else
uniform sampler2D Source;
in vec2 uv;
out vec4 pixel;
void main() {
    pixel = texture(Source, uv);
}
#endif
