#pragma draw overlay
#include "Hidden/panorama"

uniform sampler2D _MainTex;
uniform float _Overscan = 1;

#ifdef FRAGMENT
vec4 lookUp(vec3 direction) {
    vec2 point = direction.xy / (max(direction.z, 1e-6) * _FovExpansion);
    bool isSeen = direction.z > 0 && max(abs(point.x), abs(point.y)) <= _Overscan;
    return vec4(textureLod(_MainTex, clamp(point, -1, 1) * 0.5 + 0.5, 0).rgb, isSeen);
}
#endif
