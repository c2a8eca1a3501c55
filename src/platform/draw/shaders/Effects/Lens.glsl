#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Bends the picture so that it always fills its frame; with FRINGES its colours part toward the corners.
#include "Effects/pass"
uniform float _Bend;      // barrel above 0
uniform float _Scale = 1;
uniform float _Fringes;
#ifdef FRAGMENT
void main() {
    vec2 size = vec2(textureSize(_MainTex, 0)), o = at - 0.5;
    float whole = dot(size, size), edge = min(size.x, size.y) * min(size.x, size.y) / whole, k = 0.6 * abs(_Bend);
    float out2 = 4 * dot(o * size, o * size) / whole;   // 1 in the corners
    o *= (_Bend > 0 ? (1 + k * out2) / (1 + k) : (1 + k * edge) / (1 + k * out2)) / _Scale;
#ifdef FRINGES
    // A smear of all colours in between: three single pictures would show as three.
    float way = 0.018 * _Fringes * sqrt(4 * dot(o * size, o * size) / whole);
    vec4 sum = vec4(0);
    for (int i = -3; i <= 3; i++) {
        float t = i / 3.0;
        vec3 share = max(1 - 1.5 * abs(t - vec3(-2, 0, 2) / 3), 0) / 2;
        sum += texture(_MainTex, 0.5 + o * (1 + way * t)) * vec4(share, share.g);
    }
    result = sum;
#else
    result = texture(_MainTex, 0.5 + o);
#endif
    if (max(abs(o.x), abs(o.y)) > 0.5) result = vec4(0, 0, 0, 1);   // only for scales below 1
}
#endif
