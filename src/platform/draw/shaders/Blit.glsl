#pragma draw overlay
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 at;
void main() {
    at = uv;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 at;
void main() { result = texture(_MainTex, at); }
#endif
