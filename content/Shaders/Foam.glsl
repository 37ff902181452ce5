// Foam around what stands or wades in the water of a level.
uniform sampler2D Stirred; // how far that is from there, and from the rings that run over the water
uniform vec4 Stirred_ST;
#ifndef VERTEX
float StirredAt(vec2 place) { return textureLod(Stirred, place * Stirred_ST.xy + Stirred_ST.zw, 0.0).r; }
// White, with torn edges.
float Crest(vec2 place, float stirred) {
    float torn = stirred + 0.03 * sin(9.0 * place.x + 4.0 * sin(5.0 * place.y) + 2.0 * Time);
    return 0.9 * clamp(25.0 * torn - 1.2, 0.0, 1.0) * clamp(4.6 - 20.0 * torn, 0.0, 1.0);
}
vec3 WithCrest(vec3 shown, float crest) { return mix(shown, vec3(0.92, 0.98, 1.0), crest); }
#endif
