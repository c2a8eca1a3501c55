#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#include "Effects/pass"
uniform sampler2D _Occlusion;
uniform sampler2D _Marks;
uniform float _OnCharacters = 1;
#ifdef FRAGMENT
void main() {
    ivec2 p = ivec2(gl_FragCoord.xy), last = textureSize(_Occlusion, 0) - 1;
    float z = 1 / inverseDepthAt(p);
    vec2 sum = vec2(1e-4);
    for (int i = 0; i < 4; i++) {
        vec2 s = texelFetch(_Occlusion, min(p / 2 + ivec2(i & 1, i >> 1), last), 0).rg;
        vec2 part = mix(vec2(1), vec2(p & 1), vec2(i & 1, i >> 1));
        sum += vec2(s.r, 1) * sat(2 - abs(s.g - z) / (0.03 * z)) * part.x * part.y;
    }
    float light = sum.r / sum.g;
#ifdef CHARACTERS
    light = mix(1, light, mix(1, _OnCharacters, step(0.5, texelFetch(_Marks, p, 0).r)));
#endif
    vec4 scene = texelFetch(_MainTex, p, 0);
    result = vec4(scene.rgb * light, scene.a);
}
#endif
