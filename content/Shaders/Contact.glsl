// Darkens the floor where somebody stands, and hardly so in the sun, where his own shadow does that.
#include "Vertex.glsl"
#include "Light.glsl"
uniform vec4 _Color;
uniform float _InSun; // how much of it is left there
BETWEEN vec2 place;
BETWEEN vec4 tint;

#ifdef VERTEX
void main() {
#ifdef ON_FLOOR // many at once: the position is the foot, and the normal leads to the vertex
    vec3 foot = position, world = vec3(foot.x + normal.x, FloorFrom(foot, normal.xz).y, foot.z + normal.z);
    world.y += 0.045; // above the rugs and inlays, which would hide it
    place = texturePlace * 0.8;
#else
    vec3 foot = InWorld(vec4(0.0, 0.0, 0.0, 1.0)), world = WorldPosition();
    place = position.xz;
#endif
    tint = vec4(_Color.rgb, _Color.a * color.a * onFloor);
#ifdef SHADOWS
    float sun = 0.0;
    for (int i = 0; i < 4; i++) { // beyond his head, or he would shade himself
        vec3 way = ToSun * 2.4 + 0.3 * vec3(2 * (i & 1) - 1, 0, (i & 2) - 1);
        sun += 0.25 * InSun((WorldToShadow * vec4(foot + way, 1.0)).xyz * 0.5 + 0.5);
    }
    tint.a *= mix(1.0, _InSun, sun);
#endif
    // Outwards ever nearer, as the floor may bend there or have a lip; but not over the foot of what stands there.
    ShowNearer(world, 0.02 + 0.2 * dot(place, place));
}
#else
void main() {
    float away = length(place); // soft around him, and darkest right below his soles
    pixel = vec4(tint.rgb, tint.a * (0.8 - 0.8 * smoothstep(0.2, 0.8, away) + 0.6 - 0.6 * smoothstep(0.1, 0.45, away)));
}
#endif
