#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Distorts the image, scaled so that it fills the frame. Lens.cs has the same formula. FRINGES adds chromatic aberration toward the corners.
#include "Effects/pass"
uniform float _Distortion;   // positive for barrel distortion
uniform float _Scale = 1;
uniform float _Vertical = 1;
uniform float _Fringes;
uniform vec4 _Outside;
#ifdef FRAGMENT
void main() {
    vec2 size = vec2(textureSize(_MainTex, 0)), o = texCoord - 0.5;
    float diagonalSquared = dot(size, size), edge = min(size.x, size.y) * min(size.x, size.y) / diagonalSquared, k = 0.6 * abs(_Distortion);
    vec2 axes = vec2(1, _Vertical);
    vec2 extent = size * axes;
    float radiusSquared = 4 * dot(o * extent, o * extent) / dot(extent, extent);   // 1 in the corners
    float stretch = _Distortion > 0 ? (1 + k * radiusSquared) / (1 + k) : (1 + k * edge) / (1 + k * radiusSquared);
    o *= mix(vec2(1), vec2(stretch), axes) / _Scale;
#ifdef FRINGES
    // Samples a continuous spectrum; with one sample per channel three separate images would be visible.
    float spread = 0.018 * _Fringes * sqrt(4 * dot(o * size, o * size) / diagonalSquared);
    vec4 sum = vec4(0);
    for (int i = -3; i <= 3; i++) {
        float t = i / 3.0;
        vec3 weight = max(1 - 1.5 * abs(t - vec3(-2, 0, 2) / 3), 0) / 2;
        sum += texture(_MainTex, 0.5 + o * (1 + spread * t)) * vec4(weight, weight.g);
    }
    result = sum;
#else
    result = texture(_MainTex, 0.5 + o);
#endif
    if (max(abs(o.x), abs(o.y)) > 0.5) result = _Outside;   // only happens for scales below 1
}
#endif
