#pragma draw transparent _CullMode=0 _ZTest=2
uniform vec4 _Tone = vec4(0.25, 0.5, 0.75, 1);
uniform float _Share = 0.5;
uniform int _Count = 3;
uniform mat4 _Turn = mat4(2);
uniform sampler2D _MainTex;

#ifdef VERTEX
void main() { gl_Position = clipPosition() + _Turn[0] * 0; }
#endif
#ifdef FRAGMENT
void main() { emit(_Tone * _Share * 2 * (_Count / 3.0) * texture(_MainTex, vec2(0.5))); }
#endif
