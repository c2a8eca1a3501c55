#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/focus"
uniform sampler2D _Blurred;   // premultiplied by _Opacity
uniform sampler2D _Opacity;
#ifdef FRAGMENT
// Gives the four sampling patterns of a blurred image equal weight.
vec4 evenly(sampler2D from) {
    vec2 texel = 1 / vec2(textureSize(from, 0)), at = gl_FragCoord.xy / _Focus.w * texel, o = texel / 2;
    return (texture(from, at + o) + texture(from, at - o) + texture(from, at + vec2(o.x, -o.y)) + texture(from, at + vec2(-o.x, o.y))) / 4;
}

void main() {
    ivec2 p = ivec2(gl_FragCoord.xy);
    vec4 scene = texelFetch(_MainTex, p, 0), soft = evenly(_Blurred);
    float weight = max(blur(radius(p)), smoothstep(0.0, 0.25, soft.a));
#ifdef LINES
    // Lines in focus are drawn over the result, unless something near and blurred covers them. The rest of a line is in the blurred image.
    vec4 line = texelFetch(_Lines, p, 0) * (1 - blur(lineRadius(p))) * (1 - soft.a);
    secondResult = line;
    weight = min(weight / max(1 - line.a, 1e-3), 1);
#endif
#ifdef OPACITY
    soft.a = evenly(_Opacity).r;
#else
    soft.a = 1;
#endif
    result = mix(scene, soft, weight);
}
#endif
