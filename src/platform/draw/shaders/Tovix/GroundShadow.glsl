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
    // Seen along the floor, a pixel covers more of it than a chair's leg is wide: without a mean its shadow is a row of dashes.
    vec3 wide = dFdx(place), deep = dFdy(place), reach = dot(wide, wide) > dot(deep, deep) ? wide : deep;
    int reads = int(clamp(length(reach) / 0.02, 1, 8));
    float lit = 0;
    for (int i = 0; i < reads; i++) lit += mainShadow(place + reach * ((i + 0.5) / reads - 0.5), up);
    float sky = dot(skyLight(up), weights), sun = dot(_LightColor[0].rgb, weights) * max(_LightWay[0].y, 0);
    emitLight(vec4(0, 0, 0, sun * (1 - lit / reads) / max(sky + sun, 1e-4)));
}
#endif
