// The circle of confusion: its radius in pixels, negative in front of the focus distance.
#include "Effects/pass"
uniform vec4 _Focus;   // focus distance in metres, radius scale, maximum radius, pixels per texel of the blurred image

#ifdef FRAGMENT
float radiusAt(float inverseDepth) { return clamp((1 - _Focus.x * inverseDepth) * _Focus.y, -_Focus.z, _Focus.z); }

float radius(ivec2 p) { return radiusAt(inverseDepthAt(p)); }

// How much of something comes from the blurred image.
float blur(float radius) { return smoothstep(0.25, 1.0, abs(radius) / _Focus.w); }

#ifdef LINES
#include "Effects/lines"
uniform sampler2D _LineBlur;

// A line lies outside the surface to which it belongs, but blurs with it.
float lineRadius(ivec2 p) { return (2 * texelFetch(_LineBlur, p, 0).r - 1) * _Focus.z; }
#endif
#endif
