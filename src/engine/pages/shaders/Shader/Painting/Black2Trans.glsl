#include "Shader/Painting/page"

// The sRGB transfer function.
#pragma kernel Gama
void Gama() {
    vec4 color = max(here(src), 0);
    put(vec4(mix(1.055 * pow(color.rgb, vec3(1 / 2.4)) - 0.055, 12.92 * color.rgb, lessThan(color.rgb, vec3(0.0031308))), color.a));
}
