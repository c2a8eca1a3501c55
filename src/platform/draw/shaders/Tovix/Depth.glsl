#pragma draw opaque _CullMode=0
// Shadow maps want nothing but the depth, from both sides.
#ifdef VERTEX
void main() { gl_Position = clipPosition(); }
#endif
#ifdef FRAGMENT
void main() { }
#endif
