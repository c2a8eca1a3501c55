#pragma draw overlay
#include "Hidden/panorama"

// The faces +X, -X, +Y, -Y, +Z and -Z, each as its camera sees it.
uniform sampler2D _RT0;
uniform sampler2D _RT1;
uniform sampler2D _RT2;
uniform sampler2D _RT3;
uniform sampler2D _RT4;
uniform sampler2D _RT5;

#ifdef FRAGMENT
vec4 face(sampler2D image, float right, float up, float forward) {
    return vec4(textureLod(image, vec2(right, up) / forward * 0.5 + 0.5, 0).rgb, 1);
}

vec4 lookUp(vec3 d) {
    vec3 size = abs(d);
    if (size.x >= max(size.y, size.z)) return d.x > 0 ? face(_RT0, -d.z, d.y, d.x) : face(_RT1, d.z, d.y, -d.x);
    if (size.y >= size.z) return d.y > 0 ? face(_RT2, d.x, -d.z, d.y) : face(_RT3, d.x, d.z, -d.y);
    return d.z > 0 ? face(_RT4, d.x, d.y, d.z) : face(_RT5, -d.x, d.y, -d.z);
}
#endif
