#include "Shader/Painting/page"
uniform vec4 bgColor;

// Replaces instead of blending, so that a transparent colour cuts a hole.
#pragma kernel FillColorMask
void FillColorMask() { put(mix(here(dst), bgColor, coverage())); }
