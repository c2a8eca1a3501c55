#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Finds the largest near-field circle of confusion in each 8x8 tile. With SPREAD, takes the maximum of neighbouring tiles instead.
#include "Effects/pass"
#ifdef FRAGMENT
void main() {
    ivec2 p = ivec2(gl_FragCoord.xy), last = textureSize(_MainTex, 0) - 1;
    float largest = 0;
#ifdef SPREAD
    for (int i = 0; i < 9; i++) largest = max(largest, texelFetch(_MainTex, clamp(p + ivec2(i % 3 - 1, i / 3 - 1), ivec2(0), last), 0).r);
#else
    for (int i = 0; i < 64; i++) largest = max(largest, -texelFetch(_MainTex, min(8 * p + ivec2(i & 7, i >> 3), last), 0).a);
#endif
    result = vec4(largest);
}
#endif
