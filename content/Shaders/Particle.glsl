// Flat particles, which need no textures. Each look is a shader of its own, with its name as a keyword. Those that face up
// are laid ON_FLOOR: their position is their middle, and their normal leads to the vertex.
#include "Vertex.glsl"
uniform vec4 _Color, _AllyColor, _EnemyColor;
BETWEEN vec4 tint;
BETWEEN vec2 p;
BETWEEN float kind; // from 0 to 1, of each particle
#ifdef BURNING
BETWEEN float near; // from 0, the farthest of its system, to 1
#endif
#if defined(LOOK_Burst) || defined(LOOK_Rays) || defined(LOOK_Cough) || defined(LOOK_Crack) || defined(LOOK_Needle) || defined(LOOK_Splash) || defined(LOOK_Fan) || defined(LOOK_Curl) || defined(LOOK_Hoops)
#define PAINTED
#endif
#ifdef LOOK_Bolt
flat BETWEEN vec3 edge; // in its team's colour
#endif

#ifdef VERTEX
void main() {
    tint = color * _Color;
    kind = normal.y;
#ifdef BURNING
    near = normal.z;
#endif
    p = texturePlace * 2.0 - 1.0;
#ifdef LOOK_Bolt
    edge = mix(_AllyColor, _EnemyColor, traits.z).rgb;
#endif
#ifdef ON_FLOOR
    vec2 ground = FloorFrom(position, normal.xz);
    tint.a *= onFloor;
    vec3 corner = vec3(position.x + normal.x, ground.y + max(position.y - ground.x, 0.02), position.z + normal.z);
    ShowNearer(corner, 0.05);
#else
    ShowNearer(position, normal.x);
#endif
}
#else
float Inside(float depth, float sharpness) { return clamp(depth * sharpness, 0.0, 1.0); }

#ifdef LOOK_Gust
// A crescent of air whose tip is there: a bright front that thins out behind.
void Blow(float tip, float size, vec3 air, inout vec4 seen) {
    vec2 way = (p - vec2(tip - size, 0.0)) / size;
    float front = 1.0 - length(way), behind = length(way + vec2(0.6, 0.0)) - 1.08;
    float there = Inside(front, 20.0) * smoothstep(0.0, 0.16, behind);
    seen = mix(seen, vec4(mix(air, vec3(1.0), smoothstep(0.3, 0.06, front)), 1.0), there);
}
#endif

#ifdef PAINTED
// Flashes are painted: a dark line around their colour, paler inside and white-hot where they began. They thin out as they fade.
vec4 Painted(float depth, float heat, vec4 shown) {
    float faded = 0.2 * (1.0 - shown.a), soft = clamp(fwidth(depth), 0.01, 0.08), inside = depth + heat - 0.3 * faded;
    depth -= faded;
    vec3 color = mix(0.85 * shown.rgb * shown.rgb, shown.rgb, smoothstep(0.05, 0.05 + soft, depth));
    color = mix(color, sqrt(shown.rgb), smoothstep(0.13, 0.14 + soft, inside));
    return vec4(mix(color, vec3(1.0), smoothstep(0.24, 0.25 + soft, inside)), smoothstep(0.0, soft, depth));
}
float Odd(float number) { return fract(0.618 * number + 7.0 * kind); }
vec2 Turned(vec2 place, float angle) { return mat2(cos(angle), -sin(angle), sin(angle), cos(angle)) * place; }
#endif

