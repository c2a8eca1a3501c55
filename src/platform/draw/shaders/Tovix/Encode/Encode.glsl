// From a camera's own light to the display values that everybody else reads. Each of its few forms is a shader of its
// own, which defines what it needs before this: software renderers pay for both sides of every if.
uniform sampler2D _MainTex;    // light times alpha
#ifdef OVERLAY
uniform sampler2D _Overlay;    // display values times alpha
#endif

#ifdef VERTEX
out vec2 at;
void main() { at = uv; gl_Position = clipPosition(); }
#endif

#ifdef FRAGMENT
in vec2 at;

#ifdef STRETCH
vec4 read(sampler2D from) { return texture(from, at); }
#else
vec4 read(sampler2D from) { return texelFetch(from, ivec2(gl_FragCoord.xy), 0); }
#endif

// Less than half a step up or down, fixed by the pixel: bands of skies dissolve, flat colours stay what they are.
float dither() {
    ivec2 p = ivec2(gl_FragCoord.xy);
    int a = p.x ^ p.y, b = p.y;
    int order = (a & 1) << 5 | (b & 1) << 4 | (a & 2) << 2 | (b & 2) << 1 | (a & 4) >> 1 | (b & 4) >> 2;
    return (float(order) + 0.5) / 64 - 0.5;
}

void main() {
    vec4 scene = read(_MainTex);
    vec3 display = toDisplay(min(scene.rgb / max(scene.a, 1e-4), 1)) + dither() * (0.8 / 255);
#ifdef OVERLAY
    vec4 over = read(_Overlay);
    float below = scene.a * (1 - over.a), alpha = over.a + below;
    result = vec4((over.rgb + display * below) / max(alpha, 1e-4), alpha);
#else
    result = vec4(display, scene.a);
#endif
}
#endif
