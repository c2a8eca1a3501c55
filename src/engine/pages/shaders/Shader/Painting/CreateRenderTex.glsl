#include "Shader/Painting/page"

#pragma kernel Quad
void Quad() { put(placed(src) * here(mask).r); }

#pragma kernel CutByMask
void CutByMask() { put(here(src) * here(mask).r); }
