#include "Shader/Painting/page"

#pragma kernel Quad
void Quad() { put(placed(src) * here(mask).r); }
