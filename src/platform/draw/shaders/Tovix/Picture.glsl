#pragma draw transparent _CullMode=0
uniform sampler2D _MainTex;
uniform vec4 _Color = vec4(1);

#ifdef VERTEX
out vec2 texCoord;
out vec4 tint;
void main() {
    texCoord = mainUv(uv);
    tint = color * _Color;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 texCoord;
in vec4 tint;
void main() { emit(texture(_MainTex, texCoord) * tint); }
#endif
