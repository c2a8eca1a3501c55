#pragma draw opaque
uniform sampler2D _BaseTexture;
uniform vec4 _BaseColor = vec4(1);
uniform float _Smoothness = 0.35;
uniform float _Metallic = 0;
uniform float _Paint = 1;   // 0 hides what the vertices have painted over the skin
#include "surface"

#ifdef FRAGMENT
void main() {
    vec4 skin = texture(_BaseTexture, picture) * _BaseColor;
    // A vertex's colour lies over the skin, which shows through by its alpha: lips stay lips on dark skin too.
    emitSurface(vec4(mix(tint.rgb, skin.rgb, mix(1, tint.a, _Paint)), skin.a), _Smoothness, _Metallic, SKIN);
}
#endif
