#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Converts premultiplied alpha to straight alpha.
uniform sampler2D _MainTex;
#ifdef VERTEX
void main() { gl_Position = clipPosition(); }
#endif
#ifdef FRAGMENT
void main() {
    vec4 c = texelFetch(_MainTex, ivec2(gl_FragCoord.xy), 0);
    result = vec4(c.rgb / max(c.a, 1.0 / 255), c.a);
}
#endif
