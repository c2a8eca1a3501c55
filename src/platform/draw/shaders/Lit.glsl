#pragma draw opaque
uniform sampler2D _BaseMap;
uniform vec4 _BaseColor = vec4(1);
uniform float _Smoothness = 0.3;
uniform float _Metallic = 0;
#include "surface"

#ifdef FRAGMENT
void main() { emitSurface(texture(_BaseMap, texCoord) * _BaseColor * tint, _Smoothness, _Metallic, LIT); }
#endif
