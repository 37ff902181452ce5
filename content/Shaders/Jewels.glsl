// What jewels are made of, by a gloss that Finish doesn't know: 2.5 is pearl, 3 is cut stone.
#ifdef VERTEX
vec3 FinishJewel(vec3 world, vec3 n, inout vec3 albedo) {
    float gloss = 4.0 * traits.x - 1.0;
    if (gloss < 2.3) return Finish(world, n, albedo);
    vec3 toEye = normalize(Eye - world), between = normalize(ToSun + toEye), own = albedo;
    float frontal = clamp(dot(n, toEye), 0.0, 1.0), edge = 1.0 - frontal, sunny = clamp(dot(n, between), 0.0, 1.0);
    if (gloss < 2.8) {
        // Its layers shimmer in all colours, one after the other from where one looks straight at it to its rim. All of it
        // changes slowly across the pearl, or the light would show its corners.
        float sunward = 0.5 + 0.5 * dot(n, ToSun);
        vec3 nacre = 0.5 + 0.5 * cos(5.2 * edge - 2.4 * sunward + vec3(1.6, 3.9, 5.6));
        albedo *= mix(vec3(0.86, 0.95, 1.12), vec3(0.95, 0.98, 1.0), smoothstep(0.2, 0.8, sunward)) * (0.72 + 0.16 * nacre);
        albedo = mix(albedo, vec3(0.8, 0.78, 0.92), 0.5 * edge * edge);
        return vec3(0.06, 0.05, 0.04) * smoothstep(0.75, 1.0, sunny) + 0.15 * smoothstep(0.93, 1.0, sunny);
    }
    // Light leaves a facet from somewhere else in the stone, so it flashes as one walks past.
    vec3 way = reflect(-toEye, n);
    float fire = 0.5 + 0.5 * sin(9.0 * way.x + 6.0 * way.y) * sin(8.0 * way.z - 5.0 * way.y), flash = smoothstep(0.7, 0.9, fire);
    // Deep, clear and bright facets lie side by side, and light gathers in the lower ones.
    albedo = mix(own * (0.3 + 0.45 * own), mix(own, vec3(1.0), 0.4), smoothstep(0.2, 0.7, fire)) + 0.35 * own * clamp(-n.y, 0.0, 1.0);
    albedo *= mix(vec3(1.0), 0.95 + 0.34 * cos(8.0 * way.x - 6.0 * way.z + vec3(0.0, 2.1, 4.2)), smoothstep(0.35, 0.6, fire));
    albedo = mix(albedo, vec3(1.0), 0.9 * flash);
    return vec3(0.3 * flash);
}
#endif
