#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/pass"
#ifdef FRAGMENT
void main() {
    ivec2 p = ivec2(gl_FragCoord.xy), last = textureSize(_MainTex, 0) - 1;
    float z = texelFetch(_MainTex, p, 0).g;
    vec2 sum = vec2(0);
    for (int i = 0; i < 16; i++) {
        vec2 s = texelFetch(_MainTex, clamp(p + ivec2((i & 3) - 2, (i >> 2) - 2), ivec2(0), last), 0).rg;
        sum += vec2(s.r, 1) * sat(2 - abs(s.g - z) / (0.03 * z));
    }
    result = vec4(sum.r / sum.g, z, 0, 1);
}
#endif
