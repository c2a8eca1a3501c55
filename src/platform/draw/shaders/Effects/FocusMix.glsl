#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/focus"
uniform sampler2D _Blurred;   // premultiplied by _Opacity
uniform sampler2D _Opacity;
#ifdef FRAGMENT
void main() {
    ivec2 p = ivec2(gl_FragCoord.xy);
    vec4 scene = texelFetch(_MainTex, p, 0);
    vec2 texel = 1 / vec2(textureSize(_Blurred, 0)), at = gl_FragCoord.xy / _Focus.w * texel;
    vec2 o = texel / 2;   // gives the four sampling patterns of the blurred image equal weight
    vec4 soft = (texture(_Blurred, at + o) + texture(_Blurred, at - o)
        + texture(_Blurred, at + vec2(o.x, -o.y)) + texture(_Blurred, at + vec2(-o.x, o.y))) / 4;
    float weight = max(blur(p), smoothstep(0.0, 0.25, soft.a));
    result = mix(scene, vec4(soft.rgb, texture(_Opacity, at).r), weight);
}
#endif
