#pragma draw opaque
uniform sampler2D _BaseMap;
uniform vec4 _BaseColor = vec4(1);
uniform float _Smoothness = 0.3;
uniform float _Metallic = 0;
uniform float _Hems = 0;   // 1 for clothes whose vertex alpha is the distance from the nearest hem
uniform vec2 _Seam = vec2(-1, 0);   // Clothes have one on both sides of their middle, at the distance x + y * height, in metres.
uniform float _SeamEnd = -1;   // the height below which it fades
#include "surface"

#ifdef FRAGMENT
// How dark a seam is at this distance from it, in metres, where a pixel is that large. If it is narrower than that, it gets fainter instead.
float seam(float metres, float pixel) {
    const float Width = 0.0016;
    float width = max(Width, pixel), dark = 0.3 * Width / width * max(1 - abs(metres) / width, 0);
#ifdef LOOKS
    // The few colours of a drawing would break a faint line into dots.
    dark = mix(dark, 0.25 * clamp(1.2 - abs(metres) / pixel, 0, 1), look(BASE, vec4(0)).a);
#endif
    return dark;
}

// A hem is doubled cloth: its edge catches the light, and a seam runs along it.
float hem(float place) {
    const float Edge = 0.003, Seam = 0.018;   // in metres
    float metres = 0.15 * place, pixel = fwidth(metres), edge = max(Edge, pixel);
    return 0.25 * Edge / edge * max(1 - metres / edge, 0) - seam(metres - Seam, pixel);
}

// Clothes are textured from the front, 25 cm for each repetition.
float uprightSeam() {
    vec2 place = 0.25 * (texCoord - _MainTransform.zw) / max(_MainTransform.xy, 1e-3);
    if (_Seam.x < 0) return 0;
    return 1.4 * seam(abs(place.x) - _Seam.x - _Seam.y * place.y, fwidth(place.x)) * smoothstep(_SeamEnd + 0.02, _SeamEnd + 0.06, place.y);
}

#ifndef DRAFT
// The direction on the cloth in which the distance from the line of a fold grows, and how fast it does.
vec3 acrossLine(vec3 normal) {
    vec3 right = dFdx(worldPos), up = dFdy(worldPos);
    float area = dot(normal, cross(right, up));
    vec3 gradient = dFdx(foldLine.x) * cross(up, normal) + dFdy(foldLine.x) * cross(normal, right);
    return gradient / (abs(area) < 1e-12 ? 1e-12 : area);
}

// Both sides of a fold meet in a sharp valley, for which the normals of the vertices are too far apart; see FoldLines.TiltAt.
void crease(inout Surface s) {
    const float Crisp = 0.008, Tilt = 0.5, Core = 0.002;   // in metres, except for the tilt
    vec3 aside = acrossLine(s.normal);
    float pixel = length(vec2(dFdx(foldLine.x), dFdy(foldLine.x))), distance = abs(foldLine.x);
    // Halfway between two lines, places change faster than on the cloth.
    float depth = smoothstep(0, 0.6, foldLine.y) * smoothstep(1.6, 1.2, length(aside));
#ifdef LOOKS
    depth *= 1 - look(BASE, vec4(0)).a;
#endif
    float jump = max(1 - distance / Crisp, 0) * clamp(foldLine.x / max(pixel, 1e-6), -1, 1);
    s.normal = normalize(s.normal - depth * Tilt * jump * aside);
    s.color *= 1 - 0.15 * depth * smoothstep(Core + pixel, 0, distance);
}

#ifdef LOOKS
// The wall of a deep fold that faces away from the light is one shadow beside its line, which ends in points.
float foldShade(vec3 normal) {
    const float Widest = 0.035, Deep = 0.2;
    vec3 aside = acrossLine(normal);
    float toLight = clamp(4 * dot(aside, _DrawnKey.xyz) * sign(foldLine.x), 0, 1);
    return drawnEdge(foldLine.y * toLight - Deep - abs(foldLine.x) / Widest, 0) * step(length(aside), 1.6);
}
#endif
#endif

void main() {
    vec4 base = texture(_BaseMap, texCoord) * _BaseColor * tint;
    base.rgb *= 1 + _Hems * hem(tint.a) - uprightSeam();
#ifdef MARKS
    // Halfway between the lines of two folds, places change faster than on the cloth, and there would be specks.
    vec2 change = abs(vec2(dFdx(foldLine.x), dFdy(foldLine.x))) / max(vec2(length(dFdx(worldPos)), length(dFdy(worldPos))), 1e-6);
    inkedLine.y *= smoothstep(1.6, 1.2, max(change.x, change.y));
#endif
    Surface s = surfaceOf(base.rgb, _Smoothness, _Metallic, LIT);
#ifndef DRAFT
    crease(s);
#ifdef LOOKS
    s.inFold = foldShade(s.normal);
#endif
#endif
    emitLitPixel(vec4(lightSurface(s), base.a));
}
#endif
