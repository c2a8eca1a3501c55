#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/pass"
#include "Effects/lines"
#ifdef FRAGMENT
void main() {
    vec4 line = lineAt(texCoord);
    result = line + texelFetch(_MainTex, ivec2(gl_FragCoord.xy), 0) * (1 - line.a);
}
#endif
