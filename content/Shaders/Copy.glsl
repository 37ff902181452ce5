// Lays a texture over the whole target, which may have more pixels. With SMOOTH_EDGES it blurs along the edges that it
// finds; with WOVEN, whatever has lost points of a pattern becomes translucent; with OCCLUSION it darkens corners.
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

vec4 At(vec2 texels) { return textureLod(Source, uv + texels * Texel, 0.0); }
#if defined(SMOOTH_EDGES) || defined(WOVEN)
mat4 Around() { return mat4(At(vec2(0.5, 0.5)), At(vec2(-0.5, -0.5)), At(vec2(0.5, -0.5)), At(vec2(-0.5, 0.5))); }
#endif

#ifdef SMOOTH_EDGES
const vec4 Brightness = vec4(0.3, 0.55, 0.15, 0.5);
vec4 Smoothed(mat4 around) {
    vec4 lights = Brightness * around;
    float rising = lights.x - lights.y, falling = lights.z - lights.w;
    vec2 along = vec2(falling - rising, falling + rising), steep = abs(along);
    float most = max(steep.x, steep.y);
    along /= most + 0.04;
    vec4 near = 0.5 * (At(0.62 * along) + At(-0.62 * along));
    // The closer an edge is to level or upright, the longer are the steps that it is drawn with.
    float level = 1.0 - min(steep.x, steep.y) / (most + 0.001);
    along *= 0.62 + 2.5 * level * level;
    vec4 far = 0.33 * near + 0.335 * (At(along) + At(-along));
    // What isn't between the sides of the edge comes from beyond its end.
    float light = dot(far, Brightness);
    float least = min(min(lights.x, lights.y), min(lights.z, lights.w)), greatest = max(max(lights.x, lights.y), max(lights.z, lights.w));
    vec4 smoothed = light < least - 0.01 || light > greatest + 0.01 ? near : far;
    return smoothed + 0.25 * (near - around * vec4(0.25)); // enlarging has dulled it
}
#endif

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
#if defined(SMOOTH_EDGES) || defined(WOVEN)
    mat4 around = Around();
#endif
#ifdef SMOOTH_EDGES
    pixel = Smoothed(around);
#else
    pixel = At(vec2(0.0));
#endif
#ifdef WOVEN
    vec4 mean = around * vec4(0.25); // in which a pattern of two by two points vanishes
    pixel = vec4(mix(pixel.rgb, mean.rgb, clamp(8.0 - 8.0 * mean.a, 0.0, 1.0)), 1.0);
#endif
#ifdef OCCLUSION
    pixel.rgb *= mix(vec3(0.52, 0.50, 0.72), vec3(1.0), Open());
#endif
}
#endif
