// Lays a texture over the whole target. With SMOOTH_EDGES it blurs along the edges that it finds; with OCCLUSION
// it darkens corners.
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

// How much brighter it is there than on the other side.
float RiseTo(vec2 texels) {
    vec4 rise = textureLod(Source, uv + texels * Texel, 0.0) - textureLod(Source, uv - texels * Texel, 0.0);
    return dot(rise, vec4(0.3, 0.55, 0.15, 0.5));
}

#ifdef OCCLUSION
uniform highp sampler2D Depth;
uniform vec2 Nearness; // 1 over the distance, at both ends of the depth
uniform vec2 HalfSize; // that is seen at one metre
uniform float Reach, Strength;

float NearnessAt(vec2 place) { return mix(Nearness.x, Nearness.y, textureLod(Depth, place, 0.0).r); }

// Over a flat surface nearness runs evenly. In a corner the surroundings are nearer than that.
float Open() {
    vec2 place = (floor(uv / Texel) + 0.5) * Texel; // between texels, what is flat and far would have steps
    float here = NearnessAt(place), hidden = 0.0;
    float noise = fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.0058))));
    for (int i = 0; i < 8; i++) {
        float turn = 0.3927 * (float(i) + noise), part = (float((i * 5) % 8) + 1.0) / 8.0;
        vec2 way = 0.5 * Reach * part * here / HalfSize * vec2(cos(turn), sin(turn));
        way = floor(way / Texel + 0.5) * Texel;
        float rise = (0.5 * (NearnessAt(place + way) + NearnessAt(place - way)) - here) / (here * here * Reach * part);
        hidden += smoothstep(0.03, 0.4, rise) * (1.0 - smoothstep(1.0, 2.0, rise));
    }
    return 1.0 - Strength * hidden / 8.0;
}
#endif

void main() {
#ifdef SMOOTH_EDGES
    float rising = RiseTo(vec2(0.5, 0.5)), falling = RiseTo(vec2(0.5, -0.5));
    vec2 along = vec2(falling - rising, falling + rising);
    along *= 0.62 / (max(abs(along.x), abs(along.y)) + 0.04);
    pixel = 0.5 * (textureLod(Source, uv + along * Texel, 0.0) + textureLod(Source, uv - along * Texel, 0.0));
#else
    pixel = textureLod(Source, uv, 0.0);
#endif
#ifdef OCCLUSION
    pixel.rgb *= mix(vec3(0.52, 0.50, 0.72), vec3(1.0), Open());
#endif
}
#endif
