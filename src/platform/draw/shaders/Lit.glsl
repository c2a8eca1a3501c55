#pragma draw opaque
uniform sampler2D _BaseMap;
uniform vec4 _BaseColor = vec4(1);
uniform float _Smoothness = 0.3;
uniform float _Metallic = 0;
uniform float _Hems = 0;   // 1 for clothes whose vertex alpha is the distance from the nearest hem
uniform vec2 _Seam = vec2(-1, 0);   // Clothes have one on both sides of their middle, at the distance x + y * height, in metres.
#include "surface"

#ifdef FRAGMENT
// How dark a seam is at this distance from it, in metres. Where it is narrower than a pixel, it gets fainter instead.
float seam(float metres) {
    const float Width = 0.0016;
    float width = max(Width, fwidth(metres));
    return 0.3 * Width / width * max(1 - abs(metres) / width, 0);
}

// A hem is doubled cloth: its edge catches the light, and a seam runs along it.
float hem(float place) {
    const float Edge = 0.003, Seam = 0.018;   // in metres
    float metres = 0.15 * place, edge = max(Edge, fwidth(metres));
    return 0.25 * Edge / edge * max(1 - metres / edge, 0) - seam(metres - Seam);
}

// Clothes are textured from the front, 25 cm for each repetition.
float uprightSeam() {
    vec2 place = 0.25 * (texCoord - _MainTransform.zw) / max(_MainTransform.xy, 1e-3);
    return _Seam.x < 0 ? 0 : 1.4 * seam(abs(place.x) - _Seam.x - _Seam.y * place.y);
}

// How much a drawing shows its own lines and shadows of folds.
float drawnShare() {
#ifdef LOOKS
    return look(BASE, vec4(0)).a;
#else
    return 0;
#endif
}

#ifndef DRAFT
// Where cloth folds over itself, it has a sharp edge, finer than its triangles, and a shadow below.
void fold(inout Surface s) {
    const float Steepest = 1.5;   // beside the edge of the deepest folds
    const float Width = 0.01, ShadowWidth = 0.012, LitWidth = 0.0015;   // in metres
    vec3 right = dFdx(worldPos), up = dFdy(worldPos), toRight = cross(up, s.normal);
    vec2 change = vec2(dFdx(foldLine.x), dFdy(foldLine.x));
    float area = dot(right, toRight);
    vec3 across = (change.x * toRight + change.y * cross(s.normal, right)) * (sign(area) / max(abs(area), 1e-16));
    // Where the distance changes faster than the place, another line is near. Hems lie flat.
    float share = smoothstep(0.25, 1, foldLine.y) * smoothstep(1.6, 1.2, length(across)) * min(6 * tint.a, 1) * (1 - drawnShare());
    float side = clamp(foldLine.x / max(length(change), 1e-7), -1, 1);
    s.normal = normalize(s.normal - across * (Steepest * share * side * exp(-abs(foldLine.x) / Width)));
    s.color *= 1 - 0.4 * share * exp(-abs(foldLine.x) / (foldLine.x < 0 ? ShadowWidth : LitWidth));
}
#endif

#ifdef LOOKS
// In a drawing, a narrow shadow lies below the line of each fold. If it changed sides with the light, it would have the steps of the
// triangles.
float drawnShadow() {
    float pixel = max(fwidth(foldLine.x), 1e-5), place = -foldLine.x / pixel, width = 0.024 * foldLine.y / pixel;
    return clamp(min(place + 0.5, width) - max(place - 0.5, 0), 0, 1) * drawnShare();
}
#endif

void main() {
    vec4 base = texture(_BaseMap, texCoord) * _BaseColor * tint;
    base.rgb *= 1 + _Hems * hem(tint.a) - uprightSeam();
    Surface s = surfaceOf(base.rgb, _Smoothness, _Metallic, LIT);
#ifndef DRAFT
    if (_Hems > 0) fold(s);
#endif
#ifdef LOOKS
    if (_Hems > 0) s.color *= 1 - 0.4 * drawnShadow();
#endif
    emitLitPixel(vec4(lightSurface(s), base.a));
}
#endif
