#pragma draw opaque _CullMode=0
// A double-sided, depth-only pass for shadow maps.
#ifdef VERTEX
void main() { gl_Position = clipPosition(); }
#endif
#ifdef FRAGMENT
void main() { }
#endif
