#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/focus"
#ifdef FRAGMENT
void main() {
    vec4 line = lineAt(texCoord);
#ifdef LINES
    // Out of focus, a thin line would be too faint to see, but leave dots in the smaller blurred image.
    line *= 1 - blur(ivec2(gl_FragCoord.xy));
#endif
    result = line + texelFetch(_MainTex, ivec2(gl_FragCoord.xy), 0) * (1 - line.a);
}
#endif
