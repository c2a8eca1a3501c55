// The picture without its surroundings: where nothing stands, only what the hooks drew over the scene is left.
#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
uniform sampler2D _MainTex;
uniform sampler2D _CameraDepth;
uniform sampler2D _CameraOverlay;   // premultiplied

#ifdef VERTEX
out vec2 at;
void main() {
    at = uv;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 at;
void main() {
    vec4 over = texture(_CameraOverlay, at);
    result = texture(_CameraDepth, at).r < 1 ? texture(_MainTex, at) : vec4(over.rgb / max(over.a, 1e-4), over.a);
}
#endif
