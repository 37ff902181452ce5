// What all shaders of the scene begin with: the vertex of a mesh, and where it is in the world.
uniform vec3 Eye;
uniform float Time;
#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 traits; // gloss, unlit, team, and the index of a bone over 255
layout(location = 4) in vec2 texturePlace;
uniform mat4 WorldToClip;
invariant gl_Position;

#ifdef BONES
uniform vec4 Bones[96];
vec3 InWorld(vec4 local) {
    int row = 3 * int(traits.w * 255.0 + 0.5);
    return vec3(dot(Bones[row], local), dot(Bones[row + 1], local), dot(Bones[row + 2], local));
}
#else
uniform mat4 ToWorld;
vec3 InWorld(vec4 local) { return (ToWorld * local).xyz; }
#endif

vec3 WorldPosition() { return InWorld(vec4(position, 1.0)); }
vec3 WorldNormal() { return normalize(InWorld(vec4(normal, 0.0))); }
void Show(vec3 world) { gl_Position = WorldToClip * vec4(world, 1.0); }
// At the same place in the picture, but this many metres nearer.
void ShowNearer(vec3 world, float metres) {
    float away = distance(Eye, world);
    Show(mix(world, Eye, min(metres / away, 0.7)));
}
#define BETWEEN out
#else
#define BETWEEN in
out vec4 pixel;
#ifdef CLOSE
uniform float ClearTo;
// How much is left of what is close to the eye: nothing from this share of the distance on. A body goes as a whole
// if each point says how far the body reaches before it.
float Left(float end, float before) { return ((1.0 / gl_FragCoord.w - before) / ClearTo - end) / (1.0 - end); }
float Woven(vec2 place) { return fract(place.x * 0.5 + place.y * place.y * 0.75); }
// Leaves ever fewer points of a fine pattern.
void Dissolve(float end, float before) {
    vec2 place = floor(gl_FragCoord.xy);
    float threshold = 0.25 * Woven(floor(0.5 * place)) + Woven(place) + 0.03;
    if (Left(end, before) < threshold) discard;
}
#else
float Left(float end, float before) { return 1.0; }
void Dissolve(float end, float before) {}
#endif
#endif
