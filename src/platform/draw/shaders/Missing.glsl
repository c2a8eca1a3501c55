#ifdef VERTEX
void main() { gl_Position = clipPosition(); }
#endif
#ifdef FRAGMENT
void main() { emit(vec4(1, 0, 1, 1)); }
#endif
