#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// How much of the light from all around corners keep away, at half the size. Writes it with the distance.
#include "Effects/pass"
#ifdef FRAGMENT
vec3 place(ivec2 p) {
    float z = 1 / nearness(p);
    return vec3((2 * uvOf(p) - 1) * _Lens * (isFlat ? 1 : z), z);
}

// Of the two steps the one that stays on the surface.
vec3 along(vec3 here, ivec2 p, ivec2 o) {
    vec3 a = place(p + o) - here, b = here - place(p - o);
    return abs(a.z) < abs(b.z) ? a : b;
}

void main() {
    const int N = 10;
    const mat2 turn = mat2(-0.737369, 0.675490, -0.675490, -0.737369);   // by 2.39996
    ivec2 half_ = ivec2(gl_FragCoord.xy), p = 2 * half_;
    vec3 here = place(p), n = normalize(cross(along(here, p, ivec2(0, 1)), along(here, p, ivec2(1, 0))));
    n = dot(n, isFlat ? vec3(0, 0, 1) : here) > 0 ? -n : n;
    float height = float(textureSize(_CameraDepth, 0).y);
    float reach = min(0.4 * height / (2 * _Lens.y * (isFlat ? 1 : here.z)), 0.12 * height);
    float u = float((half_.x & 3) * 4 + ((half_.y + 2 * half_.x) & 3)) / 16, sum = 0;
    vec2 way = vec2(cos(6.2831853 * u), sin(6.2831853 * u));
    for (int i = 0; i < N; i++) {
        vec3 v = place(p + ivec2(round(way * reach * (i + fract(5 * u) + 0.3) / (N + 0.3)))) - here;
        float v2 = dot(v, v), near = max(1 - v2 / 0.16, 0);
        sum += max(0, dot(v, n) - 0.004 * here.z) * inversesqrt(v2 + 0.0005) * near * near * near;
        way = turn * way;
    }
    result = vec4(1 / (1 + 0.6 * sum), here.z, 0, 1);
}
#endif
