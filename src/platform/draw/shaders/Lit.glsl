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

// Folds are finer than triangles. So vertices only know their place across them, and how high they are; see FoldLines.
const float FoldToFold = 0.07;   // as in FoldLines

struct Fold {
    vec3 across;      // the direction away from the fold
    float distance;   // in metres, negative on its steep side
    float room;       // between two folds
    float pixel;      // how much the distance changes from one pixel to the next
    float height;
};

Fold nearestFold() {
    vec3 x = dFdx(worldPos), y = dFdy(worldPos), normal = cross(x, y);
    vec3 slope = (dFdx(foldLine.x) * cross(y, normal) + dFdy(foldLine.x) * cross(normal, x)) / max(dot(normal, normal), 1e-20);
    float steepness = max(length(slope), 0.3);
    float distance = (foldLine.x - FoldToFold * round(foldLine.x / FoldToFold)) / steepness, pixel = fwidth(foldLine.x) / steepness;
    float height = clamp(-foldLine.y, 0, 1) * (1 - smoothstep(0.004, 0.012, pixel));
    return Fold(slope / steepness, distance, FoldToFold / steepness, pixel, height);
}

// Each fold is a soft ridge that ends steeply on one side.
void bend(inout Surface s, Fold fold) {
    float x = fold.distance / min(fold.room / 0.05, 1.2), height = fold.height * (1 - look(BASE, vec4(0)).a);
    float slope = 1.15 * smoothstep(-0.002, 0.003, x) * (1 - smoothstep(0.003, 0.012, x))
        - 0.5 * smoothstep(0.008, 0.016, x) * (1 - smoothstep(0.016, 0.03, x))
        - 0.4 * smoothstep(-0.022, -0.006, x) * (1 - smoothstep(-0.006, 0, x));
    s.normal = normalize(s.normal - fold.across * slope * height);
    s.openness *= 1 - 0.5 * height * exp(-x * x / 0.00002);
}

#ifdef LOOKS
// In a drawing, a narrow shadow lies below the line of each fold. If it changed sides with the light, it would have the steps of the
// triangles.
float drawnShadow(Fold fold, float thickness) {
    float pixel = max(fold.pixel, 1e-5), place = -fold.distance / pixel, width = min(0.024, 0.4 * fold.room) * thickness / pixel;
    return clamp(min(place + 0.5, width) - max(place - 0.5, 0), 0, 1) * look(BASE, vec4(0)).a;
}
#endif

void main() {
    vec4 base = texture(_BaseMap, texCoord) * _BaseColor * tint;
    base.rgb *= 1 + _Hems * hem(tint.a) - uprightSeam();
    Surface s = surfaceOf(base.rgb, _Smoothness, _Metallic, LIT);
    if (_Hems > 0) {
        Fold fold = nearestFold();
        const float HighestWithoutLine = 0.3;   // as in FoldLines
        float thickness = max((fold.height - HighestWithoutLine) / (1 - HighestWithoutLine), foldLine.y);
        inkedLine = vec2(foldLine.x - FoldToFold * round(foldLine.x / FoldToFold), thickness);
        bend(s, fold);
#ifdef LOOKS
        s.color *= 1 - 0.4 * drawnShadow(fold, thickness);
#endif
    }
    emitLitPixel(vec4(lightSurface(s), base.a));
}
#endif
