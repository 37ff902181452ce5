// What all shaders of the scene begin with: the vertex of a mesh, and where it is in the world.
uniform vec3 Eye;
uniform float Time;
// As good as a sine of so many whole turns, and a fraction of its cost.
vec2 Wave(vec2 turns) {
    vec2 side = 2.0 * fract(turns) - 1.0;
    return 4.0 * side * (abs(side) - 1.0);
}
// An even step from 0 to 1, for half of what a smooth one costs.
float Rise(float from, float to, float x) { return clamp((x - from) / (to - from), 0.0, 1.0); }
#ifdef ON_FLOOR
uniform sampler2D FloorHeights; // seen from above, 64 steps a metre; _ST leads there from x and z of the world
uniform vec4 FloorHeights_ST;
float FloorAt(ivec2 texel) {
    return texelFetch(FloorHeights, clamp(texel, ivec2(0), textureSize(FloorHeights, 0) - 1), 0).r * 255.0 / 64.0;
}
// The height of what is there within so many metres above and below, and how much of it there is.
vec2 FloorNear(vec3 world, float reach) {
    vec2 texel = world.xz * FloorHeights_ST.xy + FloorHeights_ST.zw - 0.5, share = fract(texel), found = vec2(0.0, 1e-4);
    for (int i = 0; i < 4; i++) {
        ivec2 corner = ivec2(i & 1, i >> 1);
        float above = FloorAt(ivec2(floor(texel)) + corner) - world.y;
        vec2 near = mix(1.0 - share, share, vec2(corner));
        if (abs(above) < reach) found += vec2(above, 1.0) * near.x * near.y;
    }
    return vec2(world.y + found.x / found.y, found.y);
}
#endif
#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 traits; // gloss, unlit, team, and the index of a bone over 255
layout(location = 4) in vec2 texturePlace;
uniform mat4 WorldToClip;
invariant gl_Position;

// The own colour of the vertex, or its team's.
vec3 InTeam(vec4 team) { return color.rgb * mix(vec3(1.0), team.rgb, traits.z); }

#ifdef BONES
uniform vec4 Bones[96];
#ifndef WearsNoSkirt
uniform vec4 Skirt[3]; // its bone, with radius and height of its waist; and over each leg the way there, and how far it lifts
vec4 OverLegs(vec4 local) {
    vec2 outward = position.xz * inversesqrt(max(dot(position.xz, position.xz), 1e-6));
    vec2 over = smoothstep(-0.4, 0.9, vec2(dot(outward, Skirt[1].xy), dot(outward, Skirt[2].xy)));
    float lift = max(over.x * Skirt[1].z, over.y * Skirt[2].z) * smoothstep(0.0, 0.1, Skirt[0].z - position.y);
    vec2 arm = vec2(dot(local.xz, outward), local.y) - local.w * Skirt[0].yz;
    // As good as sine and cosine up to a right angle, and a fraction of their cost.
    float square = lift * lift, sine = lift * (1.0 - square * (0.1655 - 0.0076 * square)), fall = square * (0.5 - 0.0387 * square);
    vec2 lifted = sine * vec2(-arm.y, arm.x) - fall * arm;
    return local + vec4(outward * lifted.x, lifted.y, 0.0).xzyw;
}
#endif
vec3 InWorldBy(int bone, vec4 local) {
    return vec3(dot(Bones[3 * bone], local), dot(Bones[3 * bone + 1], local), dot(Bones[3 * bone + 2], local));
}
vec3 InWorld(vec4 local) {
    float bone = floor(traits.w * 255.0 + 0.5);
#ifndef WearsNoSkirt
    if (bone == Skirt[0].x) local = OverLegs(local);
#endif
    return InWorldBy(int(bone), local);
}
#else
uniform mat4 ToWorld;
vec3 InWorld(vec4 local) { return (ToWorld * local).xyz; }
#endif

