#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/pass"
uniform float _Threshold;
#ifdef FRAGMENT
void main() {
    vec2 o = 0.25 * _Size.zw;
    vec4 sum = weighted(texture(_MainTex, texCoord + o)) + weighted(texture(_MainTex, texCoord - o))
        + weighted(texture(_MainTex, texCoord + vec2(o.x, -o.y))) + weighted(texture(_MainTex, texCoord + vec2(-o.x, o.y)));
    vec3 c = min(sum.rgb / sum.a, 20);
    float peak = max(c.r, max(c.g, c.b)), k = max(0.35 * _Threshold, 1e-4), u = clamp(peak - _Threshold + k, 0, 2 * k);
    result = vec4(c * max(u * u / (4 * k), peak - _Threshold) / max(peak, 1e-4), 1);
}
#endif
