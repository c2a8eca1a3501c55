#pragma draw transparent _ZWrite=0 _CullMode=0
// Darkens what lies behind a unit square in the XZ plane by the alpha of a texture.
uniform sampler2D _MainTex;
uniform float _Strength = 1;

#ifdef VERTEX
out vec2 texCoord;
void main() {
    texCoord = mainUv(position.xz);
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 texCoord;
// Not emit, which discards faint pixels and so would give the shadow an edge.
void main() { result = vec4(0, 0, 0, opacityOver(GroundLight, 0, texture(_MainTex, texCoord).a * _Strength)); }
#endif