#ifdef ON_FLOOR
// A mark lies on the floor, whatever that does below it, but ends where that drops or rises to another storey.
float onFloor; // how much of the floor around the vertex belongs to the mark's storey
vec4 ground;   // the place on it where the vertex was laid, and 0 if it hovers
float rise;    // of the floor from the mark's middle to there, or across that way
// How high the floor is below the middle, and that way from there, where it may have bent on its way. What hovers stays level.
vec2 FloorFrom(vec3 middle, vec2 way) {
    vec2 found = FloorNear(middle, 0.5);
    float below = found.x;
    onFloor = 1.0;
    ground.w = step(0.01, found.y);
    if (ground.w < 0.5) return middle.yy;
    float steps = ceil(clamp(length(way) / 0.4, 1.0, 6.0)), reach = 0.12 + 0.6 * length(way) / steps;
    for (float i = 1.0; i <= steps && onFloor > 0.01; i++) {
        found = FloorNear(vec3(middle.x + way.x * i / steps, found.x, middle.z + way.y * i / steps), reach);
        onFloor = found.y;
    }
    return vec2(below, found.x);
}
float sinks = 0.0; // by so many metres a stiff mark may be below the floor
#ifdef STIFF
#ifndef HalfPlate
#define HalfPlate 1.5 // metres
#define Leaning 1.0   // 0 stays level on a slope
#endif
// One that is stiff would be dented where the floor bends: it leans as that does on the whole.
float PlaneAt(vec3 middle, vec2 way) {
    vec2 leans = vec2(0.0), above = vec2(0.0, 1.0);
    for (int i = 0; i < 4; i++) {
        float turn = 0.7854 * float(i);
        vec2 side = vec2(cos(turn), sin(turn)), there = FloorFrom(middle, HalfPlate * side);
        float has = step(0.5, onFloor), rises = has * (there.y - there.x);
        there = FloorFrom(middle, -HalfPlate * side);
        float hasOther = step(0.5, onFloor), otherRises = hasOther * (there.y - there.x);
        leans += side * (rises - otherRises) / max(has + hasOther, 1.0) / (2.0 * HalfPlate);
        above += vec2(rises + otherRises, has + hasOther);
        sinks = max(sinks, abs(rises + otherRises) * has * hasOther);
    }
    sinks += (1.0 - Leaning) * length(leans) * HalfPlate;
    return above.x / above.y + Leaning * dot(leans, way);
}
#endif
vec3 WorldPosition() {
    vec3 world = InWorld(vec4(position, 1.0)), middle = InWorld(vec4(0.0, 0.0, 0.0, 1.0));
    vec2 way = world.xz - middle.xz;
#ifdef STIFF
    float plane = PlaneAt(middle, way);
#endif
    vec2 floors = FloorFrom(middle, way);
    ground.xyz = vec3(world.x, floors.y, world.z);
    vec2 across = FloorNear(vec3(middle.x - way.y, floors.x, middle.z + way.x), 0.5);
    rise = max(abs(floors.y - floors.x), across.y > 0.01 ? abs(across.x - floors.x) : 0.0);
#ifdef STIFF
    return vec3(world.x, world.y - middle.y + floors.x + plane, world.z);
#else
    return vec3(world.x, world.y - middle.y + ground.y, world.z);
#endif
}
float BelowWater(vec3 world) { return -1.0; } // it floats
// A little nearer, or it would flicker where the floor bends.
void Show(vec3 world) { gl_Position = WorldToClip * vec4(mix(world, Eye, 0.01), 1.0); }
#else
const float onFloor = 1.0;
uniform float WaterHeight;
float BelowWater(vec3 world) { return WaterHeight - world.y; }
vec3 WorldPosition() { return InWorld(vec4(position, 1.0)); }
void Show(vec3 world) { gl_Position = WorldToClip * vec4(world, 1.0); }
#endif
// What grows or hangs sways, to half a metre where its alpha is least. The wind runs over the level in waves; what is to keep
// its shape tells one place for all of it.
vec3 InWind(vec3 world, vec2 place) {
    float along = dot(place, vec2(0.08, 0.056));
    vec2 waves = Wave(vec2(along, 2.3 * along) - Time * vec2(0.382, 0.6525));
    float far = 0.5 * (1.0 - color.a) * step(0.002, color.a), aside = waves.x + 0.5 * waves.y;
    return world + far * vec3(aside, 0.3 * aside * aside, 0.6 * waves.y);
}
vec3 WorldNormal() { return normalize(InWorld(vec4(normal, 0.0))); }
// At the same place in the picture, but this many metres nearer.
void ShowNearer(vec3 world, float metres) {
    float away = distance(Eye, world);
    Show(mix(world, Eye, min(metres / away, 0.7)));
}
uniform vec3 LocalCharacterPos, ToCloseEnemy; // from him; nothing without one
#define BETWEEN out
#else
#define BETWEEN in
out vec4 pixel;
#ifdef ON_FLOOR
// How much of the floor is there where a point of a solid was laid. Large shapes have too few vertices to end at its edge.
float FloorLeft(vec4 laid) {
    return laid.w < 0.5 ? 1.0 : smoothstep(0.3, 0.7, FloorNear(laid.xyz, 0.5).y);
}
#endif
float solid = 1.0; // the alpha that marks what has lost points, so that its pattern can be blurred
#ifdef CLOSE
uniform float ClearTo; // 0 for what is far away
// How much is left of what is close to the eye: nothing from this share of the distance on. A body goes as a whole
// if each point says how far the body reaches before it.
float Left(float end, float before) { return ((1.0 / gl_FragCoord.w - before) / max(ClearTo, 0.001) - end) / (1.0 - end); }
float Woven(vec2 place) { return fract(place.x * 0.5 + place.y * place.y * 0.75); }
// Leaves ever fewer points of each four, and then none: a single one would be seen as a dot.
void Thin(float left) {
    if (left < max(Woven(floor(gl_FragCoord.xy)), 0.25) + 0.12) discard;
    if (left < 1.0) solid = 0.5;
}
void Dissolve(float end, float before) { Thin(Left(end, before)); }
#else
float Left(float end, float before) { return 1.0; }
void Thin(float left) {}
void Dissolve(float end, float before) {}
#endif
#endif
