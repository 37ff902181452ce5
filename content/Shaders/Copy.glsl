// Lays a texture over the whole target, which may have more pixels: with CRISP what is stretched stays sharp. With OCCLUSION
// it darkens corners. On a target of its own size it also smooths the steps of edges, with SMOOTH_EDGES; and with WOVEN, what
// has lost points of a pattern becomes translucent. FLAT leaves out all points that need either.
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
uniform float Growth; // by what share all will be stretched afterwards
in vec2 uv;
out vec4 pixel;

#ifdef SMOOTH_EDGES
// Green alone would miss a blue ring on orange, or a hedge before sand. Blue adds nothing to these two.
float Tone(vec4 texel) { return dot(texel.rg, vec2(0.35, 0.65)); }
float ToneAt(ivec2 place) { return Tone(texelFetch(Source, place, 0)); }
const float Step = 0.06; // what differs by less shows none

#ifdef FLAT
// Only software smooths, and knows the neighbours in its squares of two by two points without looking them up. Where points
// are lost, alpha differs.
vec4 Smoothed() {
    ivec2 place = ivec2(gl_FragCoord.xy), outwards = 2 * (place & 1) - 1;
    vec4 here = texelFetch(Source, place, 0), other = texelFetch(Source, place + outwards, 0);
    float tone = Tone(here) + 4.0 * here.a, beyond = Tone(other) + 4.0 * other.a;
    if (max(abs(beyond - tone), max(abs(dFdx(tone)), abs(dFdy(tone)))) > Step) discard;
    return here;
}
#else
// An edge that isn't level or upright is drawn in steps. Each point beside one takes from across the edge as much as
// the true line would cover of it, which follows from how far away both ends of its step are.
vec4 Smoothed() {
    const int Longest = 8;
    ivec2 size = textureSize(Source, 0), place = clamp(ivec2(gl_FragCoord.xy), ivec2(1), size - 2);
    vec4 here = texelFetch(Source, place, 0);
    float light = Tone(here);
    // Two neighbours are in the same square of two by two points, whose steps are known.
    ivec2 inwards = 1 - 2 * (place & 1);
    vec2 inside = light + vec2(inwards) * vec2(dFdx(light), dFdy(light));
    vec2 outside = vec2(ToneAt(place - ivec2(inwards.x, 0)), ToneAt(place - ivec2(0, inwards.y)));
    bvec2 isFirst = greaterThan(inwards, ivec2(0));
    vec4 around = vec4(mix(outside, inside, isFirst), mix(inside, outside, isFirst)).ywxz; // up, down, right, left
    vec4 steps = abs(around - light);
    vec2 least = min(around.xz, around.yw), most = max(around.xz, around.yw);
    float contrast = max(light, max(most.x, most.y)) - min(light, min(least.x, least.y));
    // Towards what differs most, up or down and left or right. An edge goes on at its far side.
    bvec2 isAhead = greaterThanEqual(steps.xz, steps.yw);
    ivec2 up = ivec2(0, isAhead.x ? 1 : -1), right = ivec2(isAhead.y ? 1 : -1, 0);
    vec2 corners = vec2(ToneAt(place + up - right), ToneAt(place + right - up));
    vec2 bend = abs(corners - mix(around.zx, around.wy, isAhead.yx)) + max(steps.xz, steps.yw);
    bool isLevel = bend.x > bend.y;
    ivec2 way = isLevel ? ivec2(1, 0) : ivec2(0, 1), across = isLevel ? up : right;
    vec4 other = texelFetch(Source, place + across, 0);
    float middle = 0.5 * (light + Tone(other)), rise = Tone(other) - light, steep = 0.25 * abs(rise);
    vec2 behind = mix(around.xz, around.yw, isAhead);
    bool isSoft = (light - (isLevel ? behind.x : behind.y)) * rise > 0.7 * rise * rise; // such as a shadow's edge

    // How far it is to the ends of the step, and how what is there differs. Right beside, nearly all is known.
    vec2 beside = vec2(ToneAt(place + up + right), isLevel ? corners.x : corners.y);
    beside = (isLevel ? isAhead.y : isAhead.x) ? beside : beside.yx;
    vec2 run = vec2(0.5), off = 0.5 * ((isLevel ? around.zw : around.xy) + beside) - middle;
    bool isStep = contrast > Step && !isSoft && place == clamp(place, ivec2(Longest), size - 1 - Longest);
    bvec2 isOpen = bvec2(isStep && abs(off.x) < steep, isStep && abs(off.y) < steep);
    // What has an end that the compiler knows would take all its steps for every point. Farther out, not every one is needed.
    for (int i = 2; any(isOpen); i *= 2) {
        ivec2 one = place + i * way, two = place - i * way;
        vec2 found = 0.5 * vec2(ToneAt(one) + ToneAt(one + across), ToneAt(two) + ToneAt(two + across)) - middle;
        float reached = 0.5 * float(i + i / 2);
        if (isOpen.x) { off.x = found.x; run.x = reached; isOpen.x = i < Longest && abs(off.x) < steep; }
        if (isOpen.y) { off.y = found.y; run.y = reached; isOpen.y = i < Longest && abs(off.y) < steep; }
    }
    bool isBeyond = ((run.x < run.y ? off.x : off.y) < 0.0) != (light < middle);
    float covered = isBeyond ? 0.5 - min(run.x, run.y) / (run.x + run.y) : 0.0;
    float lone = smoothstep(0.0, 1.0, abs(0.25 * dot(around, vec4(1.0)) - light) / max(contrast, Step)); // a single point
    vec4 smoothed = mix(here, other, max(covered, 0.6 * lone * lone));
    // What is then stretched becomes soft, so it is made crisper here, where only edges pay for it.
    float detail = Tone(smoothed) - 0.25 * dot(around, vec4(1.0));
    return smoothed + vec4(vec3(min(1.6 * Growth, 0.75) * detail), 0.0);
}
#endif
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

