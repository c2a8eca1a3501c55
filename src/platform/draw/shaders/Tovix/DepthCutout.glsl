#pragma draw opaque _CullMode=0
// The shadow map pass of materials with an alpha channel. It is drawn with the material's own properties.
uniform sampler2D _BaseMap;
uniform vec4 _BaseColor = vec4(1);
uniform float _Cutoff = 0.5;

#ifdef VERTEX
out vec2 texCoord;

void main() {
    texCoord = mainUv(uv);
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 texCoord;

void main() {
    if (texture(_BaseMap, texCoord).a * _BaseColor.a < _Cutoff) discard;
}
#endif
