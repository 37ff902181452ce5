// Back faces, pushed out by _Amount. Moved away from the eye by _Behind widths, they show only around the whole. Where
// something stands near behind it, _Farthest says how many metres are too much. What would be in the floor is drawn up to
// _Lift metres nearer; with more than a few centimetres it needs a stencil that spares the body.
// A line of less than two points would break into dots; yet small pictures mustn't drown in ink, nor small figures: a
// _Fine line is drawn as thin as the figure is small, down to little more than one point.
// AWAY takes away what is there, so that something behind it can be drawn. BELOW_HEAD leaves out what would cover the head
// of the player's hero.
#include "Vertex.glsl"
uniform vec4 _OutlineColor;
uniform float _Own;  // how much of the line has the thing's own colour, darker
uniform float _UpTo; // how many metres from the eye the line ends, where it has faded into the thing
uniform float _Most; // how wide it gets, however close it is: in points of a picture 720 high
uniform float _Inner; // how much of its width is left between limbs, where these look towards the body's middle
uniform vec3 BodyMiddle, BodySize;
uniform float _Silhouette, _Amount, _Fine, _Behind, _Farthest, _Lift, PictureHeight, Foot, Opacity;
flat BETWEEN vec4 line;
#ifdef ON_FLOOR
BETWEEN vec4 laid; // see FloorLeft
#endif
#ifdef BELOW_HEAD
BETWEEN vec3 toPlace;
flat BETWEEN vec3 toHead;
#endif

#ifdef VERTEX
void main() {
    vec3 world = WorldPosition();
    float away = distance(Eye, world);
    line.rgb = mix(_OutlineColor.rgb, (0.45 + 0.3 * smoothstep(0.5, 1.0, away / _UpTo)) * color.rgb, _Own);
    line.a = _OutlineColor.a * Opacity * Opacity;
    float inWater = clamp(8.0 * BelowWater(world), 0.0, 1.0);
    float lens = length(vec3(WorldToClip[0].y, WorldToClip[1].y, WorldToClip[2].y));
    float least = max(1.0 - 0.6 * _Fine, 0.6) * clamp(4.3 / PictureHeight, 0.0058, 0.0076) * away / lens;
    float most = _Most * away / (360.0 * lens);
    float width = _Silhouette * clamp(_Amount * clamp(away / 8.0, 1.0, mix(2.2, 1.0, _Fine)), least, most);
    if (_Inner < 1.0) {
        vec3 look = (world - Eye) / away, side = WorldNormal(), outwards = (world - BodyMiddle) / (BodySize * BodySize + 0.01);
        side -= look * dot(side, look);
        outwards -= look * dot(outwards, look);
        float turned = dot(side, outwards) / max(length(side) * length(outwards), 1e-5);
        width *= mix(_Inner, 1.0, smoothstep(-0.6, -0.1, turned));
    }
    float behind = min(_Behind * width, _Farthest);
#ifdef BONES
    // Further down it would be behind the floor that a body stands on.
    behind = max(min(behind, (world.y - Foot - 0.28 * length(Bones[0].xyz)) * away / max(Eye.y - world.y, 0.05 * away)), -_Lift * (1.0 - inWater));
#endif
#ifdef ON_FLOOR
    laid = ground;
#endif
#ifdef BELOW_HEAD
    toPlace = world - Eye;
    toHead = LocalCharacterPos + vec3(0.0, 0.75, 0.0) - Eye;
#endif
    ShowNearer(world + WorldNormal() * width, -behind);
}
#else
void main() {
#ifdef BELOW_HEAD
    if (length(cross(toHead, normalize(toPlace))) < 0.5) discard;
#endif
    pixel = line;
#ifdef AWAY
    gl_FragDepth = 1.0;
#endif
#ifdef ON_FLOOR
    pixel.a *= FloorLeft(laid);
#endif
}
#endif
