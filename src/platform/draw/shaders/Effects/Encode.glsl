#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Converts the linear scene colour to sRGB and applies the per-pixel effects. Keywords select the effects, because software renderers
// execute both sides of every branch.
uniform sampler2D _MainTex;        // linear, premultiplied
uniform sampler2D _Overlay;        // sRGB, premultiplied
uniform sampler2D _Glow;
uniform vec4 _GlowTint;
uniform vec4 _TopLight;            // rgb: tint; a: strength
uniform vec4 _Heights;             // start of the top gradient, end of the bottom gradient, bottom strength, top desaturation
uniform vec4 _VignetteColor;       // rgb: square root of the linear colour; a: falloff exponent
uniform vec4 _VignetteTransform;   // xy: centre; zw: scale
uniform float _VignetteScale;
uniform sampler2D _Grade;
uniform float _Grain;
uniform float _GrainPixels;        // the size of a grain
#ifdef LINES
#include "Effects/lines"
#endif

#ifdef VERTEX
out vec2 texCoord;
void main() {
    texCoord = uv;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 texCoord;

#ifdef STRETCH
vec4 read(sampler2D from) { return texture(from, texCoord); }
#else
vec4 read(sampler2D from) { return texelFetch(from, ivec2(gl_FragCoord.xy), 0); }
#endif

float luminance(vec3 c) { return dot(c, vec3(0.2126, 0.7152, 0.0722)); }

// Ordered dithering by less than half a step: it hides banding in skies and leaves flat colours unchanged.
float dither() {
    ivec2 p = ivec2(gl_FragCoord.xy);
    int a = p.x ^ p.y, b = p.y;
    int order = (a & 1) << 5 | (b & 1) << 4 | (a & 2) << 2 | (b & 2) << 1 | (a & 4) >> 1 | (b & 4) >> 2;
    return (float(order) + 0.5) / 64 - 0.5;
}

vec3 animeLight(vec3 c) {
    float top = smoothstep(_Heights.x, 1.0, texCoord.y) * _TopLight.a, bottom = (1 - smoothstep(0.0, _Heights.y, texCoord.y)) * _Heights.z;
    c = mix(c, vec3(luminance(c)), _Heights.w * min(top, 1));
    return (c * (1 + 0.9 * top * _TopLight.rgb) + 0.06 * top * _TopLight.rgb) * exp2(-1.5 * bottom);
}

// Blends square roots, because a white vignette would wash out the image in linear space.
vec3 vignette(vec3 c) {
    float radius = length((texCoord - _VignetteTransform.xy) * _VignetteTransform.zw) * _VignetteScale;
    vec3 root = mix(_VignetteColor.rgb, sqrt(max(c, 0)), exp(-pow(radius, _VignetteColor.a)));
    return root * root;
}

vec3 cell(ivec3 i) { return texelFetch(_Grade, ivec2(i.b * 48 + i.r, i.g), 0).rgb; }

// Tetrahedral interpolation; trilinear interpolation would add colour ripples to greys.
vec3 graded(vec3 c) {
    vec3 s = sqrt(max(c, 0)), p = 47 * min(1.2329 * s / (s + 0.9317), 0.99999);
    ivec3 i = ivec3(p);
    vec3 f = p - vec3(i);
    float hi = max(f.r, max(f.g, f.b)), lo = min(f.r, min(f.g, f.b)), mid = f.r + f.g + f.b - hi - lo;
    return cell(i) * (1 - hi) + cell(i + ivec3(equal(f, vec3(hi)))) * (hi - mid)
        + cell(i + ivec3(greaterThan(f, vec3(lo)))) * (mid - lo) + cell(i + 1) * lo;
}

float hash(uint x) {
    x = (x ^ x >> 16) * 0x7feb352du;
    x = (x ^ x >> 15) * 0x846ca68bu;
    return float((x ^ x >> 16) & 0xffffffu) / 16777216;
}

float grainAt(ivec2 at) {
    uint p = uint(at.x) + (uint(at.y) << 16);
    return hash(p) + hash(p ^ 0x9e3779b9u) - 1;
}

float grain() {
#ifdef LARGEGRAIN
    vec2 p = gl_FragCoord.xy / _GrainPixels, f = fract(p), g = 1 - f, squares = f * f + g * g;
    ivec2 i = ivec2(p);
    float mean = mix(mix(grainAt(i), grainAt(i + ivec2(1, 0)), f.x), mix(grainAt(i + ivec2(0, 1)), grainAt(i + 1), f.x), f.y);
    return mean * inversesqrt(squares.x * squares.y);   // a mean varies less than a single value
#else
    return grainAt(ivec2(gl_FragCoord.xy));
#endif
}

vec3 display(vec3 c) {
#ifdef GRADE
    return graded(c);
#else
    return toDisplay(compressHighlights(c));
#endif
}

void main() {
    vec4 scene = read(_MainTex);
    vec3 c = scene.rgb / max(scene.a, 1e-4);
    scene.a = min(scene.a, 1);   // see inkOf in light.glsl
#ifdef ANIMELIGHT
    c = animeLight(c);
#endif
#ifdef GLOW
    vec3 glow = texture(_Glow, texCoord).rgb * _GlowTint.rgb;
    c += glow / (1 + 0.5 * max(glow.r, max(glow.g, glow.b)));
#endif
#ifdef VIGNETTE
    c = vignette(c);
#endif
    c = display(c);
#ifdef LINES
    // A look that reduces the picture to a few tones would fray the smooth edges of lines drawn before it.
    vec4 line = lineAt(texCoord);
    c = mix(c, display(line.rgb / max(line.a, 1e-4)), line.a);
    scene.a += line.a * (1 - scene.a);
#endif
#ifdef GRAIN
    c += 0.16 * grain() * _Grain * (1 - 0.8 * luminance(c));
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
