#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Gathers the bokeh, accumulating the near field separately because it covers what is behind it. Samples are not filtered:
// interpolating radii across an edge causes speckles.
#include "Effects/pass"
uniform sampler2D _Tiles;
layout(std140, binding = 2) uniform Aperture { vec4 _Taps[96]; };   // xy: position in the aperture; z: distance from its centre

#ifdef FRAGMENT
void main() {
    const int N = 24;
    ivec2 p = ivec2(gl_FragCoord.xy), last = textureSize(_MainTex, 0) - 1;
    vec4 center = texelFetch(_MainTex, p, 0);
    float c = center.a, R = max(abs(c), texture(_Tiles, texCoord).r), tapArea = R * R / N;
    float behind = sat((-0.4 - c) / 0.6), covered = 0;
    vec3 far = center.rgb * 0.5, near = center.rgb * 0.02;
    float farSum = 0.5, nearSum = 0.02;
    int pixel = (p.x & 1) + 2 * (p.y & 1), taps = R < 0.25 ? 0 : N;
    for (int i = 0; i < taps; i++) {
        vec4 tap = _Taps[4 * i + (pixel + i * i / 3 & 3)];
        vec4 s = texelFetch(_MainTex, clamp(p + ivec2(round(tap.xy * R)), ivec2(0), last), 0);
        float t = tap.z * R;
        float f = mix(sat(min(s.a, max(c, 0)) - t + 1), sat(s.a - c / 2), behind);
        float n = sat(-s.a - t + 1) * sat(-1.6 * s.a - 0.6) * tapArea / max(s.a * s.a, max(0.25, 2 * tapArea));
        far += s.rgb * f;
        near += s.rgb * n;
        farSum += f;
        nearSum += n;
        covered += n;
    }
    float cover = sat(1.3 * covered);
    result = vec4(mix(far / farSum, near / nearSum, cover), cover);
}
#endif
