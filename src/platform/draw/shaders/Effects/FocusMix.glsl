#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/focus"
uniform sampler2D _Blurred;
#ifdef FRAGMENT
void main() {
    ivec2 p = ivec2(gl_FragCoord.xy);
    vec4 scene = texelFetch(_MainTex, p, 0);
    // One pixel off: half a pixel of the smaller picture, so that its four kinds of pixel weigh the same.
    vec2 o = 1 / vec2(textureSize(_MainTex, 0));
    vec4 soft = (texture(_Blurred, at + o) + texture(_Blurred, at - o) + texture(_Blurred, at + vec2(o.x, -o.y)) + texture(_Blurred, at + vec2(-o.x, o.y))) / 4;
    float share = max(smoothstep(0.5, 2.0, abs(radius(p))), smoothstep(0.0, 0.25, soft.a));
    result = vec4(mix(scene.rgb, soft.rgb * scene.a, share), scene.a);
}
#endif
