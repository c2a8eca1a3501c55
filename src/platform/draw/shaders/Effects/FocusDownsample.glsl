#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Alpha gets the circle of confusion of the nearest pixel, in texels, and the colour is premultiplied. OPACITY writes the opacity instead.
// With LINES, those that are out of focus are drawn on their surfaces first.
#include "Effects/focus"
#ifdef FRAGMENT
void main() {
    int step = int(_Focus.w), count = step * step;
    ivec2 p = step * ivec2(gl_FragCoord.xy), last = textureSize(_MainTex, 0) - 1;
    vec4 sum = vec4(0);
    float alpha = 0;
    float r = 1e9;
    for (int i = 0; i < count; i++) {
        ivec2 texel = min(p + ivec2(i % step, i / step), last);
        vec4 light = texelFetch(_MainTex, texel, 0);
        float own = radius(texel);
#ifdef LINES
        vec4 line = texelFetch(_Lines, texel, 0) * Ink;
        float lineOwn = lineRadius(texel);
        if (line.a > 0.05) own = min(own, lineOwn);
        line *= blur(lineOwn);
        light = line + light * (1 - line.a);
#endif
        sum += weighted(vec4(light.rgb / max(light.a, 1e-3), 1)) * light.a;
        alpha += light.a;
        r = min(r, own);
    }
    alpha /= count;
#ifdef OPACITY
    result = vec4(vec3(alpha), r / step);
#else
    result = vec4(min(sum.rgb / max(sum.a, 1e-3), 40) * alpha, r / step);
#endif
}
#endif
