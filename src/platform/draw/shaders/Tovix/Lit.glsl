#pragma draw opaque
uniform sampler2D _BaseTexture;
uniform float _Tex_Brightness = 1;
uniform float _Tex_Hue = 0;   // degrees
uniform float _Tex_Saturation = 1;
uniform vec4 _BaseColor = vec4(1);
uniform float _Metallic_intensity = 0;
uniform sampler2D _Metallic_Tex;
uniform float _RoughSmooth = 0.3;
uniform sampler2D _Rough_Intensity;
#include "surface"

#ifdef FRAGMENT
// Rotates about the grey axis, which roughly preserves lightness.
vec3 rotateHue(vec3 c, float degrees) {
    float a = radians(degrees);
    vec3 axis = vec3(0.57735);
    return c * cos(a) + cross(axis, c) * sin(a) + axis * dot(axis, c) * (1 - cos(a));
}

void main() {
    vec4 base = texture(_BaseTexture, texCoord);
    base.rgb = rotateHue(base.rgb, _Tex_Hue);
    base.rgb = mix(vec3(dot(base.rgb, vec3(0.2126, 0.7152, 0.0722))), base.rgb, _Tex_Saturation) * _Tex_Brightness;
    emitSurface(clamp(base, 0, 1) * _BaseColor * tint,
        _RoughSmooth * texture(_Rough_Intensity, texCoord).r, _Metallic_intensity * texture(_Metallic_Tex, texCoord).r, LIT);
}
#endif
