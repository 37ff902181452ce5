// What jewels are made of, by a gloss that Finish doesn't know: 2.25 is polished gold, 2.5 pearl, 3 cut stone.
#ifdef VERTEX
vec3 FinishJewel(vec3 world, vec3 n, inout vec3 albedo) {
    float gloss = 4.0 * traits.x - 1.0;
    if (gloss < 2.1) return Finish(world, n, albedo);
    vec3 toEye = normalize(Eye - world), own = albedo, way = reflect(-toEye, n);
    if (gloss < 2.3) {
        // Deep brown and pale yellow lie side by side, and wander as one walks past. Large level tops would look like wood in brown.
        float band = sin(7.0 * way.y + 4.0 * way.x - 3.0 * way.z);
        albedo = mix(own * mix(vec3(0.74, 0.64, 0.6), vec3(0.94, 0.92, 0.86), smoothstep(0.7, 1.0, n.y)), own * vec3(1.02, 1.08, 1.08), smoothstep(-0.8, 0.1, band));
        albedo = mix(albedo, vec3(1.05, 0.98, 0.76), 0.85 * smoothstep(0.55, 0.98, band));
        return vec3(0.0);
    }
    if (gloss < 2.8) {
        float edge = 1.0 - clamp(dot(n, toEye), 0.0, 1.0);
        // Bright on top and dark below, with one small highlight that is seen from everywhere, and all colours towards the rim.
        float shiny = clamp(dot(n, normalize(toEye + 0.5 * ToSun + vec3(0.0, 0.4, 0.0))), 0.0, 1.0);
        albedo *= mix(vec3(0.6, 0.48, 0.68), vec3(0.94, 0.89, 0.88), smoothstep(0.0, 0.8, shiny));
        albedo *= mix(vec3(1.0), vec3(0.62, 0.72, 0.84), smoothstep(0.05, -0.25, way.y)); // there it mirrors the floor
        vec3 nacre = 0.5 + 0.5 * cos(8.0 * edge + 2.0 * n.y + vec3(0.0, 2.1, 4.2));
        albedo *= mix(vec3(1.0), 0.84 + 0.36 * nacre, smoothstep(0.2, 0.6, edge));
        albedo = mix(albedo, vec3(1.1), min(0.2 * smoothstep(0.8, 1.0, shiny) + 0.8 * pow(shiny, 60.0), 1.0));
        return vec3(0.0);
    }
    // Light leaves a facet from somewhere else in the stone, so it flashes as one walks past.
    float fire = 0.5 + 0.5 * sin(9.0 * way.x + 6.0 * way.y) * sin(8.0 * way.z - 5.0 * way.y), flash = smoothstep(0.7, 0.9, fire);
    // Deep, clear and bright facets lie side by side, and light gathers in the lower ones.
    albedo = mix(own * own * 0.8, mix(own, vec3(1.0), 0.2), smoothstep(0.15, 0.7, fire)) + 0.3 * own * clamp(-n.y, 0.0, 1.0);
    albedo = mix(albedo, mix(own, vec3(1.0), 0.6), flash);
    return vec3(0.08 * flash);
}
#endif
