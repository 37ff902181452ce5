// Four colours by the height of the direction in which one looks, behind everything.
#ifdef VERTEX
layout(location = 0) in vec2 corner;
uniform vec3 Forward, Right, Up;
out vec3 direction;
void main() {
    direction = Forward + Right * corner.x + Up * corner.y;
    gl_Position = vec4(corner, 1.0, 1.0);
}
#else
uniform vec4 Keys[4]; // colour and height
in vec3 direction;
out vec4 pixel;
void main() {
    float height = normalize(direction).y;
    vec3 shown = Keys[0].rgb;
    for (int i = 1; i < 4; i++)
        shown = mix(shown, Keys[i].rgb, smoothstep(Keys[i - 1].a, Keys[i].a, height));
    pixel = vec4(shown, 1.0);
}
#endif
