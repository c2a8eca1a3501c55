#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Computes ambient occlusion at half resolution. Writes the visibility to r and the view depth to g.
#include "Effects/pass"
#ifdef FRAGMENT
vec3 viewPosition(ivec2 p) {
    float z = 1 / inverseDepthAt(p);
    return vec3((2 * uvOf(p) - 1) * _HalfExtent * (isOrthographic ? 1 : z), z);
}

// Returns the forward or backward difference, whichever has less depth change and so stays on the surface.
vec3 tangent(vec3 center, ivec2 p, ivec2 o) {
    vec3 a = viewPosition(p + o) - center, b = center - viewPosition(p - o);
    return abs(a.z) < abs(b.z) ? a : b;
}

void main() {
    const int N = 10;
    const mat2 rotation = mat2(-0.737369, 0.675490, -0.675490, -0.737369);   // rotation by the golden angle
    ivec2 halfPixel = ivec2(gl_FragCoord.xy), p = 2 * halfPixel;
    vec3 center = viewPosition(p), n = normalize(cross(tangent(center, p, ivec2(0, 1)), tangent(center, p, ivec2(1, 0))));
    n = dot(n, isOrthographic ? vec3(0, 0, 1) : center) > 0 ? -n : n;
    float height = float(textureSize(_CameraDepth, 0).y);
    float radiusPx = min(0.4 * height / (2 * _HalfExtent.y * (isOrthographic ? 1 : center.z)), 0.12 * height);
    float u = float((halfPixel.x & 3) * 4 + ((halfPixel.y + 2 * halfPixel.x) & 3)) / 16, sum = 0;
    vec2 direction = vec2(cos(6.2831853 * u), sin(6.2831853 * u));
    for (int i = 0; i < N; i++) {
        vec3 v = viewPosition(p + ivec2(round(direction * radiusPx * (i + fract(5 * u) + 0.3) / (N + 0.3)))) - center;
        float v2 = dot(v, v), falloff = max(1 - v2 / 0.16, 0);
        sum += max(0, dot(v, n) - 0.004 * center.z) * inversesqrt(v2 + 0.0005) * falloff * falloff * falloff;
        direction = rotation * direction;
    }
    result = vec4(1 / (1 + 0.6 * sum), center.z, 0, 1);
}
#endif
