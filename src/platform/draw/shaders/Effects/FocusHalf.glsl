#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Downsamples by 2. Alpha gets the circle of confusion of the nearest of the four pixels.
#include "Effects/focus"
#ifdef FRAGMENT
void main() {
    ivec2 p = 2 * ivec2(gl_FragCoord.xy), last = textureSize(_MainTex, 0) - 1;
    vec4 sum = vec4(0);
    float alpha = 0;
    float r = 1e9;
    for (int i = 0; i < 4; i++) {
        ivec2 texel = min(p + ivec2(i & 1, i >> 1), last);
        vec4 light = texelFetch(_MainTex, texel, 0);
        sum += weighted(vec4(light.rgb / max(light.a, 1e-3), 1)) * light.a;
        alpha += light.a;
        r = min(r, radius(texel));
    }
    result = vec4(min(sum.rgb / max(sum.a, 1e-3), 40), alpha < 2 ? 0 : r / 2);
}
#endif
