#include "Shader/Painting/page"

#pragma kernel Quad
void Quad() { put(placed(src) * coverage()); }

vec4 cut(vec4 color, float coverage) { return coverage > 0 ? vec4(color.rgb, color.a * coverage) : vec4(0); }

#pragma kernel CutByMask
void CutByMask() { put(cut(here(src), coverage())); }

#pragma kernel CutByMaskFocus
void CutByMaskFocus() { put(cut(inPanel(src), inPanel(mask).r)); }
