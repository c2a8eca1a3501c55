#pragma draw opaque
uniform sampler2D _BaseMap;
uniform vec4 _BaseColor = vec4(1);
uniform float _Smoothness = 0.3;
uniform float _Metallic = 0;
uniform float _Hems = 0;   // 1 for clothes whose vertex alpha is the distance from the nearest hem
#include "surface"

#ifdef FRAGMENT
// A hem is doubled cloth: its edge catches the light, and a seam runs along it. Lines that are narrower than a pixel get fainter instead.
float hem(float place) {
    const float Edge = 0.003, Seam = 0.018, SeamWidth = 0.0016;   // in metres
    float metres = 0.15 * place, pixel = fwidth(metres), edge = max(Edge, pixel), seam = max(SeamWidth, pixel);
    return 0.25 * Edge / edge * max(1 - metres / edge, 0) - 0.3 * SeamWidth / seam * max(1 - abs(metres - Seam) / seam, 0);
}

void main() {
    vec4 base = texture(_BaseMap, texCoord) * _BaseColor * tint;
    base.rgb *= 1 + _Hems * hem(tint.a);
    emitSurface(base, _Smoothness, _Metallic, LIT);
}
#endif
