#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/pass"
uniform sampler2D _Smaller;
uniform float _Share;
#ifdef FRAGMENT
void main() {
    vec2 o = _Size.zw, x = vec2(2 * o.x, 0), y = vec2(0, 2 * o.y);
    vec4 wide = texture(_Smaller, at + x) + texture(_Smaller, at - x) + texture(_Smaller, at + y) + texture(_Smaller, at - y)
        + 2 * (texture(_Smaller, at + o) + texture(_Smaller, at - o) + texture(_Smaller, at + vec2(o.x, -o.y)) + texture(_Smaller, at + vec2(-o.x, o.y)));
    result = mix(texelFetch(_MainTex, ivec2(gl_FragCoord.xy), 0), wide / 12, _Share);
}
#endif
