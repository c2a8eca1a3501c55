#pragma draw opaque
// Looks like Lit, for matt things of one colour while the view moves. All that changes evenly over a flat surface is computed by vertex.
// HIGH and AVERTED leave out what cannot reach a surface; see ShadowReach.
#define PLAIN
uniform vec4 _BaseColor = vec4(1);
uniform float _Smoothness = 0.3;
#include "light"

// Not normalized, so that it changes evenly.
vec3 toEyeFrom(vec3 world) { return _EyePosition.w > 0.5 ? -_EyeForward.xyz : _EyePosition.xyz - world; }

#ifdef VERTEX
out vec3 worldPos, surfaceNormal, tint, ambient, inShadowMap, reflected;
out vec2 facing;

void main() {
    worldPos = worldPosition();
    surfaceNormal = worldNormal();
    tint = toLinear((_BaseColor * color).rgb);
    ambient = ambientOn(surfaceNormal) * tint;
    inShadowMap = toMainMap(worldPos, surfaceNormal);
    vec3 toEye = toEyeFrom(worldPos), mirrored = reflect(-toEye, surfaceNormal);
    facing = vec2(dot(surfaceNormal, _LightDirection[0].xyz), dot(surfaceNormal, toEye));
    reflected = vec3(dot(_BlurredSky[0].xyz, mirrored), dot(_BlurredSky[1].xyz, mirrored), dot(_BlurredSky[2].xyz, mirrored));
    gl_Position = _ViewProjection * vec4(worldPos, 1);
}
#endif

#ifdef FRAGMENT
in vec3 worldPos, surfaceNormal, tint, ambient, inShadowMap, reflected;
in vec2 facing;

void main() {
    const float Reflectance = 0.04;
    vec3 toEye = toEyeFrom(worldPos);
    float perMetre = inversesqrt(dot(toEye, toEye)), toLight = facing.x, edge = 1 - max(facing.y * perMetre, 0);
#ifdef HIGH
    const float openness = 1;
#else
    float openness = groundOpenness(worldPos, surfaceNormal);
#endif
    vec3 sum = ambient * bounced(tint, openness);

#ifndef AVERTED
    vec3 sun = _LightColor[0].rgb * (mainShadow(worldPos, surfaceNormal, inShadowMap) * (0.6 + 0.4 * openness));
#ifdef COOKIES
    if (_LightColor[0].w > 0) sun *= cookie(0, worldPos, 0);
#endif
    float gloss = highlight(_Smoothness, toLight, 1 - edge, dot(_LightDirection[0].xyz, toEye) * perMetre);
    sum += sun * (tint * max(toLight, 0) + Reflectance * gloss);
#endif
#ifdef LAMPS
    Surface s = Surface(tint, worldPos, normalize(surfaceNormal), _Smoothness, 0, openness, LIT);
    sum += lampLight(s, toEye * perMetre, vec3(Reflectance));
#endif

    float fresnel = Reflectance + max(_Smoothness - Reflectance, 0) * edge * edge * edge * edge;
    vec3 sky = max(reflected * perMetre + vec3(_BlurredSky[0].w, _BlurredSky[1].w, _BlurredSky[2].w), 0);
    emitLight(vec4(sum + sky * (fresnel * min(1, 2 * _Smoothness) * openness), 1));
}
#endif
