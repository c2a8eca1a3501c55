#pragma draw opaque
// Like Lit, with holes where the alpha is below _Cutoff. It is a shader of its own because discarding disables early depth tests.
uniform sampler2D _BaseMap;
uniform vec4 _BaseColor = vec4(1);
uniform float _Cutoff = 0.5;
uniform float _Smoothness = 0.3;
uniform float _Metallic = 0;
#include "surface"

#ifdef FRAGMENT
void main() {
    vec4 base = texture(_BaseMap, texCoord) * _BaseColor * tint;
    if (base.a < _Cutoff) discard;
    emitSurface(vec4(base.rgb, 1), _Smoothness, _Metallic, LIT);
}
#endif
