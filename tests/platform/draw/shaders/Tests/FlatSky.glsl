#pragma draw opaque _ZWrite=0 _CullMode=0
uniform sampler2D _MainTex;
#ifdef VERTEX
void main() { gl_Position = vec4(uv * 2 - 1, 1, 1); }
#endif
#ifdef FRAGMENT
void main() { emit(texture(_MainTex, vec2(0.5))); }
#endif
