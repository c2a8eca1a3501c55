// A wire frame whose radius grows with _ScaleFactor.
#pragma draw transparent _CullMode=0 _Wire=1
uniform vec4 _Color = vec4(1);
uniform float _ScaleFactor = 1;

#ifdef VERTEX
void main() { gl_Position = _ViewProjection * (_Object * vec4(position.xy * _ScaleFactor, position.z, 1)); }
#endif

#ifdef FRAGMENT
void main() { emit(_Color); }
#endif
