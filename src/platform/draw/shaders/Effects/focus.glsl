// The circle of confusion: its radius in pixels, negative in front of the focus distance.
#include "Effects/pass"
uniform vec4 _Focus;   // focus distance in metres, radius scale, maximum radius, pixels per texel of the blurred image
#ifdef FRAGMENT
float radius(ivec2 p) { return clamp((1 - _Focus.x * inverseDepthAt(p)) * _Focus.y, -_Focus.z, _Focus.z); }
#endif