void main() {
    vec2 q = abs(p);
    float r = length(p), cover = Inside(1.0 - r, 24.0), white = 0.0, alpha = tint.a;
    vec3 shown = tint.rgb;
#if defined(LOOK_Glow)
    cover = max(1.0 - r, 0.0);
    cover *= cover * 1.4;
#elif defined(LOOK_Star)
    float depth = 1.0 - sqrt(q.x) - sqrt(q.y);
    cover = Inside(depth, 14.0);
    white = Inside(depth - 0.14, 5.0);
#elif defined(LOOK_Streak) && defined(BENT) // a wisp of air along +x, each with a bend of its own, that thins out behind
    float bend = 0.75 * sin(2.6 * p.x + 6.3 * kind), along = smoothstep(-1.0, 0.6, p.x);
    cover = Inside(0.3 * (1.0 - p.x) * along - abs(p.y - bend), 14.0) * along;
#elif defined(LOOK_Streak)
    float depth = 1.0 - q.x * q.x - q.y;
    cover = Inside(depth, 4.0);
    white = Inside(depth - 0.55, 3.0);
#elif defined(LOOK_Bolt) // along +x: a thick head with a white-hot heart in its weapon's colour, sheathed in its team's, and a tail that ends in a point
    float longer = length(vec2(dFdx(p.y), dFdy(p.y))) / max(length(vec2(dFdx(p.x), dFdy(p.x))), 1e-5), middle = 1.0 - 2.0 / max(longer, 2.0);
    float along = clamp((p.x + 1.0) / (middle + 1.0), 0.0, 1.0), head = length(vec2(max(p.x - middle, 0.0) * 0.5 * longer, p.y));
    float thick = 0.66 * along, depth = thick - head, sharp = clamp(fwidth(p.y), 0.03, 0.3);
    float body = smoothstep(0.0, sharp, depth), glow = clamp(1.0 - max(-depth, 0.0) / 0.34, 0.0, 1.0);
    cover = max(body, 0.55 * glow * glow * along);
    shown = mix(edge, shown, smoothstep(0.1, 0.1 + sharp, depth) * smoothstep(0.1, 0.45, along));
    white = smoothstep(0.34, 0.44 + sharp, depth);
#elif defined(LOOK_Ring) && defined(ON_FLOOR)
    // A thin crest, rather than a glassy one as it fades, and what it drives before it thins out behind.
    float point = fwidth(r), crest = clamp((r - 1.0 + 0.1 * alpha) / point + 0.5, 0.0, 1.0), behind = clamp((r - 0.72) / 0.28, 0.0, 1.0);
    cover = clamp((1.0 - r) / point, 0.0, 1.0) * max(crest, 0.5 * alpha * behind * behind);
    alpha = min(2.5 * alpha, 1.0);
#elif defined(LOOK_Ring) // a blow to all sides, in uneven strokes that get thin as it fades
    float around = atan(p.y, p.x), stroke = sin(7.0 * around + 9.0 * kind) + sin(12.0 * around + 20.0 * kind);
    cover = Inside(1.0 - r, 24.0) * Inside(r - 1.0 + alpha * (0.17 + 0.05 * stroke), 24.0);
    white = 0.6 * Inside(r - 0.92, 12.0);
    alpha = min(2.5 * alpha, 1.0);
#elif defined(LOOK_Puff) // a little cloud: five balls around a sixth, lit from above. It shrinks as it fades
    vec2 at = p / max(sqrt(alpha), 0.01);
    float fifth = (floor(0.796 * atan(at.y, at.x) + 5.0 * kind) + 0.5 - 5.0 * kind) / 0.796;
    vec3 outer = vec3((at - 0.54 * vec2(cos(fifth), sin(fifth))) / 0.46, 0.0), inner = vec3(at / 0.6, 0.0);
    float beyond = dot(outer, outer), away = length(at);
    outer.z = sqrt(max(1.0 - beyond, 0.0));
    inner.z = sqrt(max(1.0 - dot(inner, inner), 0.0));
    vec3 ball = 0.6 * inner.z + 0.12 > 0.46 * outer.z ? inner : outer;
    float above = smoothstep(-0.25, 0.75, 0.7 * ball.y - 0.3 * ball.x + 0.35 * ball.z + 0.3 * at.y);
    cover = max(clamp((1.0 - beyond) / max(fwidth(beyond), 0.01), 0.0, 1.0), Inside(0.6 - away, 24.0));
    vec3 smoke = mix(shown * vec3(0.74, 0.64, 0.8), mix(shown, vec3(1.0), 0.35), above);
#ifdef BURNING // the yellower, the hotter, and above all what is near
    float heat = clamp(shown.r - shown.b, 0.0, 1.0), glow = heat - 0.3 + 0.8 * near - 0.35 * away * away + 0.45 * above;
    vec3 fire = mix(vec3(1.0, 0.32, 0.14), vec3(1.0, 0.52, 0.13), smoothstep(0.35, 0.75, glow));
    fire = mix(fire, vec3(1.0, 0.76, 0.24), smoothstep(0.8, 1.2, glow));
    fire = mix(fire, vec3(1.0, 0.93, 0.6), smoothstep(1.25, 1.6, glow));
    smoke = mix(smoke, fire, smoothstep(0.15, 0.35, heat));
#endif
    shown = smoke;
    alpha = 1.0;
#elif defined(LOOK_Dust) // three soft heaps side by side, through which one sees the floor
    float lean = 0.3 * (kind - 0.5), heap = 0.6 - length(p - vec2(lean, -0.05));
    heap = max(heap, max(0.42 - length(p - vec2(0.5, -0.2 + lean)), 0.42 - length(p + vec2(0.5, 0.2 + lean))));
    cover = smoothstep(0.0, 0.3, heap) * smoothstep(-0.7, -0.35, p.y);
    shown *= mix(vec3(0.86, 0.8, 0.92), vec3(1.05), smoothstep(-0.3, 0.35, p.y));
#elif defined(LOOK_Plus)
    float depth = min(0.36 - min(q.x, q.y), 1.0 - max(q.x, q.y));
    cover = Inside(depth, 14.0);
    white = 0.6 * Inside(depth - 0.14, 10.0);
#elif defined(LOOK_Chip) // folded in the middle
    cover = Inside(1.0 - max(q.x, q.y), 10.0);
    shown *= mix(vec3(0.74, 0.7, 0.84), vec3(1.1), Inside(p.x + 0.4 * p.y + 0.1, 5.0));
#elif defined(LOOK_Disc) // a little hollow, as petals are
    shown *= mix(vec3(0.84, 0.8, 0.92), vec3(1.06), smoothstep(-0.5, 0.5, p.y + 0.3 * p.x));
#elif defined(LOOK_Gust) // along +x
    vec4 seen = vec4(shown, 0.4 * Inside(0.45 * (p.x + 1.0) - q.y, 6.0) * Inside(0.5 - p.x, 4.0) * (0.5 + 0.5 * p.x));
    Blow(-0.3, 0.42, shown, seen);
    Blow(0.28, 0.62, shown, seen);
    Blow(0.97, 0.86, shown, seen);
    shown = seen.rgb;
    cover = seen.a;
#elif defined(LOOK_Burst) // a star, every second spike a long one
    float turn = atan(p.y, p.x) * 1.2732 + 12.0 * kind, spike = mod(floor(turn + 0.5), 8.0), reach = mod(spike, 2.0) < 0.5 ? 0.8 + 0.2 * Odd(spike) : 0.56;
    float rim = 1.0 / mix(1.0 / reach, 3.0, 2.0 * abs(turn - floor(turn + 0.5)));
    vec4 seen = Painted(0.42 * (rim - r), 0.5 * max(0.34 - r, 0.0), tint);
#elif defined(LOOK_Rays) // of a sun
    float turn = atan(p.y, p.x) * 1.91 + 12.0 * kind, ray = floor(turn + 0.5), reach = mod(ray, 2.0) < 0.5 ? 0.98 : 0.8;
    float depth = max(0.42 - r, r > 0.46 ? min(0.3 * (1.0 - (r - 0.46) / (reach - 0.46)) - 0.52 * r * abs(turn - ray), 4.0 * (r - 0.46)) : -1.0);
    vec4 seen = Painted(depth, 0.0, tint);
#elif defined(LOOK_Cough) // by turns a star, three flames, and a hoop with a flame through it
    vec2 at = vec2(p.x + 1.0, p.y);
    float depth = 0.22 - length(at - vec2(0.2, 0.0));
    if (kind < 0.33) {
        vec2 way = at - vec2(0.85, 0.0);
        float turn = atan(way.y, way.x) * 1.2732 + 40.0 * kind, spike = mod(floor(turn + 0.5), 8.0), reach = mod(spike, 2.0) < 0.5 ? 0.85 + 0.3 * Odd(spike) : 0.58;
        depth = 0.45 * (1.0 / mix(1.0 / reach, 3.2, 2.0 * abs(turn - floor(turn + 0.5))) - length(way));
    } else if (kind < 0.67) {
        for (int i = -1; i <= 1; i++) {
            vec2 way = Turned(at, 0.62 * float(i));
            float along = clamp(way.x / (i == 0 ? 1.95 : 1.2 + 0.3 * Odd(float(i))), 0.0, 1.0);
            depth = max(depth, 0.34 * sin(3.14 * pow(along, 0.65)) - abs(way.y + 0.12 * float(i) * along * along));
        }
    } else {
        float along = clamp(at.x / 1.9, 0.0, 1.0);
        depth = max(0.15 - 0.6 * abs(length(vec2(1.9 * (at.x - 0.62), at.y)) - 0.78), 0.26 * sin(3.14 * pow(along, 0.6)) - q.y);
    }
    vec4 seen = Painted(depth, 0.0, tint);
#elif defined(LOOK_Crack) // jagged spikes, the middle ones longest
    vec2 at = vec2(p.x + 0.7, p.y);
    float away = length(at), turn = atan(at.y, at.x) / 0.66 + 1.3 * (abs(fract(1.9 * away + kind) - 0.5) - 0.25) * smoothstep(0.2, 0.6, away);
    float spike = floor(turn + 0.5), reach = max(1.68 - 0.36 * abs(spike), 0.3) * (0.8 + 0.2 * Odd(spike));
    float depth = 0.6 * min(away, 0.7) * (1.0 - away / reach - 0.85 * abs(turn - spike)) + 0.2 * smoothstep(0.5, 0.0, away);
    vec4 seen = Painted(depth, 0.12 - 0.3 * away, tint);
#elif defined(LOOK_Needle) // and a thin spark across its root
    vec2 at = vec2(p.x + 1.0, p.y);
    float depth = max(0.3 * min(at.x / 0.2, (2.0 - at.x) / 1.8) - q.y, 0.26 * (1.0 - q.y) - 4.0 * abs(at.x - 0.2));
    vec4 seen = Painted(depth, 0.1, tint);
#elif defined(LOOK_Splash) // leaves and drops
    vec2 at = vec2(p.x + 0.7, p.y);
    float depth = 0.28 - length(at), vein = 0.0;
    for (int i = -2; i <= 2; i++) {
        float odd = Odd(float(i)), size = i == 0 ? 1.0 : 0.6 + 0.15 * odd;
        vec2 way = Turned(at, 0.5 * float(i) + 0.1 * odd - 0.05);
        float along = (way.x - 0.3) / (1.35 * size);
        if (along < 0.0 || along > 1.0) continue;
        float wide = i % 2 == 0 ? 0.27 * sin(3.14 * pow(along, 0.8)) : 0.45 * along * sqrt(1.0 - along);
        depth = max(depth, size * wide - abs(way.y));
        if (i % 2 == 0) vein = max(vein, smoothstep(0.035, 0.015, abs(way.y)) * smoothstep(0.9, 0.8, along));
    }
    vec4 seen = Painted(depth, 0.1 - 0.3 * at.x, tint);
    seen.rgb = mix(seen.rgb, vec3(1.0), 0.7 * vein);
#elif defined(LOOK_Fan) // of cards
    vec2 at = vec2(p.x + 0.8, p.y);
    vec4 seen = vec4(0.0);
    for (int i = -2; i <= 2; i++) {
        vec2 card = abs(Turned(at, 0.34 * float(i)) - vec2(1.0 + 0.1 * Odd(float(i)), 0.0));
        float depth = min(0.58 - card.x, 0.32 - card.y) - 0.2 * (1.0 - tint.a), pip = 0.2 - card.x * 0.7 - card.y;
        vec3 face = mix(vec3(1.0), i % 2 == 0 ? tint.rgb : vec3(1.0, 0.75, 0.2), smoothstep(0.0, 0.04, pip));
        seen = mix(seen, vec4(mix(tint.rgb * vec3(0.4, 0.3, 0.5), face, smoothstep(0.05, 0.09, depth)), 1.0), smoothstep(0.0, 0.04, depth));
    }
#elif defined(LOOK_Curl) // two on one stem, as of cold breath
    vec2 at = vec2(p.x + 1.0, q.y);
    float size = p.y > 0.0 ? 0.52 : 0.4;
    vec2 way = (at - vec2(0.9 + size, size)) / size;
    float away = length(way), turn = 0.5 - atan(way.x, way.y) / 6.283, lap = floor(2.0 * away - turn + 0.5), wide = 0.5 * (lap + turn);
    float depth = lap >= 0.0 && wide < 1.0 ? size * (0.27 * wide - abs(away - wide)) : -1.0;
    depth = max(depth, min(0.14 * min(at.x, 1.0) - at.y, 1.0 + size - at.x));
    vec4 seen = Painted(1.5 * depth, 0.05, tint);
#elif defined(LOOK_Hoops) // of air, one behind the other
    vec2 at = vec2(p.x + 1.0, p.y);
    float depth = -1.0;
    for (int i = 0; i < 3; i++) {
        float size = 0.82 - 0.24 * float(i);
        depth = max(depth, 0.05 + 0.12 * size - abs(length(vec2(2.4 * (at.x - 0.45 - 0.55 * float(i)), at.y)) - size));
    }
    vec4 seen = Painted(1.5 * depth, 0.12 * p.y, tint);
#endif
#ifdef PAINTED
    float light = 0.7 * tint.a * pow(max(1.0 - length(p + vec2(0.15, 0.0)), 0.0), 1.5);
    cover = seen.a + light * (1.0 - seen.a);
    shown = mix(mix(tint.rgb, vec3(1.0), 0.35), seen.rgb, seen.a / max(cover, 0.001));
    alpha = 1.0;
#endif
    pixel = vec4(mix(shown, vec3(1.0), white), min(cover, 1.0) * alpha);
}
#endif
