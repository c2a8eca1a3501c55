#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Gathers the bokeh. The near field covers what is behind it and is gathered by itself, because it may be much less blurred than that:
// among samples that are far apart, only some pixels would find it, and its edges would look like combs. Samples are not filtered:
// interpolating radii across an edge causes speckles.
#include "Effects/pass"
uniform sampler2D _Tiles;
layout(std140, binding = 2) uniform Aperture { vec4 _Taps[96]; };   // xy: position in the aperture; z: distance from its centre

#ifdef FRAGMENT
const int N = 24;
ivec2 p;

// The texels of a block of two by two have different samples.
vec3 sampleAt(int i, float R) { return _Taps[N * ((p.x & 1) + 2 * (p.y & 1)) + i].xyz * R; }
vec4 texelNear(vec3 tap) { return texelFetch(_MainTex, clamp(p + ivec2(round(tap.xy)), ivec2(0), textureSize(_MainTex, 0) - 1), 0); }

void main() {
    p = ivec2(gl_FragCoord.xy);
    vec4 center = texelFetch(_MainTex, p, 0);
    float c = center.a, nearR = texture(_Tiles, texCoord).r;

    // The weights of an evenly blurred surface add up to 1, so a texel that shows only a sliver of it has no more than its share.
    float R = nearR + 0.5, nearSum = 0.02, cover = 0;
    vec3 near = center.rgb * nearSum;
    for (int i = 0, taps = nearR < 0.25 ? 0 : N; i < taps; i++) {
        vec3 tap = sampleAt(i, R);
        vec4 s = texelNear(tap);
        float n = sat(0.5 - s.a - tap.z) * sat(-1.6 * s.a - 0.6) * R * R / N / (s.a * s.a + 0.08);
        near += s.rgb * n;
        nearSum += n;
        cover += n;
    }
    near /= nearSum;
    cover = sat(cover);

    float behind = sat((-0.4 - c) / 0.6), farSum = 0.5;
    vec3 far = mix(center.rgb, near, behind) * farSum;
    R = c > 0 ? c : max(-c, nearR);
    for (int i = 0, taps = R < 0.25 || cover > 0.97 ? 0 : N; i < taps; i++) {
        vec3 tap = sampleAt(i, R);
        vec4 s = texelNear(tap);
        float f = mix(sat(min(s.a, max(c, 0)) - tap.z + 1), sat(s.a - c / 2), behind);
        far += s.rgb * f;
        farSum += f;
    }
    result = vec4(mix(far / farSum, near, cover), cover);
}
#endif
