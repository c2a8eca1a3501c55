#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/pass"
uniform sampler2D _Lines;
#ifdef FRAGMENT
void main() {
    vec2 o = 0.4 / vec2(textureSize(_Lines, 0));
    vec4 line = (texture(_Lines, texCoord + o) + texture(_Lines, texCoord - o)
        + texture(_Lines, texCoord + vec2(o.x, -o.y)) + texture(_Lines, texCoord + vec2(-o.x, o.y))) / 4;
    vec4 scene = texelFetch(_MainTex, ivec2(gl_FragCoord.xy), 0);
    result = vec4(line.rgb * 0.12, line.a) + scene * (1 - line.a);
}
#endif