#ifdef CRISP
// What lies between two texels follows a curve through the four around, or all would get soft. Of four by four the corners
// hardly count, so five looks do, each between texels.
vec4 Stretched() {
    vec2 place = uv / Texel - 0.5, share = fract(place), left = 1.0 - share;
    vec2 before = -0.7 * share * left * left, after = -0.7 * share * share * left, inner = 1.0 - before - after;
    vec2 first = (floor(place) - 0.5) * Texel, last = first + 3.0 * Texel;
    vec2 middle = first + Texel * (1.0 + (share * share * (3.0 - 2.0 * share) - before) / inner);
    vec4 sum = inner.x * inner.y * textureLod(Source, middle, 0.0);
    sum += inner.y * (before.x * textureLod(Source, vec2(first.x, middle.y), 0.0) + after.x * textureLod(Source, vec2(last.x, middle.y), 0.0));
    sum += inner.x * (before.y * textureLod(Source, vec2(middle.x, first.y), 0.0) + after.y * textureLod(Source, vec2(middle.x, last.y), 0.0));
    return sum / (inner.x + inner.y - inner.x * inner.y);
}
#endif

void main() {
#ifdef SMOOTH_EDGES
    pixel = Smoothed();
#elif defined(CRISP)
    pixel = Stretched();
#else
    pixel = textureLod(Source, uv, 0.0);
#endif
#ifdef WOVEN
    vec4 mean = textureLod(Source, uv + 0.5 * Texel, 0.0); // of four points, in which a pattern of two by two vanishes
    pixel = vec4(mix(pixel.rgb, mean.rgb, clamp(8.0 - 8.0 * mean.a, 0.0, 1.0)), 1.0);
#endif
#ifdef OCCLUSION
    pixel.rgb *= mix(vec3(0.52, 0.50, 0.72), vec3(1.0), Open());
#endif
}
#endif
