#pragma draw opaque
// The glass of a lamp that comes on under a dark sky.
uniform vec4 _BaseColor = vec4(1);
uniform vec4 _GlowColor = vec4(1);
uniform float _Smoothness = 0.3;
uniform float _Metallic = 0;
#include "surface"

#ifdef FRAGMENT
void main() {
    float sky = dot(_SkyLight[0].rgb, vec3(0.2126, 0.7152, 0.0722)), dark = 1 - smoothstep(0.12, 0.3, sky);
    vec4 base = _BaseColor * tint;
    vec3 reflected = lightSurface(surfaceOf(base.rgb, _Smoothness, _Metallic, LIT));
    emitLitPixel(vec4(reflected + 2 * dark * toLinear(_GlowColor.rgb), base.a));
}
#endif
