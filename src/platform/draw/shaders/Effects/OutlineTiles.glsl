#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Finds the tiles that show more than an even part of one thing. With SPREAD, adds those from which a line can reach such a tile, or another
// surface. OutlineFind looks for lines in these.
#include "Effects/marks"
uniform int _Reach;   // in tiles

#ifdef FRAGMENT
const float MaxBend = 0.0003;   // relative to the distance
const float MaxTurn = 0.03;     // of the marks

float largest(vec4 v) { return max(max(v.r, v.g), max(v.b, v.a)); }

// The inverse depth of a flat surface is a linear function of the place in the picture. Returns the value at a corner and the slopes.
vec3 planeAt(ivec2 corner) {
    const int Last = Across * (TileSize - 1);
    float q = sceneInverseDepth(corner);
    return vec3(q, (vec2(sceneInverseDepth(corner + ivec2(Last, 0)), sceneInverseDepth(corner + ivec2(0, Last))) - q) / Last);
}

void main() {
    ivec2 tile = ivec2(gl_FragCoord.xy), corner = Across * TileSize * tile;
#ifdef SPREAD
    ivec2 last = textureSize(_MainTex, 0) - 1;
    vec4 mark = markAt(corner);
    vec3 plane = planeAt(corner);
    float found = 0;
    for (int y = -_Reach; y <= _Reach; y++)
        for (int x = -_Reach; x <= _Reach; x++) {
            ivec2 other = clamp(tile + ivec2(x, y), ivec2(0), last), at = Across * TileSize * other;
            float bend = abs(sceneInverseDepth(at) - plane.x - dot(plane.yz, vec2(at - corner)));
            float turn = largest(abs(markAt(at) - mark) * vec4(100, 1, 1, 1));
            found = max(found, max(texelFetch(_MainTex, other, 0).r, max(step(3 * MaxBend * plane.x, bend), step(3 * MaxTurn, turn))));
        }
    result = vec4(found);
#else
    vec4 mark = markAt(corner), turn = vec4(0);
    vec3 plane = planeAt(corner);
    float bend = 0, ink = 0;
    for (int y = 0; y < TileSize; y++)
        for (int x = 0; x < TileSize; x++) {
            ivec2 o = Across * ivec2(x, y);
            ink = max(ink, texelFetch(_MainTex, TileSize * tile + ivec2(x, y), 0).a - 1);
            bend = max(bend, abs(sceneInverseDepth(corner + o) - plane.x - dot(plane.yz, vec2(o))));
            // Even the thinnest detail lies on some of the samples if they take turns.
            turn = max(turn, abs(markAt(corner + o + ivec2(x + y / 2, y + x / 2) % Across) - mark));
        }
    result = vec4(max(max(step(MaxBend * plane.x, bend), step(0.02, ink)), step(MaxTurn, largest(turn * vec4(100, 1, 1, 1)))));
#endif
}
#endif
