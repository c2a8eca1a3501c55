#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/pass"
uniform sampler2D _Smaller;
uniform float _Weight;
#ifdef FRAGMENT
void main() {
    vec2 o = _Size.zw, x = vec2(2 * o.x, 0), y = vec2(0, 2 * o.y);
    vec4 wide = texture(_Smaller, texCoord + x) + texture(_Smaller, texCoord - x)
        + texture(_Smaller, texCoord + y) + texture(_Smaller, texCoord - y)
        + 2 * (texture(_Smaller, texCoord + o) + texture(_Smaller, texCoord - o)
            + texture(_Smaller, texCoord + vec2(o.x, -o.y)) + texture(_Smaller, texCoord + vec2(-o.x, o.y)));
    result = mix(texelFetch(_MainTex, ivec2(gl_FragCoord.xy), 0), wide / 12, _Weight);
}
#endif
