// Four colours by the height of the direction in which one looks, behind everything.
#ifdef VERTEX
layout(location = 0) in vec2 corner;
uniform vec3 Forward, Right, Up;
uniform vec4 Keys[4]; // colour and height
out vec3 direction;
flat out vec4 keys[4];
void main() {
    direction = Forward + Right * corner.x + Up * corner.y;
    keys = Keys;
    gl_Position = vec4(corner, 1.0, 1.0);
}
#else
in vec3 direction;
flat in vec4 keys[4];
out vec4 pixel;
void main() {
    float height = normalize(direction).y;
    vec3 shown = keys[0].rgb;
    for (int i = 1; i < 4; i++)
        shown = mix(shown, keys[i].rgb, smoothstep(keys[i - 1].a, keys[i].a, height));
    pixel = vec4(shown, 1.0);
}
#endif
