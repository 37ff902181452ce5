// Lays a texture over the whole target. With SMOOTH_EDGES it blurs along the edges that it finds.
#ifdef VERTEX
layout(location = 0) in vec2 corner;
out vec2 uv;
void main() {
    uv = corner * 0.5 + 0.5;
    gl_Position = vec4(corner, 0.0, 1.0);
}
#else
uniform sampler2D Source;
uniform vec2 Texel;
in vec2 uv;
out vec4 pixel;

float Brightness(vec2 offset) {
    return dot(textureLod(Source, uv + offset * Texel, 0.0), vec4(0.3, 0.55, 0.15, 0.5));
}

void main() {
#ifdef SMOOTH_EDGES
    float rising = Brightness(vec2(0.5, 0.5)) - Brightness(vec2(-0.5, -0.5));
    float falling = Brightness(vec2(0.5, -0.5)) - Brightness(vec2(-0.5, 0.5));
    vec2 along = vec2(falling - rising, falling + rising);
    along *= 0.62 / (max(abs(along.x), abs(along.y)) + 0.04);
    pixel = 0.5 * (textureLod(Source, uv + along * Texel, 0.0) + textureLod(Source, uv - along * Texel, 0.0));
#else
    pixel = textureLod(Source, uv, 0.0);
#endif
}
#endif
