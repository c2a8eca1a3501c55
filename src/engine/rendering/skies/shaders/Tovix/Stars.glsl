#pragma draw transparent _ZWrite=0 _CullMode=0
// Draws the quads of Stars.cs behind everything in the scene. A star keeps its size in the picture, whatever the field of view.
uniform float _Exposure = 1;
uniform float _Rotation;   // degrees about Y

#ifdef VERTEX
out vec2 corner;
out vec4 tint;

void main() {
    float s = sin(radians(_Rotation)), c = cos(radians(_Rotation));
    vec3 inView = mat3(_View) * vec3(position.x * c + position.z * s, position.y, position.z * c - position.x * s);
    // An orthographic camera sees the sky with a 60 degree field of view.
    vec2 focal = _EyePosition.w > 0.5 ? vec2(_Size.y * _Size.z, 1) / tan(radians(30.0)) : vec2(_Projection[0][0], _Projection[1][1]);
    float radiusPx = (1.4 + 0.9 * sqrt(color.a)) * max(_Size.y / 900, 1);
    corner = uv;
    tint = color;
    gl_Position = vec4(inView.xy * focal + uv * (2 * radiusPx * inView.z) * _Size.zw, inView.z * 0.9999999, inView.z);
}
#endif

#ifdef FRAGMENT
in vec2 corner;
in vec4 tint;

void main() {
    float spot = max(1 - dot(corner, corner), 0);
    const float NightLight = 0.02, StarLight = 0.8;
    emitLight(vec4(toLinear(tint.rgb) * _Exposure, opacityOver(NightLight, StarLight, min(tint.a * spot * spot * spot, 1))));
}
#endif
