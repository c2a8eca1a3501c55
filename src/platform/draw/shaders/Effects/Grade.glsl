#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Bakes the colour grading effects into a 48x48x48 lookup table for Encode.glsl.
#include "Effects/pass"
uniform vec3 _Gains = vec3(1);
uniform vec4 _Adjust = vec4(1);   // exposure, contrast, saturation
uniform vec3 _Filter = vec3(1);
uniform vec2 _Hue = vec2(1, 0);   // cosine, sine
uniform vec3 _Lift;
uniform vec3 _Gamma;
uniform vec3 _Gain;
uniform vec3 _Shadows;
uniform vec3 _Midtones;
uniform vec3 _Highlights;
uniform int _Curve;               // 1 neutral, 2 filmic
uniform sampler2D _Lookup;
uniform float _Levels;            // the size of _Lookup per channel; 0 if there is none

#ifdef FRAGMENT
float luminance(vec3 c) { return dot(c, vec3(0.2126, 0.7152, 0.0722)); }

// Rotates the hue in a perceptual colour space, which preserves lightness.
vec3 rotateHue(vec3 c) {
    const mat3 toCones = mat3(0.4122215, 0.2119035, 0.0883025, 0.5363325, 0.6806995, 0.2817188, 0.0514460, 0.1073970, 0.6299787);
    const mat3 toLab = mat3(0.2104543, 1.9779985, 0.0259040, 0.7936178, -2.4285922, 0.7827718, -0.0040720, 0.4505937, -0.8086758);
    vec3 lab = toLab * pow(toCones * c, vec3(1 / 3.0));
    lab.yz = vec2(lab.y * _Hue.x - lab.z * _Hue.y, lab.y * _Hue.y + lab.z * _Hue.x);
    vec3 cones = inverse(toLab) * lab;
    return max(inverse(toCones) * (cones * cones * cones), 0);
}

vec3 adjust(vec3 c) {
    c *= _Adjust.x;
    float l = luminance(c);
    if (_Adjust.y != 1) c *= 0.18 * pow(l / 0.18, _Adjust.y) / max(l, 1e-6);
    c *= _Filter;
    if (_Hue.x < 1) c = rotateHue(c);
    l = luminance(c);
    return max(l + (c - l) * _Adjust.z, 0);
}

vec3 liftGammaGain(vec3 c) {
    vec3 x = pow(c, vec3(1 / 2.2)) * exp2(_Gain / 2.2);
    x += 0.3 * _Lift * (1 - min(x, 1));
    return pow(max(x, 0), 2.2 * exp2(-_Gamma));
}

// The bands overlap widely so that the result stays monotonic in brightness.
vec3 bands(vec3 c) {
    float l = log2(max(luminance(c), 1e-6)), s = 1 - smoothstep(-6.0, -2.5, l), h = smoothstep(-2.5, 0.0, l);
    return c * exp2(_Shadows * s + _Highlights * h + _Midtones * (1 - s - h));
}

// Compresses by the largest channel; a per-channel curve would turn sunsets yellow.
vec3 shoulder(vec3 c, float peak, float to, float fade) { return mix(c * to / peak, vec3(to), 1 - 1 / (fade * (peak - to) + 1)); }

vec3 tonemap(vec3 c) {
    if (_Curve == 2) c *= pow(luminance(c) / 0.18, 0.2);
    float peak = max(c.r, max(c.g, c.b));
    if (_Curve == 1 && peak > 0.7) return shoulder(c, peak, 1 - 0.09 / (peak - 0.4), 0.15);
    if (_Curve == 2 && peak > 0.3) return shoulder(c, peak, 0.3 + 0.7 * (1 - exp((0.3 - peak) / 0.7)), 0.3);
    return compressHighlights(c);
}

vec3 lookUp(vec3 c) {
    float blue = c.b * (_Levels - 1), tile = min(floor(blue), _Levels - 2);
    vec2 tileUv = (c.rg * (_Levels - 1) + 0.5) / _Levels;
    vec2 first = vec2((tileUv.x + tile) / _Levels, tileUv.y);
    return mix(textureLod(_Lookup, first, 0).rgb, textureLod(_Lookup, first + vec2(1 / _Levels, 0), 0).rgb, blue - tile);
}

void main() {
    ivec2 p = ivec2(gl_FragCoord.xy);
    vec3 t = vec3(p.x % 48, p.y, p.x / 48) / 47, c = 0.9317 * t / (1.2329 - t);
    c = adjust(c * c * _Gains);
    // Skipped when neutral, because the round trip through pow loses precision.
    if (_Lift != vec3(0) || _Gamma != vec3(0) || _Gain != vec3(0)) c = liftGammaGain(c);
    c = clamp(toDisplay(tonemap(bands(c))), 0, 1);
    result = vec4(_Levels > 0 ? lookUp(c) : c, 1);
}
#endif
