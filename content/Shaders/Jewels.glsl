// What jewels are made of, by a gloss that Finish doesn't know: 2.25 is polished gold, 2.5 pearl, 3 cut stone.
// The driver works all of them out for every vertex, whatever that is made of, so they do without what is dear.
#ifdef VERTEX
vec3 Towards(vec3 from, vec3 to, float share) { return from + share * (to - from); }
// Deep brown and pale yellow lie side by side, and wander as one walks past. Large level tops would look like wood in brown.
vec3 Gold(vec3 own, vec3 n, vec3 way) {
    float band = Wave(vec2(dot(way, vec3(0.637, 1.114, -0.477)))).x;
    vec3 deep = Towards(vec3(0.74, 0.64, 0.6), vec3(0.94, 0.92, 0.86), Rise(0.75, 0.95, n.y));
    vec3 shown = own * Towards(deep, vec3(1.02, 1.08, 1.08), Rise(-0.65, -0.05, band));
    return Towards(shown, vec3(1.05, 0.98, 0.76), 0.85 * Rise(0.62, 0.91, band));
}
// Bright on top and dark below, with one small highlight that is seen from everywhere, and all colours towards the rim.
vec3 Pearl(vec3 own, vec3 n, vec3 way, vec3 toEye, float edge) {
    float shiny = clamp(dot(n, normalize(toEye + 0.5 * ToSun + vec3(0.0, 0.4, 0.0))), 0.0, 1.0), spot = shiny * shiny;
    vec3 shown = own * Towards(vec3(0.6, 0.48, 0.68), vec3(0.94, 0.89, 0.88), Rise(0.13, 0.67, shiny));
    shown *= Towards(vec3(1.0), vec3(0.62, 0.72, 0.84), Rise(0.0, 0.2, -way.y)); // there it mirrors the floor
    vec2 hues = Wave(1.273 * edge + 0.318 * n.y + vec2(0.25, 0.584)); // the third is what these two leave
    shown *= 1.0 + Rise(0.27, 0.53, edge) * (0.02 + 0.18 * vec3(hues, -hues.x - hues.y));
    spot *= spot * spot;
    spot *= spot * spot;
    spot *= spot * spot;
    return Towards(shown, vec3(1.1), min(0.2 * Rise(0.83, 0.97, shiny) + 0.8 * spot, 1.0));
}
// Deep, clear and bright facets lie side by side, and light gathers in the lower ones. Where it leaves a facet it comes from
// somewhere else in the stone, so that flashes as one walks past.
vec3 Stone(vec3 own, vec3 n, vec3 way, out float flash) {
    vec2 waves = Wave(vec2(dot(way.xy, vec2(1.432, 0.955)), dot(way.yz, vec2(-0.796, 1.273))));
    float fire = 0.5 + 0.5 * waves.x * waves.y;
    flash = Rise(0.73, 0.87, fire);
    vec3 shown = Towards(0.8 * own * own, 0.2 + 0.8 * own, Rise(0.24, 0.61, fire)) + 0.3 * clamp(-n.y, 0.0, 1.0) * own;
    return Towards(shown, 0.6 + 0.4 * own, flash);
}
vec3 FinishJewel(vec3 world, vec3 n, inout vec3 albedo) {
    vec3 own = albedo, added = Finish(world, n, albedo), toEye = normalize(Eye - world);
    float gloss = 4.0 * traits.x - 1.0, frontal = dot(n, toEye), flash;
    vec3 way = 2.0 * frontal * n - toEye;
    vec3 gold = Gold(own, n, way), pearl = Pearl(own, n, way, toEye, 1.0 - clamp(frontal, 0.0, 1.0)), stone = Stone(own, n, way, flash);
    vec3 jewel = gloss < 2.3 ? gold : gloss < 2.8 ? pearl : stone;
    bool isJewel = gloss > 2.1;
    albedo = isJewel ? jewel : albedo;
    return isJewel ? vec3(gloss < 2.8 ? 0.0 : 0.08 * flash) : added;
}
#endif
