#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// From a camera's own light to the display values that everybody else reads, with the overlays on top.
uniform sampler2D _MainTex;    // light times alpha
uniform sampler2D _Overlay;    // display values times alpha
uniform float _Scale = 1;      // pixels of the camera's buffers for one of the target's
#ifdef VERTEX
out vec2 at;
void main() { at = uv; gl_Position = clipPosition(); }
#endif
#ifdef FRAGMENT
in vec2 at;

// Less than half a step up or down, fixed by the pixel: bands of skies dissolve, flat colours stay what they are.
float dither(ivec2 p) {
    int a = p.x ^ p.y, b = p.y;
    int order = (a & 1) << 5 | (b & 1) << 4 | (a & 2) << 2 | (b & 2) << 1 | (a & 4) >> 1 | (b & 4) >> 2;
    return (float(order) + 0.5) / 64 - 0.5;
}

void main() {
    ivec2 p = ivec2(gl_FragCoord.xy);
    vec4 scene = _Scale == 1 ? texelFetch(_MainTex, p, 0) : texture(_MainTex, at);
    vec4 over = _Scale == 1 ? texelFetch(_Overlay, p, 0) : texture(_Overlay, at);
    vec3 display = toDisplay(min(scene.rgb / max(scene.a, 1e-4), 1)) + dither(p) * 0.8 / 255;
    float alpha = over.a + scene.a * (1 - over.a);
    vec3 both = over.rgb + display * scene.a * (1 - over.a);
    result = vec4(over.a > 0 ? both / max(alpha, 1e-4) : display, alpha);
}
#endif
