#pragma draw overlay
uniform sampler2D _MainTex;
uniform float _Opacity = 1;

#ifdef VERTEX
out vec2 texCoord;
void main() {
    texCoord = uv;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 texCoord;
void main() { result = texture(_MainTex, texCoord) * vec4(1, 1, 1, _Opacity); }
#endif
