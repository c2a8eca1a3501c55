#pragma draw opaque
uniform sampler2D _BaseTexture;
uniform vec4 _BaseColor = vec4(1);
uniform float _Smoothness = 0.35;
uniform float _Metallic = 0;
#include "surface"

#ifdef FRAGMENT
void main() { emitSurface(texture(_BaseTexture, picture) * _BaseColor, _Smoothness, _Metallic, SKIN); }
#endif
