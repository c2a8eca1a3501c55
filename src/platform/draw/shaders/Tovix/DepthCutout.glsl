#pragma draw opaque _CullMode=0
// The shadow map pass of materials with an alpha channel. It is drawn with the material's own properties.
uniform sampler2D _BaseMap;
uniform vec4 _BaseColor = vec4(1);
uniform float _Cutoff = 0.5;

#ifdef VERTEX
out vec2 texCoord;
out float opacity;

void main() {
    texCoord = mainUv(uv);
    opacity = color.a;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 texCoord;
in float opacity;

void main() {
    if (texture(_BaseMap, texCoord).a * _BaseColor.a * opacity < _Cutoff) discard;
}
#endif
