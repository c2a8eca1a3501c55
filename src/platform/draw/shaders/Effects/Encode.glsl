#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// From a camera's own light to the display values that everybody else reads, with the effects that need no pixel but their own.
// Words say which: software renderers pay for both sides of every if.
uniform sampler2D _MainTex;    // light times alpha
uniform sampler2D _Overlay;    // display values times alpha
uniform sampler2D _Glow;
uniform vec4 _GlowTint;
uniform vec4 _TopLight;        // tint; strength
uniform vec4 _Heights;         // where the top light begins and the dark ends; strength of the dark; how far the top fades to grey
uniform vec4 _VignetteColor;   // roots of the light; how hard the edge is
uniform vec4 _VignettePlace;   // centre; scale
uniform float _VignetteReach;
uniform sampler2D _Grade;
uniform float _Grain;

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

float brightness(vec3 c) { return dot(c, vec3(0.2126, 0.7152, 0.0722)); }

// Less than half a step up or down, fixed by the pixel: bands of skies dissolve, flat colours stay what they are.
float dither() {
    ivec2 p = ivec2(gl_FragCoord.xy);
    int a = p.x ^ p.y, b = p.y;
    int order = (a & 1) << 5 | (b & 1) << 4 | (a & 2) << 2 | (b & 2) << 1 | (a & 4) >> 1 | (b & 4) >> 2;
    return (float(order) + 0.5) / 64 - 0.5;
}

vec3 animeLight(vec3 c) {
    float top = smoothstep(_Heights.x, 1.0, at.y) * _TopLight.a, bottom = (1 - smoothstep(0.0, _Heights.y, at.y)) * _Heights.z;
    c = mix(c, vec3(brightness(c)), _Heights.w * min(top, 1));
    return (c * (1 + 0.9 * top * _TopLight.rgb) + 0.06 * top * _TopLight.rgb) * exp2(-1.5 * bottom);
}

// Roots are mixed: a white vignette would swallow the picture otherwise.
vec3 vignette(vec3 c) {
    float away = length((at - _VignettePlace.xy) * _VignettePlace.zw) * _VignetteReach;
    vec3 root = mix(_VignetteColor.rgb, sqrt(max(c, 0)), exp(-pow(away, _VignetteColor.a)));
    return root * root;
}

vec3 cell(ivec3 i) { return texelFetch(_Grade, ivec2(i.b * 48 + i.r, i.g), 0).rgb; }

// Between four corners of the cell, not eight: those would give greys ripples.
vec3 graded(vec3 c) {
    vec3 s = sqrt(max(c, 0)), p = 47 * min(1.2329 * s / (s + 0.9317), 0.99999);
    ivec3 i = ivec3(p);
    vec3 f = p - vec3(i);
    float hi = max(f.r, max(f.g, f.b)), lo = min(f.r, min(f.g, f.b)), mid = f.r + f.g + f.b - hi - lo;
    return cell(i) * (1 - hi) + cell(i + ivec3(equal(f, vec3(hi)))) * (hi - mid) + cell(i + ivec3(greaterThan(f, vec3(lo)))) * (mid - lo) + cell(i + 1) * lo;
}

float hash(uint x) {
    x = (x ^ x >> 16) * 0x7feb352du;
    x = (x ^ x >> 15) * 0x846ca68bu;
    return float((x ^ x >> 16) & 0xffffffu) / 16777216;
}

float grain() {
    uint p = uint(gl_FragCoord.x) + (uint(gl_FragCoord.y) << 16);
    return hash(p) + hash(p ^ 0x9e3779b9u) - 1;
}

void main() {
    vec4 scene = read(_MainTex);
    vec3 c = scene.rgb / max(scene.a, 1e-4);
#ifdef ANIMELIGHT
    c = animeLight(c);
#endif
#ifdef GLOW
    vec3 glow = texture(_Glow, at).rgb * _GlowTint.rgb;
    c += glow / (1 + 0.5 * max(glow.r, max(glow.g, glow.b)));
#endif
#ifdef VIGNETTE
    c = vignette(c);
#endif
#ifdef GRADE
    c = graded(c);
#else
    c = toDisplay(toWhite(c));
#endif
#ifdef GRAIN
    c += 0.16 * grain() * _Grain * (1 - 0.8 * brightness(c));
#endif
    c += dither() * (0.8 / 255);
#ifdef OVERLAY
    vec4 over = read(_Overlay);
    float below = scene.a * (1 - over.a), alpha = over.a + below;
    result = vec4((over.rgb + c * below) / max(alpha, 1e-4), alpha);
#else
    result = vec4(c, scene.a);
#endif
}
#endif
