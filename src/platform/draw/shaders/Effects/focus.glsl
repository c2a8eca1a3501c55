// The circle of confusion: its radius in pixels, negative in front of the focus distance.
#include "Effects/pass"
#include "Effects/lines"
uniform vec4 _Focus;   // focus distance in metres, radius scale, maximum radius, pixels per texel of the blurred image
uniform float _LineReach;   // in pixels

#ifdef FRAGMENT
float radius(ivec2 p) {
    float inverse = inverseDepthAt(p);
#ifdef LINES
    // A line lies outside the surface to which it belongs, but must blur with it.
    const vec2 directions[4] = vec2[](vec2(1, 0), vec2(0, 1), vec2(-1, 0), vec2(0, -1));
    int count = texelFetch(_Lines, p, 0).a > 0.02 ? 8 : 0;
    for (int i = 0; i < count; i++)
        inverse = max(inverse, inverseDepthAt(p + ivec2((i < 4 ? 1 : 0.5) * _LineReach * directions[i & 3])));
#endif
    return clamp((1 - _Focus.x * inverse) * _Focus.y, -_Focus.z, _Focus.z);
}

// How much of the pixel comes from the blurred image.
float blur(ivec2 p) { return smoothstep(0.25, 1.0, abs(radius(p)) / _Focus.w); }
#endif
