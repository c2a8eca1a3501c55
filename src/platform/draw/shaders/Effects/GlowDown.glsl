#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/pass"
#ifdef FRAGMENT
void main() {
    vec2 o = 1 / vec2(textureSize(_MainTex, 0));
    result = (4 * texture(_MainTex, texCoord) + texture(_MainTex, texCoord + o) + texture(_MainTex, texCoord - o)
        + texture(_MainTex, texCoord + vec2(o.x, -o.y)) + texture(_MainTex, texCoord + vec2(-o.x, o.y))) / 8;
}
#endif
