// The vertex stage and the output function shared by all lit shaders.
#include "light"

#if defined VERTEX && defined STRANDS
// The direction of the hair, of which `above` has two numbers (see HairMesh.FromAbove).
vec3 strandOfVertex(vec2 above, vec3 normal) {
    vec3 up = normalize(_Skull[1] + 1e-9), front = normalize(_Skull[2] + 1e-9), along = above.x * cross(up, front) + above.y * front;
    return along - (up + normal) * (dot(along, normal) / max(0.05, 1 + dot(up, normal)));
}
#endif

// Without "centroid", multisampling extrapolates beyond triangles smaller than a pixel, and distant eyelashes sparkle.
#ifdef VERTEX
out vec3 worldPos;
centroid out vec3 surfaceNormal;
out vec2 texCoord;
centroid out vec4 tint;
centroid out float openness;
#ifdef CHARACTER
centroid out vec3 ambient;
out vec3 inShadowMap;
#endif
out vec2 foldLine;
#ifdef STRANDS
centroid out vec3 strand;
out float spread;
#endif
#ifdef MARKS
centroid out vec3 mark;
#endif

void main() {
    worldPos = worldPosition();
    surfaceNormal = worldNormal();
    texCoord = mainUv(uv);
    openness = 1 - occlusion;
    tint = color;
#ifdef CHARACTER
    ambient = ambientOn(surfaceNormal);
#ifdef DRAFT
    // In the shadow map, folded cloth has so few triangles that it would shadow itself.
    inShadowMap = toMainMap(worldPos + 0.02 * _LightDirection[0].xyz, surfaceNormal);
#else
    inShadowMap = toMainMap(worldPos, surfaceNormal);
#endif
#endif
#if defined DRAFT && !defined STRANDS
    // Across coarser triangles, the lines of folds would look torn. Only drawn brows stay, whose second number is below -1 (see SkinLines),
    // and the soft folds of faces.
    foldLine = vertexFoldLine * max(step(vertexFoldLine.y, -0.5), float(round(vertexFoldLine.x) == 2));
#else
    foldLine = vertexFoldLine;
#endif
#ifdef STRANDS
    // Strands are mapped as in perspective. Otherwise they would have a kink in each triangle where they spread or meet.
    spread = max(length(uv2), 0.01);
    texCoord.x *= spread;
    strand = strandOfVertex(uv2 / spread, surfaceNormal);
#endif
#ifdef MARKS
    mark = markOfVertex();
#endif
    gl_Position = _ViewProjection * vec4(worldPos, 1);
}
#endif

#ifdef FRAGMENT
in vec3 worldPos;
centroid in vec3 surfaceNormal;
in vec2 texCoord;
centroid in vec4 tint;
centroid in float openness;
#ifdef CHARACTER
centroid in vec3 ambient;
in vec3 inShadowMap;
#endif
in vec2 foldLine;   // Centroids would falsify its slope.
#ifdef STRANDS
centroid in vec3 strand;
in float spread;
#endif
#ifdef MARKS
centroid in vec3 mark;
#endif

Surface surfaceOf(vec3 display, float smoothness, float metallic, int style) {
    Surface s;
    s.color = toLinear(display);
#ifdef CHARACTER
    s.ambient = ambient;
    s.inShadowMap = inShadowMap;
#endif
    s.position = worldPos;
    s.normal = normalize(gl_FrontFacing ? surfaceNormal : -surfaceNormal);
    s.smoothness = clamp(smoothness, 0, 1);
    s.metallic = clamp(metallic, 0, 1);
    s.openness = clamp(openness, 0, 1);
#ifndef CHARACTER   // see toContactMap
    s.openness *= groundOpenness(toContactMap(worldPos, s.normal), s.normal.y);
#endif
    s.style = style;
    s.inFold = 0;
    return s;
}

float creases = round(foldLine.x);   // see FineLine.Crease
vec2 inkedLine = foldLine - vec2(creases, 0);   // what inkOf gets

void emitLitPixel(vec4 light) {
    emitLight(light);
#if defined OPAQUE && defined MARKS
    secondResult.gba = markOf(mark);
    result *= 1 + inkOf(inkedLine, length(vec2(dFdx(foldLine.x), dFdy(foldLine.x))));   // An opacity above 1 is ink. OutlineFind draws it.
#endif
}

void emitSurface(vec4 display, float smoothness, float metallic, int style) {
    emitLitPixel(vec4(lightSurface(surfaceOf(display.rgb, smoothness, metallic, style)), display.a));
}
#endif
