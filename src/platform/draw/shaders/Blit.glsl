#pragma draw overlay
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 texCoord;
void main() {
    texCoord = uv;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 texCoord;
void main() { result = texture(_MainTex, texCoord); }
#endif
