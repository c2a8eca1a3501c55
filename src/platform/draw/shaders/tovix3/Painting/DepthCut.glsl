// Removes the background: where the scene has no geometry, only the overlays remain.
#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
uniform sampler2D _MainTex;
uniform sampler2D _CameraDepth;
uniform sampler2D _CameraOverlay;   // premultiplied

#ifdef VERTEX
out vec2 texCoord;
void main() {
    texCoord = uv;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 texCoord;
void main() {
    vec4 over = texture(_CameraOverlay, texCoord);
    result = texture(_CameraDepth, texCoord).r < 1 ? texture(_MainTex, texCoord) : vec4(over.rgb / max(over.a, 1e-4), over.a);
}
#endif
