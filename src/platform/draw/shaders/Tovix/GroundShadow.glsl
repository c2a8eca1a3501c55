#pragma draw transparent _ZWrite=0 _CullMode=0
// The floor of a painted sky is a picture, which receives no shadow: this darkens it as a real floor would be.
#include "light"
#ifdef VERTEX
out vec3 place;
void main() { place = worldPosition(); gl_Position = clipPosition(); }
#endif
#ifdef FRAGMENT
in vec3 place;
void main() {
    const vec3 weights = vec3(0.2126, 0.7152, 0.0722), up = vec3(0, 1, 0);
    float sky = dot(skyLight(up), weights), sun = dot(_LightColor[0].rgb, weights) * max(_LightWay[0].y, 0);
    emitLight(vec4(0, 0, 0, sun * (1 - mainShadow(place, up)) / max(sky + sun, 1e-4)));
}
#endif
