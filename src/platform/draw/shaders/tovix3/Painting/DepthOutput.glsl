// The nearest thing white, further ones darker, black where nothing stands.
// Not from near plane to far plane: with a kilometre between them every figure would come out black.
#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
uniform sampler2D _CameraDepth;

// Falls with the distance: 1 / metres, or when orthographic what is left of the way to the far plane.
float closeness(float depth) {
    float near = _Range.x, far = _Range.y;
    return _Range.z > 0.5 ? 1 - depth : ((far + near) - (2 * depth - 1) * (far - near)) / (2 * far * near);
}

#ifdef VERTEX
out vec2 at;
flat out vec2 ends;   // closeness of the furthest and of the nearest thing, looked up at some places

void main() {
    const ivec2 places = ivec2(48, 32);
    ends = vec2(1e9, 0);
    for (int y = 0; y < places.y; y++)
        for (int x = 0; x < places.x; x++) {
            float depth = textureLod(_CameraDepth, (vec2(x, y) + 0.5) / places, 0).r;
            if (depth < 1) ends = vec2(min(ends.x, closeness(depth)), max(ends.y, closeness(depth)));
        }
    at = uv;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 at;
flat in vec2 ends;

void main() {
    float depth = texture(_CameraDepth, at).r;
    // The furthest thing still stands out from the background.
    float grey = clamp((closeness(depth) - ends.x) / max(ends.y - ends.x, 1e-6), 0, 1) * 0.9 + 0.1;
    result = vec4(vec3(depth < 1 ? grey : 0), 1);
}
#endif
