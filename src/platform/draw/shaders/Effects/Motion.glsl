#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/pass"
uniform mat4 _ToPreviousClip;   // from the current clip space to that of the previous frame
uniform float _Intensity;
#ifdef FRAGMENT
void main() {
    const int N = 10;
    ivec2 p = ivec2(gl_FragCoord.xy);
    float q = inverseDepthAt(p), n = _Range.x, f = _Range.y;
    float depth = (isOrthographic ? 2 / q - f - n : f + n - 2 * f * n * q) / (f - n);
    vec4 previous = _ToPreviousClip * vec4(2 * texCoord - 1, depth, 1);
    vec2 velocity = (texCoord - (previous.xy / previous.w * 0.5 + 0.5)) * _Intensity, size = vec2(textureSize(_MainTex, 0));
    velocity *= min(1, 0.08 * size.y / max(length(velocity * size), 1e-3));
    vec4 sum = vec4(0);
    for (int i = 0; i < N; i++) sum += texture(_MainTex, texCoord + velocity * ((i + 0.5 + pattern(p)) / N - 0.5));
    result = sum / N;
}
#endif
