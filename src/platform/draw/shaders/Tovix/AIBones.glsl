#pragma draw opaque _CullMode=0
uniform vec4 _Color = vec4(1);

#ifdef VERTEX
out vec4 tint;
void main() {
    tint = color * _Color;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec4 tint;
void main() { emit(tint); }
#endif
