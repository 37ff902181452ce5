// The cone in which the player aims, as one shape. It follows the floor before him up ramps, goes on at its height over
// what leads down, and ends at walls.
#include "Vertex.glsl"
uniform float AimConeEnabled, AimConeRotation;
uniform vec2 AimConeSize;     // as wide as long for 30 degrees
uniform vec3 AimConePosition; // halfway, and as high as the hero's middle
uniform vec4 AimConeColor;
uniform float AimConeBeyond; // metres at its end, beyond whom it aims at
const vec3 Ink = vec3(0.133, 0.102, 0.267);
const vec2 Cells = vec2(6.0, 24.0); // of its model, across and along
uniform sampler2D AimConeEnds; // at walls, from its left to its right, as a share of its length
BETWEEN vec2 fromTip;                // beside and ahead, in lengths of it
BETWEEN float across;
flat BETWEEN vec4 coneEdge; // with its length, and how much of it shows
flat BETWEEN vec4 coneColor;
flat BETWEEN float firstSeen; // how far ahead the floor comes into view over the hero's head

#ifdef VERTEX
float FloorAbout(vec2 place) { return FloorAt(ivec2(place * FloorHeights_ST.xy + FloorHeights_ST.zw)); }
// How much higher the floor is there, but for walls and edges. A step on the steepest slope passes three texels at most.
float Bend(vec2 place, float before) {
    float above = FloorAbout(place) - before;
    return abs(above) < 0.36 ? above : 0.0;
}

void main() {
    vec2 ahead = -vec2(sin(radians(AimConeRotation)), cos(radians(AimConeRotation)));
    float reach = max(AimConeSize.y, 0.01), opening = radians(min(15.0 * AimConeSize.x / reach, 180.0));
    coneEdge = vec4(cos(opening), sin(opening), reach, AimConeEnabled);
    coneColor = AimConeColor;
    float turn = 2.0 * opening * position.x / Cells.x, away = 1.01 * position.z / Cells.y;
    across = position.x / Cells.x + 0.5;
    fromTip = away * vec2(sin(turn), cos(turn));

    // Along its middle never lower than before: it would break where something leads down.
    vec2 tip = AimConePosition.xz - 0.5 * reach * ahead;
    vec3 world = vec3(tip.x, AimConePosition.y - 1.0, tip.y);
    vec2 floorBelow = FloorNear(world, 0.5); // at an edge, not what is below that; but he may jump
    world.y = floorBelow.y > 0.01 ? floorBelow.x : FloorNear(world, 2.0).x;
    const float crown = 2.2;
    firstSeen = distance(Eye.xz, tip) * crown / max(Eye.y - world.y - crown, 0.1);
    float steps = ceil(max(away * reach, 0.01) / 0.35);
    for (float i = 0.0; i < steps; i++) {
        world.xz += away * reach / steps * ahead;
        world.y += max(Bend(world.xz, world.y), 0.0);
    }
    // From there it leans as the floor does to both sides.
    vec2 end = tip + mat2(ahead.y, -ahead.x, ahead) * fromTip * reach, aside = end - world.xz;
    float below = FloorAbout(world.xz), beside = below;
    for (float i = 1.0; i <= 8.0; i++) beside += Bend(world.xz + aside * i / 8.0, beside);
    float texel = FloorAbout(end); // it would wave from one to the next
    world = vec3(end.x, world.y + beside - below + FloorNear(vec3(end.x, texel, end.y), 0.36).x - texel, end.y);
    ShowNearer(world, 0.45); // steps stand out of their slope; bodies are drawn later
}
#else
void main() {
    // A row of pointed chevrons that ends where the shots do, and before the feet of whoever they hit. They are broader
    // with a broader aim, and about as large in the picture far from the hero as near him.
    const float toEye = 5.5, bend = 0.9, spacing = 0.21;
    float aside = abs(fromTip.x) * coneEdge.z, away = fromTip.y * coneEdge.z + bend * aside + toEye;
    float middle = exp(spacing * (floor(log(away) / spacing) + 0.5)), place = middle - toEye;
    float wide = clamp(0.45 * place * coneEdge.y / coneEdge.x, 0.035 * middle, 0.075 * middle);
    float left = textureLod(AimConeEnds, vec2(0.5), 0.0).r * coneEdge.z;
    left = min(left, coneEdge.z - AimConeBeyond) - place;
    float thick = 0.03 * middle * mix(1.0, 0.4, min(aside / wide, 1.0));
    float depth = thick - length(vec2(bend + 0.45, 1.0 / (bend + 0.45)) * vec2(max(aside - wide, 0.0), away - middle));
    float point = fwidth(fromTip.y) * coneEdge.z, inside = clamp(depth / point + 0.5, 0.0, 1.0);
    float cover = inside * step(max(1.5, firstSeen), place) * step(0.0, left) * coneEdge.w;
    cover *= step(length(fromTip), textureLod(AimConeEnds, vec2(across, 0.5), 0.0).r);
    float rim = 1.0 - clamp((depth - 0.008 * middle) / point + 0.5, 0.0, 1.0); // without it, it would be lost on pale floors
    pixel = vec4(mix(coneColor.rgb, Ink, rim), cover * coneColor.a);
}
#endif
