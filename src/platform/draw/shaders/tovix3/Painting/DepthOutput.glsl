// Shows depth as grey: white for the nearest geometry, darker with distance, black for the background. It is normalized to the visible
// geometry, because over the whole range from near to far plane every figure would be black.
#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
uniform sampler2D _CameraDepth;

// Decreases with distance: the reciprocal depth, or for orthographic cameras the remaining fraction of the depth range.
float closeness(float depth) {
    float near = _Range.x, far = _Range.y;
    return _Range.z > 0.5 ? 1 - depth : ((far + near) - (2 * depth - 1) * (far - near)) / (2 * far * near);
}

#ifdef VERTEX
out vec2 texCoord;
flat out vec2 range;   // closeness of the furthest and the nearest geometry, sampled on a grid

void main() {
    const ivec2 gridSize = ivec2(48, 32);
    range = vec2(1e9, 0);
    for (int y = 0; y < gridSize.y; y++)
        for (int x = 0; x < gridSize.x; x++) {
            float depth = textureLod(_CameraDepth, (vec2(x, y) + 0.5) / gridSize, 0).r;
            if (depth < 1) range = vec2(min(range.x, closeness(depth)), max(range.y, closeness(depth)));
        }
    texCoord = uv;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 texCoord;
flat in vec2 range;

void main() {
    float depth = texture(_CameraDepth, texCoord).r;
    // The offset keeps the furthest geometry distinct from the background.
    float grey = clamp((closeness(depth) - range.x) / max(range.y - range.x, 1e-6), 0, 1) * 0.9 + 0.1;
    result = vec4(vec3(depth < 1 ? grey : 0), 1);
}
#endif
