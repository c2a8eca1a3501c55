#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/pass"
uniform mat4 _Before;        // from this picture's clip space to that of the last one
uniform float _Intensity;
#ifdef FRAGMENT
void main() {
    const int N = 10;
    ivec2 p = ivec2(gl_FragCoord.xy);
    float q = nearness(p), n = _Range.x, f = _Range.y;
    float depth = (isFlat ? 2 / q - f - n : f + n - 2 * f * n * q) / (f - n);
    vec4 before = _Before * vec4(2 * at - 1, depth, 1);
    vec2 way = (at - (before.xy / before.w * 0.5 + 0.5)) * _Intensity, size = vec2(textureSize(_MainTex, 0));
    way *= min(1, 0.08 * size.y / max(length(way * size), 1e-3));
    vec4 sum = vec4(0);
    for (int i = 0; i < N; i++) sum += texture(_MainTex, at + way * ((i + 0.5 + pattern(p)) / N - 0.5));
    result = sum / N;
}
#endif
