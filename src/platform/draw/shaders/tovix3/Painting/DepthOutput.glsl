// Distance from the near plane (black) to the far one (white).
#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
uniform sampler2D _CameraDepth;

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
    float near = _Range.x, far = _Range.y, depth = texture(_CameraDepth, at).r;
    float metres = 2 * far * near / ((far + near) - (2 * depth - 1) * (far - near));
    float grey = _Range.z > 0.5 ? depth : clamp((metres - near) / (far - near), 0, 1);
    result = vec4(vec3(grey), 1);
}
#endif
