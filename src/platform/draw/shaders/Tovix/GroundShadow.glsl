#pragma draw transparent _ZWrite=0 _CullMode=0
// A shadow catcher: the ground of a painted sky is only an image, so this darkens it as a real floor would be.
#include "light"
#ifdef VERTEX
out vec3 worldPos, inShadowMap, inFarMap;
flat out float sunShare;   // of the light on the ground
flat out float strength;   // of the shadow
void main() {
    const vec3 weights = vec3(0.2126, 0.7152, 0.0722), up = vec3(0, 1, 0);
    worldPos = worldPosition();
    inShadowMap = toMainMap(worldPos, up);
    inFarMap = toFarMap(worldPos, up);
    float sky = dot(skyLight(up), weights), sun = dot(_LightColor[0].rgb, weights) * max(_LightDirection[0].y, 0);
    sunShare = sun / max(sky + sun, 1e-4);
    strength = _LightCone[0].w;
    gl_Position = clipPosition();
}
#endif
#ifdef FRAGMENT
in vec3 worldPos, inShadowMap, inFarMap;
flat in float sunShare, strength;
void main() {
    // At grazing angles one pixel covers more ground than a thin shadow is wide. Averaging along its footprint avoids dashed shadows.
    vec3 dx = dFdx(worldPos), dy = dFdy(worldPos);
    bool isAlongX = dot(dx, dx) > dot(dy, dy);
    vec3 footprint = isAlongX ? dFdx(inShadowMap) : dFdy(inShadowMap), farFootprint = isAlongX ? dFdx(inFarMap) : dFdy(inFarMap);
#ifdef DRAFT
    const int taps = 1;
#else
    int taps = int(clamp(length(isAlongX ? dx : dy) / 0.02, 1, 8));
#endif
    float lit = 0;
    for (int i = 0; i < taps; i++) {
        float along = (i + 0.5) / taps - 0.5;
        lit += mainShadow(vec3(0, 1, 0), inShadowMap + along * footprint, inFarMap + along * farFootprint, strength);
    }
    emitLight(vec4(0, 0, 0, opacityOver(GroundLight, 0, sunShare * (1 - lit / taps))));
}
#endif
