#pragma draw transparent _ZWrite=0 _CullMode=0
// A shadow catcher: the ground of a painted sky is only an image, so this darkens it as a real floor would be.
#include "light"
#ifdef VERTEX
out vec3 worldPos;
void main() {
    worldPos = worldPosition();
    gl_Position = clipPosition();
}
#endif
#ifdef FRAGMENT
in vec3 worldPos;
void main() {
    const vec3 weights = vec3(0.2126, 0.7152, 0.0722), up = vec3(0, 1, 0);
    // At grazing angles one pixel covers more ground than a thin shadow is wide. Averaging along its footprint avoids dashed shadows.
    vec3 dx = dFdx(worldPos), dy = dFdy(worldPos), footprint = dot(dx, dx) > dot(dy, dy) ? dx : dy;
#ifdef DRAFT
    const int taps = 1;
#else
    int taps = int(clamp(length(footprint) / 0.02, 1, 8));
#endif
    float lit = 0;
    for (int i = 0; i < taps; i++) {
        vec3 position = worldPos + footprint * ((i + 0.5) / taps - 0.5);
        lit += mainShadow(position, up, toMainMap(position, up));
    }
    float sky = dot(skyLight(up), weights), sun = dot(_LightColor[0].rgb, weights) * max(_LightDirection[0].y, 0);
    emitLight(vec4(0, 0, 0, opacityOver(GroundLight, 0, sun * (1 - lit / taps) / max(sky + sun, 1e-4))));
}
#endif
