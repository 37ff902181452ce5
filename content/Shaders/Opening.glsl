// An arch between the eye and the player's hero opens about him, and about an enemy close before him, with a soft edge.
// It is drawn twice: with OPEN what is whole, as solid as ever; and with GLASS as well, after all figures, the edge, through
// which they are seen as a whole.
#ifdef OPEN
BETWEEN vec4 onSight;    // see OnSight; and how many metres it is before him, seen from above
flat BETWEEN vec4 sight; // metres to him; from there in the picture to that enemy, and how much farther away he is
#ifdef VERTEX
void PassSight(vec3 world) {
    vec3 enemy = LocalCharacterPos + ToCloseEnemy, onEnemy = OnSight(enemy);
    vec2 look = LocalCharacterPos.xz - Eye.xz, ahead = look / max(length(look), 1e-3);
    onSight = vec4(OnSight(world), dot(LocalCharacterPos.xz - world.xz, ahead));
    sight = vec4(vec3(1.0, onEnemy.xy / onEnemy.z) * distance(LocalCharacterPos, Eye), dot(ToCloseEnemy.xz, ahead));
}
#else
// How much of it is left there. What comes from beyond them ends within two metres before them.
float LeftBeside() {
    vec2 aside = onSight.xy / onSight.z * sight.x, enemy = sight.yz;
    float share = clamp(dot(aside, enemy) / max(dot(enemy, enemy), 0.01), 0.0, 1.0);
    aside -= enemy * share;
    aside.y -= clamp(aside.y, -0.5, 0.2); // they are taller than wide
    return max(smoothstep(1.0, 1.8, length(aside)), smoothstep(-2.0, -0.05, -onSight.w - sight.w * share));
}
// To be called last.
void Part(float left) {
#ifdef GLASS
    if (left <= 0.0 || left >= 1.0) discard;
    solid = left;
#else
    if (left < 1.0) discard;
#endif
}
#endif
#endif
