#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/focus"
uniform sampler2D _Blurred;
#ifdef FRAGMENT
void main() {
    ivec2 p = ivec2(gl_FragCoord.xy);
    vec4 scene = texelFetch(_MainTex, p, 0);
    // Offset by half a texel of the half-size image, so that its four sampling patterns get equal weight.
    vec2 o = 1 / vec2(textureSize(_MainTex, 0));
    vec4 soft = (texture(_Blurred, texCoord + o) + texture(_Blurred, texCoord - o)
        + texture(_Blurred, texCoord + vec2(o.x, -o.y)) + texture(_Blurred, texCoord + vec2(-o.x, o.y))) / 4;
    float weight = max(smoothstep(0.5, 2.0, abs(radius(p))), smoothstep(0.0, 0.25, soft.a));
    result = vec4(mix(scene.rgb, soft.rgb * scene.a, weight), scene.a);
}
#endif
