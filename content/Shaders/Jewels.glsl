// What jewels are made of, by a gloss that Finish doesn't know: 2.5 is pearl, 3 is cut stone.
#ifdef VERTEX
vec3 FinishJewel(vec3 world, vec3 n, inout vec3 albedo) {
    float gloss = 4.0 * traits.x - 1.0;
    if (gloss < 2.3) return Finish(world, n, albedo);
    vec3 toEye = normalize(Eye - world), own = albedo;
    if (gloss < 2.8) {
        float edge = 1.0 - clamp(dot(n, toEye), 0.0, 1.0);
        // Cream and rose with one soft highlight, which is seen from everywhere, and warm from the floor below. All of it
        // changes slowly across the pearl, or the light would show its corners.
        float shiny = clamp(dot(n, normalize(toEye + 0.5 * ToSun + vec3(0.0, 0.4, 0.0))), 0.0, 1.0);
        albedo *= mix(vec3(0.5, 0.38, 0.5), vec3(0.9, 0.81, 0.83), smoothstep(0.0, 0.75, shiny));
        albedo = mix(albedo, vec3(1.05, 0.69, 0.6), smoothstep(0.25, 0.85, edge) * smoothstep(0.0, -0.7, n.y));
        albedo = mix(albedo, vec3(1.1), 0.25 * smoothstep(0.75, 1.0, shiny) + 0.7 * pow(shiny, 50.0));
        return vec3(0.0);
    }
    // Light leaves a facet from somewhere else in the stone, so it flashes as one walks past.
    vec3 way = reflect(-toEye, n);
    float fire = 0.5 + 0.5 * sin(9.0 * way.x + 6.0 * way.y) * sin(8.0 * way.z - 5.0 * way.y), flash = smoothstep(0.7, 0.9, fire);
    // Deep, clear and bright facets lie side by side, and light gathers in the lower ones.
    albedo = mix(own * (0.6 + 0.25 * own), mix(own, vec3(1.0), 0.4), smoothstep(0.2, 0.7, fire)) + 0.35 * own * clamp(-n.y, 0.0, 1.0);
    albedo *= mix(vec3(1.0), 0.95 + 0.34 * cos(8.0 * way.x - 6.0 * way.z + vec3(0.0, 2.1, 4.2)), smoothstep(0.35, 0.6, fire));
    albedo = mix(albedo, vec3(1.0), 0.9 * flash);
    return vec3(0.3 * flash);
}
#endif
