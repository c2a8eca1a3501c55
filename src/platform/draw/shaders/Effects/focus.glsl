// Sharp at a distance. Radii of the discs of light in pixels of the picture, negative in front of the focus.
#include "Effects/pass"
uniform vec3 _Focus;   // metres; how fast discs grow; the largest
#ifdef FRAGMENT
float radius(ivec2 p) { return clamp((1 - _Focus.x * nearness(p)) * _Focus.y, -_Focus.z, _Focus.z); }
#endif
