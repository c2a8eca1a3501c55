#pragma draw opaque
// Looks like Lit, for matt things of one colour while the view moves. All that changes evenly over a flat surface is computed by vertex.
// The vertices pass on uniforms, too: a software renderer reads an input once for eight pixels, but a uniform separately for each of them.
// HIGH and AVERTED leave out what cannot reach a surface; see ShadowReach.
#define PLAIN
uniform vec4 _BaseColor = vec4(1);
uniform float _Smoothness = 0.3;
#include "light"

#ifdef VERTEX
out vec3 worldPos, surfaceNormal, tint, ambient, inShadowMap, inFarMap, inContactMap;
out vec3 toEye;       // not normalized, so that it changes evenly
out vec3 facing;      // the products of the normal and the light, the normal and toEye, and the light and toEye
out vec3 reflected;
flat out vec4 sun;    // colour, strength of the shadow
flat out vec4 sky;    // the mean of what is reflected, smoothness
#ifdef MARKS
out vec3 mark;
#endif

void main() {
    worldPos = worldPosition();
    surfaceNormal = worldNormal();
    tint = toLinear((_BaseColor * color).rgb);
    ambient = ambientOn(surfaceNormal) * tint;
    inShadowMap = toMainMap(worldPos, surfaceNormal);
    inFarMap = toFarMap(worldPos, surfaceNormal);
    inContactMap = toContactMap(worldPos, surfaceNormal);
    toEye = _EyePosition.w > 0.5 ? -_EyeForward.xyz : _EyePosition.xyz - worldPos;
    vec3 toLight = _LightDirection[0].xyz, mirrored = reflect(-toEye, surfaceNormal);
    facing = vec3(dot(surfaceNormal, toLight), dot(surfaceNormal, toEye), dot(toLight, toEye));
    reflected = vec3(dot(_BlurredSky[0].xyz, mirrored), dot(_BlurredSky[1].xyz, mirrored), dot(_BlurredSky[2].xyz, mirrored));
    sun = vec4(_LightColor[0].rgb, _LightCone[0].w);
    sky = vec4(_BlurredSky[0].w, _BlurredSky[1].w, _BlurredSky[2].w, _Smoothness);
#ifdef MARKS
    mark = markOfVertex();
#endif
    gl_Position = _ViewProjection * vec4(worldPos, 1);
}
#endif

#ifdef FRAGMENT
in vec3 worldPos, surfaceNormal, tint, ambient, inShadowMap, inFarMap, inContactMap, toEye, facing, reflected;
flat in vec4 sun, sky;
#ifdef MARKS
in vec3 mark;
#endif

void main() {
    const float Reflectance = 0.04;
    float perMetre = inversesqrt(dot(toEye, toEye)), edge = 1 - max(facing.y * perMetre, 0), smoothness = sky.w;
#ifdef HIGH
    const float openness = 1;
#else
    float openness = groundOpenness(inContactMap, surfaceNormal.y);
#endif
    vec3 sum = ambient * bounced(tint, openness);

#ifndef AVERTED
    vec3 light = sun.rgb * (mainShadow(surfaceNormal, inShadowMap, inFarMap, sun.w) * (0.6 + 0.4 * openness));
#ifdef COOKIES
    if (_LightColor[0].w > 0) light *= cookie(0, worldPos, 0);
#endif
    float gloss = highlight(smoothness, facing.x, 1 - edge, facing.z * perMetre);
    sum += light * (tint * max(facing.x, 0) + Reflectance * gloss);
#endif
#ifdef LAMPS
    Surface s = Surface(tint, worldPos, normalize(surfaceNormal), vec4(0), smoothness, 0, openness, LIT, 0, 0, 0, 0, 0);
    sum += lampLight(s, toEye * perMetre, vec3(Reflectance));
#endif

    float fresnel = Reflectance + max(smoothness - Reflectance, 0) * edge * edge * edge * edge;
    sum += max(reflected * perMetre + sky.rgb, 0) * (fresnel * min(1, 2 * smoothness) * openness);
    emitLight(vec4(sum, 1));
#ifdef MARKS
    secondResult.gba = markOf(mark);
#endif
}
#endif
